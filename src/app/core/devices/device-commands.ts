import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { SwitchCommand } from '../model/command';
import { Tap } from '../rest/write';
import { WriteQueue } from '../rest/write-queue';
import { LocalService } from '../storage/local.service';
import { CommandFailureAlerts } from './command-failure-alerts';
import { CommandSender } from './command-sender';
import { CurtainSender } from './curtain-sender';
import { lateEffectWatcher } from './late-effect-watcher';
import { LiveDevice, LiveSwitch } from './live-device';
import { LiveDevices } from './live-devices';
import { confirmTimeoutMs, PendingCommand, watchForChange, watchForMove } from './pending-command';
import { ScreenDevices } from './screen-devices';
import { CurtainMove, switchCommand, switchTarget } from './switch-command';
import { SwitchHistory } from './switch-history';
import { SwitchSender } from './switch-sender';
import { fallbackAfterMs } from '../transport/transport';

/** The commands for the devices of a screen. `retry` is offered when a device is unreachable. */
export const deviceCommands = (screenDevices: ScreenDevices, retry?: () => void): DeviceCommands =>
  new DeviceCommands(screenDevices, retry);

/** Executes the user's taps on devices, and explains failures. */
export class DeviceCommands {
  private readonly history = inject(SwitchHistory);
  private readonly liveDevices = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly watchLateEffect = lateEffectWatcher();
  private readonly writes = inject(WriteQueue);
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
    const isShown = () => liveSwitch.step() === step;
    const pending = new PendingCommand(undefined, isShown);
    void this.execute(liveSwitch, switchCommand(liveSwitch, { step }), pending);
  }

  /**
   * Replaces any pending command. Resolves to whether the device or the cloud accepted it; the user has
   * been told if not.
   */
  sendOnOff = (liveSwitch: LiveSwitch, on: boolean, tap?: Tap): Promise<boolean> => {
    const isShown = () => liveSwitch.on() === on;
    const pending = new PendingCommand(on, isShown, tap);
    return this.execute(liveSwitch, switchCommand(liveSwitch, { on }), pending);
  };

  /** "Stop" waits for nothing. Only `set` takes a position, from 0 to 100. */
  async moveCurtain(curtain: LiveDevice, move: CurtainMove, position?: number) {
    const isUrgent = move === 'stop';
    const pending = new PendingCommand();
    curtain.watchMove(pending);
    const send = () => {
      const targets = { open: 100, close: 0, set: position, stop: undefined };
      const target = targets[move];
      if (target !== undefined)
        pending.isExecuted = watchForMove(curtain.position, target, pending.hasEarlier);
      return this.curtains.send(curtain, pending, move, position);
    };
    curtain.commandedPosition.set(position);
    const failure = await this.writes.run([`curtain ${curtain.id}`], pending, send, isUrgent);
    if (pending.isReplaced) return;
    curtain.commandedPosition.set(undefined);
    if (pending.accepted) return;
    if (failure) this.alerts.explain(failure, curtain);
    else if (pending.isExpired) this.say.toast('CloudRequests.lostAnswer');
  }

  /** Says that the device is unreachable, or that it is gone when somebody has deleted it. */
  explainUnreachable = (device?: LiveDevice): Promise<void> =>
    this.alerts.explainUnreachable(device);

  private async execute(
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ): Promise<boolean> {
    const { device } = liveSwitch;
    liveSwitch.startCommand(pending);
    pending.at(confirmTimeoutMs, () => this.onTimeout(liveSwitch, pending));

    const failure = await this.writes.run([switchTarget(liveSwitch)], pending, () => {
      // A dimmer may round the level that it was sent.
      if (pending.on === undefined) pending.isExecuted = watchForChange(liveSwitch.reportedState);
      return this.switches.send(liveSwitch, command, pending);
    });
    const isDual = liveSwitch.record()?.switch_type === 'dual';
    if (pending.isExpired && pending.accepted === undefined && !isDual)
      this.onTimeout(liveSwitch, pending);
    if (pending.accepted) this.watchLateEffect(pending, pending.isShown);
    // A newer tap may have come first, when this one had to look for its device.
    if (pending.isReplaced) liveSwitch.endCommand(pending);
    if (!failure || pending.isReplaced) return !!pending.accepted;
    const isExecuted =
      failure instanceof Error && (await this.hasStateOnLan(liveSwitch, pending.on));
    liveSwitch.endCommand(pending);
    if (isExecuted) void this.history.add(command);
    else if (!pending.isReplaced && !pending.accepted) {
      const isOnline = this.local.getInternetStatus() === 'online';
      const isUnreachable = isOnline && failure instanceof Error && !device.isReachable();
      const reason = isUnreachable ? 'unreachable' : failure;
      this.alerts.explain(reason, device, liveSwitch, pending.on);
    }
    pending.isSettled = true;
    return isExecuted;
  }

  /** After an error on the LAN: perhaps only the response was lost. */
  private async hasStateOnLan({ device, on }: LiveSwitch, state?: boolean) {
    await this.liveDevices.findOnLan(device, fallbackAfterMs);
    return device.isOnlineViaLan() && on() === state;
  }

  /** The user reads how it ended, unless the device shows what they wanted. */
  private onTimeout(liveSwitch: LiveSwitch, pending: PendingCommand) {
    if (pending.isReplaced) return;
    if (!pending.isSettled && !pending.isShown()) this.alerts.explainTimeout(liveSwitch, pending);
    liveSwitch.endCommand(pending);
    pending.isSettled = true;
  }
}
