import { inject } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LocalCommService } from '../transport/local-comm.service';
import { OfflineBuffer } from '../transport/offline-buffer.service';
import { SmsService } from '../transport/sms.service';
import { AlertService } from '../dialogs/alert.service';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { getSmsMessage } from '../help/devices';
import { SwitchCommand } from '../model/command';
import { HttpErrorObject, isAnswered } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { DeviceFeed } from './device-feed';
import { DeviceProbe } from './device-probe';
import { Attempt, LiveDevice, LiveSwitch } from './live-device';
import { reachabilityCode, roadOf } from './road';
import { curtainAction, CurtainMove, curtainMoves, switchCommand } from './switch-command';

const limitMs = 20_000;

const curtainTexts: Record<CurtainMove, string> = {
  open: 'CommandRoad.open',
  close: 'CommandRoad.close',
  stop: 'CommandRoad.stop',
  set: 'CommandRoad.set',
};

/**
 * Brings taps on a screen's devices to them by the best road there is. `retry` is what the alert for
 * an unreachable device offers.
 */
export const commandRoad = (feed: DeviceFeed, retry?: () => void): CommandRoad =>
  new CommandRoad(feed, retry);

export class CommandRoad {
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly buffer = inject(OfflineBuffer);
  private readonly probe = inject(DeviceProbe);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);
  private readonly loader = inject(LoaderService);
  private readonly sms = inject(SmsService);
  /** What is to be done with curtains that are being looked for: the last word counts. */
  private readonly moves = new Map<LiveDevice, () => void>();

  constructor(
    private readonly feed: DeviceFeed,
    private readonly retry?: () => void,
  ) {}

  /**
   * Turns an output over, or on or off outright. Nothing happens while its tile is busy. `agreed`
   * follows once the device or the cloud has obeyed, `failed` when that is not to be expected.
   */
  turn(tile: LiveSwitch, on = !tile.on(), agreed?: () => void, failed?: () => void) {
    this.start(tile, switchCommand(tile, { on }), { on, agreed, failed });
  }

  /** Sets a dimmer to a step of its slider, from 1. */
  dim(tile: LiveSwitch, step: number) {
    this.start(tile, switchCommand(tile, { step }), { on: undefined });
  }

  /** Moves a curtain; only `set` takes a position, from 0 to 100. */
  move(curtain: LiveDevice, move: CurtainMove, position?: number) {
    const { moves } = this;
    const go = () => this.sendMove(curtain, move, position);
    if (this.roadTo(curtain) !== 'unreachable') return go();
    const searching = moves.has(curtain);
    moves.set(curtain, go);
    if (searching) return;
    void this.feed.search(curtain).then(() => {
      const last = moves.get(curtain);
      moves.delete(curtain);
      last?.();
    });
  }

  private sendMove(curtain: LiveDevice, move: CurtainMove, position?: number) {
    const road = this.roadTo(curtain);
    if (road === 'unreachable') this.explainUnreachable();
    if (road === 'cloud') {
      const askedMs = performance.now();
      const told = () => {
        if (position !== undefined) curtain.moved(position, askedMs);
        this.say.toast(curtainTexts[move]);
      };
      const refused = (failure: unknown) => console.info('The curtain did not move', failure);
      this.ds.postTriggerCurtain(curtainAction(curtain, move, position), told, refused);
    }
    if (road === 'local') {
      const { wifi_local_name = '', apikey = '' } = this.trusted(curtain);
      this.localComm
        .sendCurtainSignal(wifi_local_name, 'control', curtainMoves[move].code, apikey, curtain.id)
        .subscribe({
          error: () => {
            // The next tap looks for another road.
            curtain.answers.set(false);
            this.explainFailure();
          },
        });
    }
  }

  /** The alert for a device that no road leads to. */
  explainUnreachable() {
    const head = `common.${AppConstants.unable_to_communicate_head}`;
    const text = `common.${AppConstants.unable_to_communicate_body}`;
    const { retry } = this;
    if (!retry) return this.say.alert(head, text);
    void this.alert.showConfirmWithCustomButtons(this.say.text(head), this.say.text(text), [
      { text: this.say.text('CommandRoad.ok'), role: 'cancel' },
      { text: this.say.text('CommandRoad.retry'), handler: () => retry() },
    ]);
  }

  private start(tile: LiveSwitch, command: SwitchCommand, attempt: Attempt) {
    if (tile.busy()) return;
    tile.attempt.set(attempt);
    setTimeout(() => this.giveUp(tile, attempt), limitMs);
    this.send(tile, command, attempt);
  }

  private send(tile: LiveSwitch, command: SwitchCommand, attempt: Attempt, searched = false) {
    switch (this.roadTo(tile.device)) {
      case 'cloud':
        return this.sendToCloud(tile, command, attempt);
      case 'local':
        return this.sendHome(tile, command, attempt);
      case 'unreachable':
        if (!searched) return void this.search(tile, command, attempt);
        this.fail(tile, attempt);
        if (!this.offerSms(tile, attempt)) this.explainUnreachable();
        return;
      case 'none':
        console.info('Nobody knows yet whether there is internet: nothing was sent');
        this.fail(tile, attempt);
    }
  }

  private fail(tile: LiveSwitch, attempt: Attempt) {
    tile.end(attempt);
    attempt.failed?.();
  }

  private roadTo({ heard, answers }: LiveDevice) {
    // When this phone has lost the broker, the cloud may have too: a device at home is sure to hear.
    const isHeard = heard() && !(answers() && this.mqtt.mqttClosed());
    const code = reachabilityCode(this.local.getInternetStatus(), isHeard, answers());
    return roadOf(code, this.local.getUseOfflineMode());
  }

  /** Without the broker's reports, as for the demo user, the cloud's word is all there is. */
  private sendToCloud(tile: LiveSwitch, command: SwitchCommand, attempt: Attempt) {
    const { believesCloud, freesOnAgreement } = this.feed.rules;
    const demo = this.local.isDemoUser();
    const agreed = (answer: unknown) => {
      const done = demo || (answer as { status?: unknown } | undefined)?.status === 1;
      // A report or a later command that came meanwhile knows better.
      const latest = tile.attempt() === attempt;
      if (latest && done && (demo || believesCloud)) this.put(tile, attempt);
      if (demo || freesOnAgreement) tile.end(attempt);
      if (done) attempt.agreed?.();
      else attempt.failed?.();
    };
    const refused = (failure?: HttpErrorObject) => {
      // The cloud does not reach the device: the next tap looks for another road.
      if (failure?.status === 424) tile.device.heard.set(false);
      // It went away under the tap: the device may still answer at home.
      const isAway = !isAnswered(failure) && this.local.getInternetStatus() === 'offline';
      if (isAway && tile.attempt() === attempt) return this.send(tile, command, attempt);
      this.fail(tile, attempt);
    };
    attempt.sent = true;
    this.ds.postTriggerSwitch(command, agreed, refused);
  }

  private sendHome(tile: LiveSwitch, command: SwitchCommand, attempt: Attempt) {
    const { device } = tile;
    const { wifi_local_name = '', apikey = '' } = this.trusted(device);
    const value = command.dimm_value ?? command.switch_state ?? 0;
    const isDimmer = command.act_type === 'regulate';
    attempt.sent = true;
    const askedMs = performance.now();
    this.localComm
      .sendSwitchSignal(wifi_local_name, command.switch_no, value, apikey, isDimmer, device.id)
      .subscribe({
        next: (state) => {
          this.tellCloud(command);
          this.mqtt.updateSwitch(command);
          if (!state.relays) this.put(tile, attempt);
          device.answered(state, askedMs);
          tile.end(attempt);
          attempt.agreed?.();
        },
        error: () => {
          device.answers.set(false);
          this.fail(tile, attempt);
          if (this.feed.rules.explainsFailure) this.explainFailure();
        },
      });
  }

  /** What was switched without the cloud still belongs into its history: stored first, it cannot get lost. */
  private tellCloud(command: SwitchCommand) {
    this.localComm
      .pushInOfflineBuffer(command)
      .then(() => {
        if (this.local.getInternetStatus() !== 'online') return undefined;
        return this.buffer.upload((body, ok, err) => this.ds.postOfflineSync(body, ok, err));
      })
      .catch((failure: unknown) =>
        console.info('The cloud has not heard of a command yet', failure),
      );
  }

  private put({ device, no }: LiveSwitch, { on }: Attempt) {
    if (on !== undefined) device.put(no, on);
  }

  private async search(tile: LiveSwitch, command: SwitchCommand, attempt: Attempt) {
    await this.feed.search(tile.device);
    if (tile.attempt() === attempt) this.send(tile, command, attempt, true);
  }

  private giveUp(tile: LiveSwitch, attempt: Attempt) {
    if (tile.attempt() !== attempt) return;
    // A screen that is covered hears nothing.
    this.feed.catchUp([tile.device]);
    if (!tile.end(attempt)) return;
    attempt.failed?.();
    if (!attempt.sent) return this.explainUnreachable();
    if (tile.record()?.switch_type !== 'dual') return;
    const state = attempt.on ? 'on' : 'off';
    this.say.alert('CommandRoad.unconfirmed', 'CommandRoad.unconfirmedText', { state });
  }

  /**
   * Devices with a telephone connection obey text messages, which the user sends himself. They do not
   * answer: a switch with one button offers the opposite of what was sent last.
   */
  private offerSms({ device, record }: LiveSwitch, attempt: Attempt): boolean {
    if (attempt.on === undefined) return false;
    const isPlain = record()?.switch_type !== 'dual';
    const on = isPlain && device.texted !== undefined ? !device.texted : attempt.on;
    const { phone_number, connectivity_type } = device.about().info;
    const { GSM, WIFI_AND_GSM } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;
    const hasPhone = connectivity_type === GSM || connectivity_type === WIFI_AND_GSM;
    if (!this.feed.rules.offersSms || !phone_number || !hasPhone) return false;
    void this.alert.showConfirmWithCustomButtons(
      this.say.text('CommandRoad.sms'),
      this.say.text('CommandRoad.smsText'),
      [
        { text: this.say.text('common.cancel'), role: 'cancel' },
        {
          text: this.say.text(on ? 'CommandRoad.turnOn' : 'CommandRoad.turnOff'),
          handler: () => void this.sendSms(device, phone_number, on),
        },
      ],
    );
    return true;
  }

  private async sendSms(device: LiveDevice, number: string, on: boolean) {
    void this.loader.showLoading(this);
    try {
      await this.sms.sendSms(number, getSmsMessage(Number(on)));
      device.texted = on;
    } catch (failure) {
      const { message } = (failure ?? {}) as { message?: string };
      this.say.alert('common.sorry', message || 'CommandRoad.smsFailed');
    } finally {
      void this.loader.dismiss(this);
    }
  }

  private explainFailure() {
    this.say.alert('common.sorry', 'CommandRoad.failed');
  }

  private trusted(device: LiveDevice) {
    const { info } = device.about();
    this.probe.trust(device.id, info);
    return info;
  }
}
