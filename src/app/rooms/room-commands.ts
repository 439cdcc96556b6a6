/*
 * Sends the two commands for a whole room, switching off and locking, and keeps the tile in step
 * with them. Both pass through a confirmation and `whileBusy`, which marks the room until the
 * request has succeeded or failed. Locking knows only the cloud, whereas switching off can also go
 * to each device over the LAN. For that, each switch gets its own pending command, shared by both
 * routes, so that newer commands are respected.
 */
import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { LocalCommService } from '../core/transport/local-comm.service';
import { DeviceProbe } from '../core/devices/device-probe';
import { PendingCommand, watchForChange } from '../core/devices/pending-command';
import { lateEffectWatcher } from '../core/devices/late-effect-watcher';
import { LiveDevice, LiveSwitch } from '../core/devices/live-device';
import { switchTarget } from '../core/devices/switch-command';
import { fallbackAfterMs, withFallback } from '../core/transport/transport';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { homeLockWarnings } from '../core/devices/home-lock-warnings';
import { Err, hasResponse, HttpErrorObject, Ok } from '../core/model/http-error';
import { commandLifetimeMs } from '../core/rest/calls';
import { DataService } from '../core/rest/data.service';
import { Write } from '../core/rest/write';
import { WriteQueue } from '../core/rest/write-queue';
import { LocalService } from '../core/storage/local.service';
import { LiveRoom } from './live-room';

/**
 * As a switch number in a LAN request, this addresses all switches of the device at once.
 */
const allSwitchesNo = 0;
/**
 * `turnOffOverLan` throws this status as well, so `turnOff` handles a partial result alike for
 * both routes.
 */
const someUnreachableStatus = 424;

/** The pending command of each switch, by device. */
type SwitchCommands = ReadonlyMap<LiveDevice, (readonly [LiveSwitch, PendingCommand])[]>;

/**
 * Turns rooms off and locks them, each after a confirmation. Calls `reload` when the loaded rooms
 * may be outdated.
 */
export const roomCommands = (reload: () => void) => new RoomCommands(reload);

class RoomCommands {
  /**
   * The fields call `inject`, so `roomCommands` has to be called in an injection context.
   */
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private readonly say = inject(Say);
  private readonly watchLateEffect = lateEffectWatcher();
  private readonly writes = inject(WriteQueue);
  private readonly confirmAndSend = confirmAndSend();
  private readonly warnings = homeLockWarnings();

  constructor(private readonly reload: () => void) {}

  turnOff(room: LiveRoom) {
    if (!room.onCount() || room.busy()) return;
    const { room_name } = room.record();
    void this.confirmAndSend<unknown>(
      {
        head: 'RoomsPage.switchOff',
        text: 'RoomsPage.confirmText',
        ok: 'RoomsPage.switchOff',
        values: { room: room_name },
        expires: true,
      },
      this.whileBusy(room, (ok, err) => {
        // Has to come before the request: it remembers the current relay states, and only devices
        // whose state is still the same afterwards are shown as off.
        const showTurnedOff = room.prepareTurnOff();
        void this.turnAllOff(room).then(() => ok(showTurnedOff()), err);
      }),
      () => undefined,
      (failure) => {
        // After any other error nothing was turned off, and the user was told.
        if (failure?.status === someUnreachableStatus)
          this.say.alert('RoomsPage.turnedOff', 'RoomsPage.unavailable');
        this.reload();
      },
    );
  }

  lock(room: LiveRoom, is_away: boolean) {
    if (room.busy()) return;
    const { room_id, room_name } = room.record();
    const home_id = this.local.getCurrentHome() ?? '';
    void this.confirmAndSend<unknown>(
      {
        head: is_away ? 'RoomsPage.lockRoom' : 'RoomsPage.unlockRoom',
        text: is_away ? 'RoomsPage.lockText' : 'RoomsPage.unlockText',
        notes: is_away ? this.warnings.findWarnings(room_id) : [],
        ok: is_away ? 'RoomsPage.lock' : 'RoomsPage.unlock',
        values: { room: room_name },
        expires: true,
      },
      this.whileBusy(room, (ok, err) => {
        // There is no LAN route for locking, so it fails at once when offline, without a failure
        // object.
        if (this.isOffline()) err();
        else this.ds.postLockRoom({ room_id, is_away, home_id }, ok, err);
      }),
      () => {
        // Shows the new lock state at once instead of waiting for the reload.
        room.record.update((record) => ({ ...record, is_away }));
        this.reload();
      },
      (failure) => {
        if (hasResponse(failure)) this.say.alert('common.error', 'RoomsPage.unable');
        this.reload();
      },
    );
  }

  /** Over the cloud, or over the LAN when the cloud is unreachable or does not answer. */
  private async turnAllOff(room: LiveRoom) {
    // `ended` is resolved in the `finally` block, so writes that wait for it are released after a
    // failure too.
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    const commands = this.startCommands(room, ended);
    const write = new Write(commandLifetimeMs);
    let lanRequest: Promise<void> | undefined;
    try {
      // The `await` matters: with a plain `return` the `finally` block would end the write while
      // the LAN request is still running.
      if (this.isOffline()) return await this.turnOffOverLan(commands, write);
      await withFallback(
        (onCloudUnreachable) => {
          const request = new Promise((done, failed: Err) =>
            this.ds
              .withOptions({ loader: false, write, onCloudUnreachable })
              .postTurnOffRoom({ room: room.record().room_id }, done, failed),
          );
          // The cloud may still execute it, also after a newer command to one of the switches.
          request.catch((failure: HttpErrorObject) => {
            // A response settles the outcome. Without one the cloud may or may not have acted, so
            // each command is marked as unanswered.
            if (hasResponse(failure)) return;
            for (const [, command] of [...commands.values()].flat()) command.isUnanswered = true;
          });
          // The `catch` above creates a separate promise; this one still rejects, which lets
          // `withFallback` see the failure.
          return request;
        },
        (failure) =>
          write.hasEnded || (failure && hasResponse(failure as HttpErrorObject))
            ? Promise.reject(new Error('Rejected by the cloud or too late'))
            : (lanRequest ??= this.turnOffOverLan(commands, write)),
        fallbackAfterMs,
      );
    } catch (failure) {
      // Without the cloud only the LAN request knows the result.
      if (this.isOffline()) await lanRequest;
      throw failure;
    } finally {
      write.end();
      end();
    }
  }

  /**
   * One command for each switch, so that a newer command or report ends only that of its own
   * switch. They replace earlier ones, and later ones wait until the request has `ended`.
   */
  private startCommands(room: LiveRoom, ended: Promise<void>): SwitchCommands {
    // A device without switches must not get through: in `turnOffOverLan` its counts would be 0
    // and 0, which would send it a signal for all switches.
    const devices = room.devices().filter(({ listed }) => listed().switches.length);
    return new Map(
      devices.map((device) => {
        const switches = device.listed().switches.map(({ switch_no }) => {
          const liveSwitch = device.switchAt(Number(switch_no));
          // Watching starts before anything is sent, so that a report during the request is
          // noticed.
          const isChanged = watchForChange(liveSwitch.reportedState);
          const command = new PendingCommand(false, () => !liveSwitch.on());
          // Any change reported since then counts as execution, even if the switch is on again by
          // now.
          command.isExecuted = () => command.isShown() || isChanged();
          // Set by hand, because the queued run below sends nothing itself; the request for the
          // whole room does.
          command.isSent = true;
          liveSwitch.watchCommand(command);
          // Holds the switch's place in the queue until `ended` resolves.
          const run = this.writes.run([switchTarget(liveSwitch)], command, () => ended, true);
          void run.then(() => this.watchLateEffect(command, command.isShown));
          return [liveSwitch, command] as const;
        });
        return [device, switches];
      }),
    );
  }

  /**
   * Rejects like the cloud when something may still be on. Devices that were turned off show it at
   * once.
   */
  private async turnOffOverLan(commands: SwitchCommands, { lanLimitMs }: Write) {
    // `allSettled` lets every device finish, so one that fails does not hide the results of the
    // others.
    const outcomes = await Promise.allSettled(
      [...commands].map(([device, switches]) => {
        // Switches with a newer command are left alone. With three switches and none obsolete, one
        // signal for number 0 is sent; with one obsolete, 2 is not 3, so only those of the two
        // that are on get a signal each.
        const pending = switches.filter(([, command]) => !command.isObsolete);
        const switchedOn = pending.filter(([liveSwitch]) => liveSwitch.on());
        const request =
          pending.length === switches.length
            ? this.turnDeviceOffOverLan(device, allSwitchesNo, lanLimitMs)
            : Promise.all(
                switchedOn.map(([{ switchNo }]) =>
                  this.turnDeviceOffOverLan(device, switchNo, lanLimitMs),
                ),
              );
        // The commands get a promise that never rejects, while `request` itself still reports the
        // failure to `allSettled`.
        for (const [, command] of pending) command.unstoppable = request.catch(() => undefined);
        return request;
      }),
    );
    if (outcomes.some(({ status }) => status === 'rejected'))
      throw { status: someUnreachableStatus } satisfies HttpErrorObject;
  }

  private async turnDeviceOffOverLan(device: LiveDevice, switchNo: number, timeoutMs: number) {
    const { info, switches } = device.listed();
    const { wifi_local_name = '', apikey = '' } = info;
    // Thrown inside an async method, this becomes a rejection and counts as a failed device.
    if (!this.probe.hasAddress(info)) throw new Error(`No LAN address of ${device.id}`);
    this.probe.storeSecret(device.id, info);
    // Taken before sending, so that `onLanAnswer` gets the time of the request and not that of the
    // answer.
    const sentMs = performance.now();
    const state = await firstValueFrom(
      this.localComm.sendSwitchSignal(
        wifi_local_name,
        switchNo,
        0,
        apikey,
        false,
        device.id,
        timeoutMs,
      ),
    );
    // Reached only after an answer. Number 0 updates each listed switch, number 2 only the switch
    // with that number.
    for (const { switch_no } of switches)
      if (switchNo === allSwitchesNo || switchNo === Number(switch_no))
        this.mqtt.updateSwitch({
          device: device.id,
          switch_no: String(switch_no),
          switch_state: 0,
        });
    device.onLanAnswer(state, sentMs);
  }

  /**
   * Wraps a request without starting it; the room becomes busy when the returned function is
   * called.
   */
  private whileBusy =
    (room: LiveRoom, request: (ok: Ok, err: Err) => void) =>
    (ok: Ok, err: Err): void => {
      room.busy.set(true);
      const endBusy =
        <Value>(next: (value: Value) => void) =>
        (value: Value) => {
          // Cleared before the callback, which therefore already finds the room free.
          room.busy.set(false);
          next(value);
        };
      request(endBusy(ok), endBusy(err));
    };

  private isOffline = () => this.local.getInternetStatus() === 'offline';
}
