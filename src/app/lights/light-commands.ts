import { inject } from '@angular/core';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { LiveSwitch } from '../core/devices/live-device';
import { Say } from '../core/dialogs/say.service';
import { failureText } from '../core/utils/failure-text';
import { GroupControl } from '../core/model/device';
import { Err, HttpErrorObject, hasResponse, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { latestCommand, commandTimeoutMs } from '../core/rest/latest-command';
import { GroupLook, LocalService } from '../core/storage/local.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { LightCommand, deviceIdByLight } from './light-tabs';

const ignore = () => undefined;
const groupTarget = ({ _id, devices }: GroupControl) => ({
  groupControl_id: _id,
  UDid_dict: deviceIdByLight(devices),
});

/** What a colour picker tells one light, or the lights of a group. */
export function lightCommands() {
  const ds = inject(DataService).withOptions({ timeoutMs: commandTimeoutMs });
  const local = inject(LocalService);
  const mqtt = inject(DeviceMqttService);
  const [brightness, look] = [latestCommand(), latestCommand()];
  const say = inject(Say);
  const ifGone = refreshIfDeviceGone();
  /** The user has read that some lights of the group cannot be reached. */
  let hasWarned = false;

  const requestState = (lights: readonly LiveSwitch[], force = false) => {
    for (const { id, listed } of new Set(lights.map(({ device }) => device)))
      mqtt.unsafePublish(id, listed().info.encryptKey, null, false, force);
  };

  const showFailure = (failure?: HttpErrorObject) => {
    if (!hasResponse(failure)) return say.toast('Gateway.lostAnswer');
    const { heading, text } = failureText(failure!);
    say.alert(heading, text);
  };

  return {
    /** Has the lights tell how they are. */
    ask: requestState,

    sendToLight(light: LiveSwitch, command: LightCommand, ok: Ok<unknown>, err: Err) {
      const ud_id = light.record()?.UDid || light.device.listed().recordId;
      const latest = command.type === 'MQTT_TOPIC_BRIGHTNESS' ? brightness : look;
      latest().postChangeLightsColor({ ...command, ud_id }, ok, (failure) => {
        // The light alone knows whether it has obeyed.
        if (!hasResponse(failure) && !failure?.aborted) requestState([light], true);
        ifGone(failure);
        err(failure);
      });
    },

    /** A group does not report as one: how it looks is remembered here. */
    sendToGroup(
      group: GroupControl,
      members: readonly LiveSwitch[],
      command: LightCommand,
      look: GroupLook,
      ok: Ok<unknown>,
      err: Err,
    ) {
      const accepted = (answer: unknown) => {
        local.setGroup(`grp_${group._id}`, look);
        ok(answer);
      };
      const isQuiet = hasWarned;
      const rejected: Err = (failure) => {
        const isUnreachable =
          members.length > 0 && !members.some(({ device }) => device.isOnlineViaBroker());
        // When one cannot be reached, the others have obeyed all the same.
        if (failure?.status === 424 && !isUnreachable) {
          hasWarned = true;
          return accepted(undefined);
        }
        if (isQuiet) showFailure(failure);
        err(failure);
      };
      const cloud = isQuiet ? ds.withOptions({ overlay: false, quiet: true }) : ds;
      cloud.postGroupControl({ ...command, ...groupTarget(group) }, accepted, rejected, true);
    },

    /** Switches the lights of the group, or sets their dimmers. */
    switchGroup(group: GroupControl, on: 0 | 1 | null, level: number | null, value: string) {
      const action = { act_type: 'switch', switch_state: on, value };
      const dimm_value = level === 100 ? 99 : level;
      ds.postGroupControl({ ...action, dimm_value, ...groupTarget(group) }, ignore, ignore);
    },
  };
}
