/*
 * Builds commands for lights and sends them to one light or to a group, where a partly applied
 * command counts as accepted. `lightCommands` returns functions that share the injected services
 * and one flag, `hasWarned`, which makes group requests quiet once the user knows that some lights
 * are unreachable. Light and group colour commands report their end through `ok` and `err`;
 * `switchGroup` reports nothing to its caller.
 */
import { inject } from '@angular/core';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { lateEffectWatcher } from '../core/devices/late-effect-watcher';
import { LiveSwitch } from '../core/devices/live-device';
import { Say } from '../core/dialogs/say.service';
import { percentToLevel } from '../core/utils/colours';
import { failureText } from '../core/utils/failure-text';
import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl } from '../core/model/device';
import { Err, HttpErrorObject, hasResponse, isResponseLost, Ok } from '../core/model/http-error';
import { commandLifetimeMs } from '../core/rest/calls';
import { DataService } from '../core/rest/data.service';
import { Write } from '../core/rest/write';
import { LightAction } from '../core/rest/switches.calls';
import { GroupLook, LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';

/** A command for lights, without its target. */
export type LightCommand = Omit<LightAction, 'ud_id'>;

/**
 * The command builders leave the target out: `sendToLight` adds `ud_id`, `sendToGroup` the group's
 * id and its dictionary of devices.
 */
export const colourCommand = (value: string): LightCommand => ({
  type: 'MQTT_TOPIC_COLOR_RGB',
  value,
  white_channel: 0,
});
/** `value` is "K4000". */
export const temperatureCommand = (value: string): LightCommand => ({
  type: 'MQTT_TOPIC_KELVIN',
  value,
});
export const brightnessCommand = (percent: number): LightCommand => ({
  type: 'MQTT_TOPIC_BRIGHTNESS',
  value: percentToLevel(percent),
  white_channel: 1,
});
export const whiteCommand: LightCommand = { type: 'USE_WHITE_ONLY', value: 1 };

/** The target of a group's command: device ids by light id. */
export const deviceIdByLight = (members: GroupControl['devices']): Record<string, string> =>
  Object.fromEntries(
    members.map(({ switch_appliance, ud_id }) => [stripCachePrefix(switch_appliance), ud_id]),
  );

const ignore = () => undefined;
/**
 * Lights of the same device keep separate entries with equal device ids. If a light were listed
 * twice, its last entry would win.
 */
const groupTarget = ({ _id, devices }: GroupControl) => ({
  groupControl_id: _id,
  UDid_dict: deviceIdByLight(devices),
});

/** Sends the colour picker's commands to a light or a group of lights. */
export function lightCommands() {
  // `inject` works only in an injection context, so `lightCommands` has to be called while a
  // component or service is being created, not from a later callback.
  const ds = inject(DataService);
  const local = inject(LocalService);
  const mqtt = inject(DeviceMqttService);
  const say = inject(Say);
  const watchLateEffect = lateEffectWatcher();
  const refreshIfGone = refreshIfDeviceGone();
  /** Whether the user was told that some lights of the group are unreachable. */
  let hasWarned = false;

  const requestState = (lights: readonly LiveSwitch[], force = false) => {
    // The Set removes duplicates by identity, so a device with several lights is asked only once.
    for (const { id, listed } of new Set(lights.map(({ device }) => device)))
      mqtt.unsafePublish(id, listed().info.encryptKey, null, false, force);
  };

  const showFailure = (failure?: HttpErrorObject) => {
    if (!hasResponse(failure)) return say.toast('CloudRequests.lostAnswer');
    const { heading, text } = failureText(failure!);
    say.alert(heading, text);
  };

  return {
    requestState,

    sendToLight(light: LiveSwitch, command: LightCommand, ok: Ok<unknown>, err: Err) {
      // `||` also passes over an empty `UDid` and falls back to the id of the device's own record.
      const ud_id = light.record()?.UDid || light.device.listed().recordId;
      ds.postChangeLightsColor({ ...command, ud_id }, ok, (failure) => {
        // Without a response only the light knows whether the command arrived.
        if (isResponseLost(failure)) requestState([light], true);
        refreshIfGone(failure);
        err(failure);
      });
    },

    /** Stores the group's look locally, because a group has no state of its own. */
    sendToGroup(
      group: GroupControl,
      members: readonly LiveSwitch[],
      command: LightCommand,
      look: GroupLook,
      ok: Ok<unknown>,
      err: Err,
    ) {
      // The look is stored before `ok` runs, so the caller's handler already finds it in local
      // storage.
      const accepted = (answer: unknown) => {
        local.setGroup(`grp_${group._id}`, look);
        ok(answer);
      };
      // Read once before sending: the quiet option and the message in `rejected` must agree for
      // this command, even if another one sets `hasWarned` in the meantime.
      const isQuiet = hasWarned;
      const rejected: Err = (failure) => {
        // With an empty member list nothing is known about reachability, so a 424 then counts as
        // accepted.
        const isUnreachable =
          members.length > 0 && !members.some(({ device }) => device.isOnlineViaBroker());
        // 424: some lights are unreachable, the others have applied the command.
        if (failure?.status === 424 && !isUnreachable) {
          // Stays set for as long as these commands are in use, so later requests to the group are
          // quiet.
          hasWarned = true;
          return accepted(undefined);
        }
        // A quiet request leaves the message to this code, so failures other than a partial 424
        // still reach the user. Aborted requests are left out.
        if (isQuiet && !failure?.aborted) showFailure(failure);
        err(failure);
      };
      const cloud = isQuiet ? ds.withOptions({ quiet: true }) : ds;
      cloud.postGroupControl({ ...command, ...groupTarget(group) }, accepted, rejected, true);
    },

    /** Switches the group's lights or sets their dimmers. */
    switchGroup(
      group: GroupControl,
      members: readonly LiveSwitch[],
      on: 0 | 1 | null,
      level: number | null,
      value: string,
    ) {
      const action = { act_type: 'switch', switch_state: on, value };
      // The highest level sent is 99: 50 stays 50, 100 becomes 99, and null, for a power command
      // without a level, stays null.
      const dimm_value = level === 100 ? 99 : level;
      const write = new Write(commandLifetimeMs);
      // With `on` null there is no power state to compare, so the effect counts as shown at once.
      // Otherwise every member must match; `!!on` turns 0 or 1 into a boolean.
      const isShown = () => members.every((member) => on === null || member.on() === !!on);
      // The same `write` goes to the request and to the watcher, which starts only after the cloud
      // has accepted the command.
      ds.withOptions({ write }).postGroupControl(
        { ...action, dimm_value, ...groupTarget(group) },
        () => watchLateEffect(write, isShown),
        ignore,
      );
    },
  };
}
