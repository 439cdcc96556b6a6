import { inject } from '@angular/core';
import { firstValueFrom, Observable } from 'rxjs';
import { AppConstants } from '../brand/app-constants';
import { AlertService } from '../dialogs/alert.service';
import { LoaderService } from '../dialogs/loader.service';
import { Say } from '../dialogs/say.service';
import { getSmsMessage } from '../utils/devices';
import { HomeRecords } from '../homes/home-records';
import { SwitchCommand } from '../model/command';
import { HttpErrorObject, hasResponse, makeErrObj } from '../model/http-error';
import { CloudApi, DataService } from '../rest/data.service';
import { commandTimeoutMs } from '../rest/latest-command';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LocalCommService } from '../transport/local-comm.service';
import { OfflineBuffer } from '../transport/offline-buffer.service';
import { SmsService } from '../transport/sms.service';
import { PendingCommand, watchForChange } from './pending-command';
import { ScreenDevices } from './screen-devices';
import { DeviceProbe } from './device-probe';
import { refreshIfDeviceGone, deviceListCheck } from './device-gone';
import { LiveDevice, LiveSwitch } from './live-device';
import { LiveDevices } from './live-devices';
import { withFallback, fallbackAfterMs, reachabilityCode, chooseTransport } from './transport';
import { curtainCommand, CurtainMove, curtainMoves, switchCommand } from './switch-command';

/** A device at home answers at once, or not at all. */
const lanTimeoutMs = 4000;
/** How long a device may take to confirm what the cloud has agreed to, and one with two buttons anything. */
const confirmMs = 20_000;

const curtainTexts: Record<CurtainMove, string> = {
  open: 'CommandRoad.open',
  close: 'CommandRoad.close',
  stop: 'CommandRoad.stop',
  set: 'CommandRoad.set',
};

const ends = new Map<number | undefined, CurtainMove>([
  [0, 'close'],
  [100, 'open'],
]);
const betweenEnds = new Error('At home a curtain takes no position');

/** Both roads of a command; each fails when the device has not obeyed by it. */
interface Transports {
  cloud: (ds: CloudApi) => Promise<unknown>;
  local: () => Promise<unknown>;
}
/** Why a device has not obeyed: no road led to it, the cloud's failure, or that of the home network. */
type Failure = 'unreachable' | 'none' | HttpErrorObject | Error;

/** The cloud has refused it for a reason that lies in the command and not in the road. */
const isFinal = ({ status }: Partial<HttpErrorObject> = {}) =>
  !!status && status < 500 && status !== 424;

/**
 * Brings taps on a screen's devices to them by the best road there is, and by the other one when that
 * fails: all commands name a state, and arriving twice does no harm. `retry` is what the alert for an
 * unreachable device offers.
 */
export const deviceCommands = (feed: ScreenDevices, retry?: () => void): DeviceCommands =>
  new DeviceCommands(feed, retry);

export class DeviceCommands {
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly live = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly localComm = inject(LocalCommService);
  private readonly buffer = inject(OfflineBuffer);
  private readonly probe = inject(DeviceProbe);
  private readonly records = inject(HomeRecords);
  private readonly alert = inject(AlertService);
  private readonly ifGone = refreshIfDeviceGone();
  private readonly isListed = deviceListCheck();
  private readonly say = inject(Say);
  private readonly loader = inject(LoaderService);
  private readonly sms = inject(SmsService);

  constructor(
    private readonly feed: ScreenDevices,
    private readonly retry?: () => void,
  ) {}

  /** Turns an output over, or on or off outright. Nothing happens while its tile is busy. */
  toggle(tile: LiveSwitch, on = !tile.on()) {
    if (!tile.busy()) void this.sendOnOff(tile, on);
  }

  /** Turns an output on or off as the last press says, also while the one before is under way. */
  setOn(tile: LiveSwitch, on: boolean) {
    if (tile.pendingCommand()?.on !== on) void this.sendOnOff(tile, on);
  }

  /** Sets a dimmer to a step of its slider, from 1. */
  dim(tile: LiveSwitch, step: number) {
    if (tile.busy()) return;
    const attempt = new PendingCommand(undefined, watchForChange(tile.reportedState));
    void this.deliver(tile, switchCommand(tile, { step }), attempt);
  }

  /**
   * Turns an output on or off in place of whatever is under way to it. Resolves to whether the device or
   * the cloud has obeyed; why not, the user reads.
   */
  sendOnOff = (tile: LiveSwitch, on: boolean): Promise<boolean> =>
    this.deliver(tile, switchCommand(tile, { on }), new PendingCommand(on, () => tile.on() === on));

  /** Moves a curtain in place of whatever it was told before; only `set` takes a position, from 0 to 100. */
  async moveCurtain(curtain: LiveDevice, move: CurtainMove, position?: number) {
    // One that is to stop may tell of its way until it does.
    const isAnswered = move === 'stop' ? undefined : watchForChange(curtain.position);
    const attempt = new PendingCommand(undefined, isAnswered);
    curtain.startMove(attempt);
    attempt.startTimeout(commandTimeoutMs, () => {
      if (!attempt.hasEnded) this.say.toast('Gateway.lostAnswer');
      attempt.cancel();
    });
    const failure = await this.send(curtain, attempt, {
      cloud: (ds) => this.moveByCloud(ds, curtain, attempt, move, position),
      local: () => this.moveAtHome(curtain, attempt, move, position),
    });
    if (failure && !attempt.hasEnded) this.explain(failure, curtain);
    attempt.cancel();
  }

  /** The alert for a device that no road leads to, unless others have deleted it. */
  async explainUnreachable(device?: LiveDevice): Promise<void> {
    if (device && (await this.isListed(device.listed().recordId)) === false)
      return this.explainGone();
    const head = `common.${AppConstants.unable_to_communicate_head}`;
    const text = `common.${AppConstants.unable_to_communicate_body}`;
    const { retry } = this;
    if (!retry) return this.say.alert(head, text);
    void this.alert.showConfirmWithCustomButtons(
      this.say.translate(head),
      this.say.translate(text),
      [
        { text: this.say.translate('CommandRoad.ok'), role: 'cancel' },
        { text: this.say.translate('CommandRoad.retry'), handler: () => retry() },
      ],
    );
  }

  private async deliver(
    tile: LiveSwitch,
    command: SwitchCommand,
    attempt: PendingCommand,
  ): Promise<boolean> {
    const { on } = attempt;
    tile.startCommand(attempt);
    const isDual = tile.record()?.switch_type === 'dual';
    attempt.startTimeout(commandTimeoutMs, () => {
      if (!isDual && attempt.accepted === undefined) this.giveUp(tile, attempt);
    });
    attempt.startTimeout(confirmMs, () => this.giveUp(tile, attempt));
    const sent = this.send(tile.device, attempt, {
      cloud: (ds) => this.byCloud(ds, tile, command, attempt),
      local: () => this.atHome(tile, command, attempt),
    });
    const failure = await Promise.race([attempt.confirmed, sent]);
    if (!failure) return !!attempt.accepted;
    if (attempt.hasEnded) return false;
    const hasObeyed = failure instanceof Error && (await this.isSeenAtHome(tile, on));
    tile.endCommand(attempt);
    const isNowhere = this.isOnline() && failure instanceof Error && !tile.device.isReachable();
    if (!hasObeyed && !attempt.hasEnded)
      this.explain(isNowhere ? 'unreachable' : failure, tile.device, tile, on);
    attempt.cancel();
    return hasObeyed;
  }

  /** When no answer came to a command at home, the answer alone may have been lost. */
  private async isSeenAtHome(tile: LiveSwitch, on?: boolean) {
    await this.live.findOnLan(tile.device, fallbackAfterMs);
    return tile.device.isOnlineViaLan() && tile.on() === on;
  }

  /** Answers why the device has not obeyed; nothing when it has. */
  private async send(
    device: LiveDevice,
    attempt: PendingCommand,
    ways: Transports,
  ): Promise<Failure | undefined> {
    if (this.roadTo(device) === 'unreachable') await this.feed.waitUntilReachable(device);
    const road = this.roadTo(device);
    if (attempt.isObsolete) return makeErrObj();
    if (road === 'unreachable' || road === 'none') return road;
    const other = road === 'cloud' ? 'local' : 'cloud';
    const isOpen = () => other === 'local' || (this.isOnline() && this.mayHear(device));
    const { signal } = attempt;
    const go = {
      cloud: (cloudGone = () => undefined as void) =>
        ways.cloud(this.ds.withOptions({ signal, cloudGone })),
      local: ways.local,
    };
    try {
      await withFallback(
        go[road],
        (failure) =>
          attempt.isObsolete || !isOpen() || isFinal(failure as HttpErrorObject)
            ? Promise.reject(new Error('The other road is closed'))
            : go[other](),
        fallbackAfterMs,
      );
      attempt.cancel();
      return undefined;
    } catch (failure) {
      return failure as Failure;
    }
  }

  private isOnline = () => this.local.getInternetStatus() === 'online';

  /** Without the broker nobody here knows whom it hears: the cloud may reach the device all the same. */
  private mayHear = ({ isOnlineViaBroker }: LiveDevice) =>
    isOnlineViaBroker() || this.mqtt.mqttClosed();

  private roadTo(device: LiveDevice) {
    const { isOnlineViaBroker, isOnlineViaLan } = device;
    // When this phone has lost the broker, the cloud may have too: a device at home is sure to hear.
    const isHeard = isOnlineViaBroker() && !(isOnlineViaLan() && this.mqtt.mqttClosed());
    const code = reachabilityCode(this.local.getInternetStatus(), isHeard, isOnlineViaLan());
    const road = chooseTransport(code, this.local.getUseOfflineMode());
    return road === 'unreachable' && this.isOnline() && this.mayHear(device) ? 'local' : road;
  }

  /** Without the broker's reports, as for the demo user, the cloud's word is all there is. */
  private byCloud(ds: CloudApi, tile: LiveSwitch, command: SwitchCommand, attempt: PendingCommand) {
    const { updateOnCloudOk: believesCloud, endBusyOnCloudOk: freesOnAgreement } = this.feed.rules;
    const demo = this.local.isDemoUser();
    const isAlone = demo || this.mqtt.mqttClosed();
    attempt.isSent = true;
    return new Promise<void>((agreed, failed) => {
      const answered = (answer: unknown) => {
        const done = demo || (answer as { status?: unknown } | undefined)?.status === 1;
        attempt.accepted = done;
        // A report or a later command that came meanwhile knows better.
        const isLatest = tile.pendingCommand() === attempt;
        if (isLatest && done && (isAlone || believesCloud)) this.put(tile, attempt);
        if (isAlone || freesOnAgreement) tile.endCommand(attempt);
        agreed();
      };
      const refused = (failure = makeErrObj()) => {
        // The cloud does not reach the device: the next tap looks for another road.
        if (failure.status === 424) tile.device.isOnlineViaBroker.set(false);
        failed(failure);
      };
      ds.postTriggerSwitch(command, answered, refused, () => !attempt.isObsolete);
    });
  }

  private async atHome(tile: LiveSwitch, command: SwitchCommand, attempt: PendingCommand) {
    const { device } = tile;
    const { wifi_local_name = '', apikey = '' } = await this.foundAtHome(device, attempt);
    const value = command.dimm_value ?? command.switch_state ?? 0;
    const isDimmer = command.act_type === 'regulate';
    attempt.isSent = true;
    const askedMs = performance.now();
    const state = await this.answer(
      device,
      this.localComm.sendSwitchSignal(
        wifi_local_name,
        command.switch_no,
        value,
        apikey,
        isDimmer,
        device.id,
        lanTimeoutMs,
      ),
    );
    this.tellCloud(command);
    this.mqtt.updateSwitch(command);
    if (!state.relays) this.put(tile, attempt);
    device.onLanAnswer(state, askedMs);
    attempt.accepted = true;
    tile.endCommand(attempt);
  }

  private moveByCloud(
    ds: CloudApi,
    curtain: LiveDevice,
    attempt: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const askedMs = performance.now();
    attempt.isSent = true;
    return new Promise<void>((moved, failed) => {
      const told = () => {
        if (position !== undefined) curtain.setPosition(position, askedMs);
        this.say.toast(curtainTexts[move]);
        moved();
      };
      const refused = (failure = makeErrObj()) => failed(failure);
      const action = curtainCommand(curtain, move, position);
      ds.withOptions({ quiet: true }).postTriggerCurtain(action, told, refused);
    });
  }

  /** No position can be told at home, but both ends. */
  private async moveAtHome(
    curtain: LiveDevice,
    attempt: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const { wifi_local_name = '', apikey = '' } = await this.foundAtHome(curtain, attempt);
    const known = move === 'set' ? ends.get(position) : move;
    if (!known) throw betweenEnds;
    const { code } = curtainMoves[known];
    const { id } = curtain;
    const askedMs = performance.now();
    attempt.isSent = true;
    await this.answer(
      curtain,
      this.localComm.sendCurtainSignal(wifi_local_name, 'control', code, apikey, id, lanTimeoutMs),
    );
    if (position !== undefined) curtain.setPosition(position, askedMs);
  }

  /** What it takes to speak with a device at home, where it is looked for unless it answered before. */
  private async foundAtHome(device: LiveDevice, attempt: PendingCommand) {
    if (!device.isOnlineViaLan()) await this.live.findOnLan(device, fallbackAfterMs);
    if (!device.isOnlineViaLan() || attempt.isObsolete) throw new Error('Not at home');
    const { info } = device.listed();
    this.probe.storeSecret(device.id, info);
    return info;
  }

  private answer = <Answer>(device: LiveDevice, asked: Observable<Answer>) =>
    firstValueFrom(asked).catch((cause: unknown) => {
      // The next tap looks for another road.
      device.isOnlineViaLan.set(false);
      throw new Error('No answer at home', { cause });
    });

  /** What was switched without the cloud still belongs into its history: stored first, it cannot get lost. */
  private tellCloud(command: SwitchCommand) {
    this.localComm
      .pushInOfflineBuffer(command)
      .then(() => {
        if (!this.isOnline()) return undefined;
        return this.buffer.upload((body, ok, err) => this.ds.postOfflineSync(body, ok, err));
      })
      .catch((failure: unknown) =>
        console.info('The cloud has not heard of a command yet', failure),
      );
  }

  private put({ device, switchNo }: LiveSwitch, { on }: PendingCommand) {
    if (on !== undefined) device.setOn(switchNo, on);
  }

  private giveUp(tile: LiveSwitch, attempt: PendingCommand) {
    attempt.cancel();
    if (!tile.endCommand(attempt)) return;
    if (!attempt.isSent) return void this.explainUnreachable(tile.device);
    if (tile.record()?.switch_type === 'dual') {
      const text = attempt.on ? 'CommandRoad.unconfirmedOn' : 'CommandRoad.unconfirmedOff';
      this.say.alert('CommandRoad.unconfirmed', text);
    } else if (attempt.accepted === undefined) this.say.toast('Gateway.lostAnswer');
  }

  private explain(failure: Failure, device: LiveDevice, tile?: LiveSwitch, on?: boolean) {
    if (failure === 'none')
      return console.info('Nobody knows yet whether there is internet: nothing was sent');
    if (failure === betweenEnds) return this.say.alert('common.sorry', 'CommandRoad.onlyEnds');
    if (failure instanceof Error) return this.say.alert('common.sorry', 'CommandRoad.failed');
    const isUnreachable =
      failure === 'unreachable' ||
      failure.status === 424 ||
      (!hasResponse(failure) && !this.isOnline());
    if (!isUnreachable && failure.status === 404) void this.explainMissing(device, failure);
    else if (!isUnreachable && hasResponse(failure)) this.ds.explainRefusal(failure);
    else if (!isUnreachable) this.say.toast('Gateway.lostAnswer');
    else if (!tile || !this.offerSms(tile, on)) void this.explainUnreachable(device);
  }

  private async explainMissing(device: LiveDevice, failure: HttpErrorObject) {
    if (await this.isListed(device.listed().recordId)) this.ds.explainRefusal(failure);
    else this.explainGone();
  }

  private explainGone() {
    this.ifGone({ status: 404 });
    this.say.gone('Gone.device');
  }

  /**
   * Devices with a telephone connection obey text messages, which the user sends himself. They do not
   * answer: a switch with one button offers the opposite of what was sent last.
   */
  private offerSms({ device, record }: LiveSwitch, wanted?: boolean): boolean {
    if (wanted === undefined) return false;
    const isPlain = record()?.switch_type !== 'dual';
    const on = isPlain && device.lastSmsState !== undefined ? !device.lastSmsState : wanted;
    const { phone_number, connectivity_type } = device.listed().info;
    const { GSM, WIFI_AND_GSM } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;
    const hasPhone = connectivity_type === GSM || connectivity_type === WIFI_AND_GSM;
    if (!this.feed.rules.offersSms || !phone_number || !hasPhone) return false;
    void this.alert.showConfirm(
      this.say.translate('CommandRoad.sms'),
      this.say.translate('CommandRoad.smsText'),
      this.say.translate('common.cancel'),
      this.say.translate(on ? 'CommandRoad.turnOn' : 'CommandRoad.turnOff'),
      () => undefined,
      () => void this.sendSms(device, phone_number, on),
      undefined,
      () => !this.records.isGone('devices', device.listed().recordId),
    );
    return true;
  }

  private async sendSms(device: LiveDevice, number: string, on: boolean) {
    void this.loader.showLoading(this);
    try {
      await this.sms.sendSms(number, getSmsMessage(Number(on)));
      device.lastSmsState = on;
    } catch (failure) {
      const { message } = (failure ?? {}) as { message?: string };
      this.say.alert('common.sorry', message || 'CommandRoad.smsFailed');
    } finally {
      void this.loader.dismiss(this);
    }
  }
}
