import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { SwitchCommand } from '../model/command';
import { commandLifetimeMs } from '../rest/calls';
import { Tap } from '../rest/write-order';
import { LocalService } from '../storage/local.service';
import { CommandFailureAlerts } from './command-failure-alerts';
import { CommandSender } from './command-sender';
import { CurtainSender } from './curtain-sender';
import { LiveDevice, LiveSwitch } from './live-device';
import { LiveDevices } from './live-devices';
import { PendingCommand, watchForChange } from './pending-command';
import { ScreenDevices } from './screen-devices';
import { CurtainMove, switchCommand } from './switch-command';
import { SwitchHistory } from './switch-history';
import { SwitchSender } from './switch-sender';
import { fallbackAfterMs } from '../transport/transport';

/** For the device to confirm what the cloud has accepted, and for switches with two buttons. */
const confirmTimeoutMs = 20_000;

/** The commands for the devices of a screen. `retry` is offered when a device is unreachable. */
export const deviceCommands = (screenDevices: ScreenDevices, retry?: () => void): DeviceCommands =>
  new DeviceCommands(screenDevices, retry);

/** Executes the user's taps on devices, and explains failures. */
export class DeviceCommands {
  private readonly history = inject(SwitchHistory);
  private readonly liveDevices = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly alerts: CommandFailureAlerts;
  private readonly curtains: CurtainSender;
  private readonly switches: SwitchSender;

  constructor(screenDevices: ScreenDevices, retry?: () => void) {
    const sender = new CommandSender(screenDevices);
    this.alerts = new CommandFailureAlerts(screenDevices.rules, retry);
    this.curtains = new CurtainSender(sender);
    this.switches = new SwitchSender(sender, screenDevices.rules);
  }

  /** Does nothing while the switch is busy. */
  toggle(liveSwitch: LiveSwitch, on = !liveSwitch.on()) {
    if (!liveSwitch.busy()) void this.sendOnOff(liveSwitch, on);
  }

  /** Replaces a pending command unless that sets the same state. */
  setOn(liveSwitch: LiveSwitch, on: boolean) {
    if (liveSwitch.pendingCommand()?.on !== on) void this.sendOnOff(liveSwitch, on);
  }

  /** Sets a dimmer to a step of its slider, counted from 1. */
  dim(liveSwitch: LiveSwitch, step: number) {
    if (liveSwitch.busy()) return;
    const isChanged = watchForChange(liveSwitch.reportedState);
    const pending = new PendingCommand(undefined, isChanged, () => liveSwitch.step() === step);
    void this.sendToSwitch(liveSwitch, switchCommand(liveSwitch, { step }), pending);
  }

  /**
   * Replaces any pending command. Resolves to whether the device or the cloud accepted it; the user has
   * been told if not.
   */
  sendOnOff = (liveSwitch: LiveSwitch, on: boolean, tap?: Tap): Promise<boolean> => {
    const isShown = () => liveSwitch.on() === on;
    const pending = new PendingCommand(on, isShown, isShown, tap);
    return this.sendToSwitch(liveSwitch, switchCommand(liveSwitch, { on }), pending);
  };

  /** Replaces any pending command. Only `set` takes a position, from 0 to 100. */
  async moveCurtain(curtain: LiveDevice, move: CurtainMove, position?: number) {
    const pending = this.startMove(curtain, move);
    pending.repeat = () =>
      void this.finishMove(curtain, this.startMove(curtain, move, pending.tap), move, position);
    await this.finishMove(curtain, pending, move, position);
  }

  private startMove(curtain: LiveDevice, move: CurtainMove, tap?: Tap) {
    // A curtain still reports new positions until it has stopped.
    const isConfirmed = move === 'stop' ? undefined : watchForChange(curtain.position);
    const pending = new PendingCommand(undefined, isConfirmed, undefined, tap);
    curtain.startMove(pending);
    return pending;
  }

  private async finishMove(
    curtain: LiveDevice,
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    pending.startTimeout(commandLifetimeMs, () => {
      if (!pending.hasEnded) this.say.toast('CloudRequests.lostAnswer');
      pending.cancel();
    });
    const failure = await this.curtains.send(curtain, pending, move, position);
    if (failure && !pending.hasEnded) this.alerts.explain(failure, curtain);
    pending.cancel();
  }

  /** Says that the device is unreachable, or that it is gone when somebody has deleted it. */
  explainUnreachable = (device?: LiveDevice): Promise<void> =>
    this.alerts.explainUnreachable(device);

  private sendToSwitch(
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ): Promise<boolean> {
    const { on, isShown, tap } = pending;
    pending.repeat = () => {
      if (liveSwitch.isChangedSince(pending)) return;
      void this.execute(liveSwitch, command, new PendingCommand(on, isShown, isShown, tap));
    };
    return this.execute(liveSwitch, command, pending);
  }

  private async execute(
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ): Promise<boolean> {
    const { device } = liveSwitch;
    liveSwitch.startCommand(pending);
    const isDual = liveSwitch.record()?.switch_type === 'dual';
    pending.startTimeout(commandLifetimeMs, () => {
      if (!isDual && pending.accepted === undefined) this.onTimeout(liveSwitch, pending);
      pending.cancel();
    });
    pending.startTimeout(confirmTimeoutMs, () => this.onTimeout(liveSwitch, pending));

    const sent = this.switches.send(liveSwitch, command, pending);
    const failure = await Promise.race([pending.confirmed, sent]);
    if (!failure) return !!pending.accepted;
    if (pending.hasEnded) return false;
    const isExecuted =
      failure instanceof Error && (await this.hasStateOnLan(liveSwitch, pending.on));
    liveSwitch.endCommand(pending);
    if (isExecuted) void this.history.add(command);
    else if (!pending.hasEnded) {
      const isOnline = this.local.getInternetStatus() === 'online';
      const isUnreachable = isOnline && failure instanceof Error && !device.isReachable();
      const reason = isUnreachable ? 'unreachable' : failure;
      this.alerts.explain(reason, device, liveSwitch, pending.on);
    }
    pending.settle();
    return isExecuted;
  }

  /** After an error on the LAN: perhaps only the response was lost. */
  private async hasStateOnLan({ device, on }: LiveSwitch, state?: boolean) {
    await this.liveDevices.findOnLan(device, fallbackAfterMs);
    return device.isOnlineViaLan() && on() === state;
  }

  /** The user reads how it ended, unless the device shows what they wanted. */
  private onTimeout(liveSwitch: LiveSwitch, pending: PendingCommand) {
    if (!pending.isSettled && !pending.isShown()) this.alerts.explainTimeout(liveSwitch, pending);
    liveSwitch.endCommand(pending);
    pending.settle();
  }
}
