import { inject } from '@angular/core';
import { SwitchCommand } from '../model/command';
import { makeErrObj } from '../model/http-error';
import { CloudApi } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LocalCommService } from '../transport/local-comm.service';
import { CommandFailure, CommandSender } from './command-sender';
import { LiveSwitch } from './live-device';
import { PendingCommand } from './pending-command';
import { ScreenRules } from './screen-rules';
import { SwitchHistory } from './switch-history';

/** Sends commands to switches and dimmers, and shows their new state as soon as it is known. */
export class SwitchSender {
  private readonly history = inject(SwitchHistory);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly mqtt = inject(DeviceMqttService);

  constructor(
    private readonly sender: CommandSender,
    private readonly rules: ScreenRules,
  ) {}

  /** Resolves to why it failed, or to undefined when the command was accepted. */
  send(
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ): Promise<CommandFailure | undefined> {
    return this.sender.send(liveSwitch.device, pending, {
      cloud: (ds) => this.sendViaCloud(ds, liveSwitch, command, pending),
      lan: () => this.sendViaLan(liveSwitch, command, pending),
    });
  }

  private sendViaCloud(
    ds: CloudApi,
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ) {
    const { updateOnCloudOk, endBusyOnCloudOk } = this.rules;
    const isDemoUser = this.local.isDemoUser();
    // Without reports from the broker the cloud's response is all there is.
    const hasNoReports = isDemoUser || this.mqtt.mqttClosed();
    pending.isSent = true;
    return new Promise<void>((resolve, reject) => {
      const onResponse = (response: unknown) => {
        const isAccepted =
          isDemoUser || (response as { status?: unknown } | undefined)?.status === 1;
        pending.accepted = isAccepted;
        if (isAccepted && hasNoReports) pending.isSettled = true;
        // A report or a later command that came meanwhile is newer.
        const isLatest = liveSwitch.pendingCommand() === pending;
        if (isLatest && isAccepted && (hasNoReports || updateOnCloudOk))
          this.showCommandedState(liveSwitch, pending);
        if (hasNoReports || endBusyOnCloudOk) liveSwitch.endCommand(pending);
        resolve();
      };
      const onError = (failure = makeErrObj()) => {
        // 424: the cloud does not reach the device, so the next command starts on the LAN.
        if (failure.status === 424) liveSwitch.device.isOnlineViaBroker.set(false);
        reject(failure);
      };
      ds.postTriggerSwitch(command, onResponse, onError);
    });
  }

  private async sendViaLan(
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ) {
    const { device } = liveSwitch;
    const { wifi_local_name = '', apikey = '' } = await this.sender.findOnLan(device, pending);
    const value = command.dimm_value ?? command.switch_state ?? 0;
    const isDimmer = command.act_type === 'regulate';
    pending.isSent = true;
    const askedMs = performance.now();
    const state = await this.sender.requestViaLan(
      device,
      pending,
      this.localComm.sendSwitchSignal(
        wifi_local_name,
        command.switch_no,
        value,
        apikey,
        isDimmer,
        device.id,
        pending.lanLimitMs,
      ),
    );
    // It was accepted by the cloud or replaced meanwhile, or the user has signed out.
    if (pending.hasEnded) return;
    void this.history.add(command);
    this.mqtt.updateSwitch(command);
    if (!state.relays) this.showCommandedState(liveSwitch, pending);
    device.onLanAnswer(state, askedMs);
    pending.accepted = true;
    pending.isSettled = true;
    liveSwitch.endCommand(pending);
  }

  private showCommandedState({ device, switchNo }: LiveSwitch, { on }: PendingCommand) {
    if (on !== undefined) device.setOn(switchNo, on);
  }
}
