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
export const deviceCommands = (screen: ScreenDevices, retry?: () => void): DeviceCommands =>
  new DeviceCommands(screen, retry);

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
    private readonly screen: ScreenDevices,
    private readonly retry?: () => void,
  ) {}

  /** Turns an output over, or on or off outright. Nothing happens while its tile is busy. */
  toggle(liveSwitch: LiveSwitch, on = !liveSwitch.on()) {
    if (!liveSwitch.busy()) void this.sendOnOff(liveSwitch, on);
  }

  /** Turns an output on or off as the last press says, also while the one before is under way. */
  setOn(liveSwitch: LiveSwitch, on: boolean) {
    if (liveSwitch.pendingCommand()?.on !== on) void this.sendOnOff(liveSwitch, on);
  }

  /** Sets a dimmer to a step of its slider, from 1. */
  dim(liveSwitch: LiveSwitch, step: number) {
    if (liveSwitch.busy()) return;
    const pending = new PendingCommand(undefined, watchForChange(liveSwitch.reportedState));
    void this.deliver(liveSwitch, switchCommand(liveSwitch, { step }), pending);
  }

  /**
   * Turns an output on or off in place of whatever is under way to it. Resolves to whether the device or
   * the cloud has obeyed; why not, the user reads.
   */
  sendOnOff = (liveSwitch: LiveSwitch, on: boolean): Promise<boolean> =>
    this.deliver(
      liveSwitch,
      switchCommand(liveSwitch, { on }),
      new PendingCommand(on, () => liveSwitch.on() === on),
    );

  /** Moves a curtain in place of whatever it was told before; only `set` takes a position, from 0 to 100. */
  async moveCurtain(curtain: LiveDevice, move: CurtainMove, position?: number) {
    // One that is to stop may tell of its way until it does.
    const isAnswered = move === 'stop' ? undefined : watchForChange(curtain.position);
    const pending = new PendingCommand(undefined, isAnswered);
    curtain.startMove(pending);
    pending.startTimeout(commandTimeoutMs, () => {
      if (!pending.hasEnded) this.say.toast('Gateway.lostAnswer');
      pending.cancel();
    });
    const failure = await this.send(curtain, pending, {
      cloud: (ds) => this.moveByCloud(ds, curtain, pending, move, position),
      local: () => this.moveAtHome(curtain, pending, move, position),
    });
    if (failure && !pending.hasEnded) this.explain(failure, curtain);
    pending.cancel();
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
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ): Promise<boolean> {
    const { on } = pending;
    liveSwitch.startCommand(pending);
    const isDual = liveSwitch.record()?.switch_type === 'dual';
    pending.startTimeout(commandTimeoutMs, () => {
      if (!isDual && pending.accepted === undefined) this.giveUp(liveSwitch, pending);
    });
    pending.startTimeout(confirmMs, () => this.giveUp(liveSwitch, pending));
    const sent = this.send(liveSwitch.device, pending, {
      cloud: (ds) => this.byCloud(ds, liveSwitch, command, pending),
      local: () => this.atHome(liveSwitch, command, pending),
    });
    const failure = await Promise.race([pending.confirmed, sent]);
    if (!failure) return !!pending.accepted;
    if (pending.hasEnded) return false;
    const hasObeyed = failure instanceof Error && (await this.isSeenAtHome(liveSwitch, on));
    liveSwitch.endCommand(pending);
    const isNowhere =
      this.isOnline() && failure instanceof Error && !liveSwitch.device.isReachable();
    if (!hasObeyed && !pending.hasEnded)
      this.explain(isNowhere ? 'unreachable' : failure, liveSwitch.device, liveSwitch, on);
    pending.cancel();
    return hasObeyed;
  }

  /** When no answer came to a command at home, the answer alone may have been lost. */
  private async isSeenAtHome(liveSwitch: LiveSwitch, on?: boolean) {
    await this.live.findOnLan(liveSwitch.device, fallbackAfterMs);
    return liveSwitch.device.isOnlineViaLan() && liveSwitch.on() === on;
  }

  /** Answers why the device has not obeyed; nothing when it has. */
  private async send(
    device: LiveDevice,
    pending: PendingCommand,
    ways: Transports,
  ): Promise<Failure | undefined> {
    if (this.roadTo(device) === 'unreachable') await this.screen.waitUntilReachable(device);
    const road = this.roadTo(device);
    if (pending.isObsolete) return makeErrObj();
    if (road === 'unreachable' || road === 'none') return road;
    const other = road === 'cloud' ? 'local' : 'cloud';
    const isOpen = () => other === 'local' || (this.isOnline() && this.mayHear(device));
    const { signal } = pending;
    const go = {
      cloud: (cloudGone = () => undefined as void) =>
        ways.cloud(this.ds.withOptions({ signal, cloudGone })),
      local: ways.local,
    };
    try {
      await withFallback(
        go[road],
        (failure) =>
          pending.isObsolete || !isOpen() || isFinal(failure as HttpErrorObject)
            ? Promise.reject(new Error('The other road is closed'))
            : go[other](),
        fallbackAfterMs,
      );
      pending.cancel();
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
  private byCloud(
    ds: CloudApi,
    liveSwitch: LiveSwitch,
    command: SwitchCommand,
    pending: PendingCommand,
  ) {
    const { updateOnCloudOk: believesCloud, endBusyOnCloudOk: freesOnAgreement } =
      this.screen.rules;
    const demo = this.local.isDemoUser();
    const isAlone = demo || this.mqtt.mqttClosed();
    pending.isSent = true;
    return new Promise<void>((agreed, failed) => {
      const answered = (answer: unknown) => {
        const done = demo || (answer as { status?: unknown } | undefined)?.status === 1;
        pending.accepted = done;
        // A report or a later command that came meanwhile knows better.
        const isLatest = liveSwitch.pendingCommand() === pending;
        if (isLatest && done && (isAlone || believesCloud)) this.put(liveSwitch, pending);
        if (isAlone || freesOnAgreement) liveSwitch.endCommand(pending);
        agreed();
      };
      const refused = (failure = makeErrObj()) => {
        // The cloud does not reach the device: the next tap looks for another road.
        if (failure.status === 424) liveSwitch.device.isOnlineViaBroker.set(false);
        failed(failure);
      };
      ds.postTriggerSwitch(command, answered, refused, () => !pending.isObsolete);
    });
  }

  private async atHome(liveSwitch: LiveSwitch, command: SwitchCommand, pending: PendingCommand) {
    const { device } = liveSwitch;
    const { wifi_local_name = '', apikey = '' } = await this.foundAtHome(device, pending);
    const value = command.dimm_value ?? command.switch_state ?? 0;
    const isDimmer = command.act_type === 'regulate';
    pending.isSent = true;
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
    if (!state.relays) this.put(liveSwitch, pending);
    device.onLanAnswer(state, askedMs);
    pending.accepted = true;
    liveSwitch.endCommand(pending);
  }

  private moveByCloud(
    ds: CloudApi,
    curtain: LiveDevice,
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const askedMs = performance.now();
    pending.isSent = true;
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
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const { wifi_local_name = '', apikey = '' } = await this.foundAtHome(curtain, pending);
    const known = move === 'set' ? ends.get(position) : move;
    if (!known) throw betweenEnds;
    const { code } = curtainMoves[known];
    const { id } = curtain;
    const askedMs = performance.now();
    pending.isSent = true;
    await this.answer(
      curtain,
      this.localComm.sendCurtainSignal(wifi_local_name, 'control', code, apikey, id, lanTimeoutMs),
    );
    if (position !== undefined) curtain.setPosition(position, askedMs);
  }

  /** What it takes to speak with a device at home, where it is looked for unless it answered before. */
  private async foundAtHome(device: LiveDevice, pending: PendingCommand) {
    if (!device.isOnlineViaLan()) await this.live.findOnLan(device, fallbackAfterMs);
    if (!device.isOnlineViaLan() || pending.isObsolete) throw new Error('Not at home');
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

  private giveUp(liveSwitch: LiveSwitch, pending: PendingCommand) {
    pending.cancel();
    if (!liveSwitch.endCommand(pending)) return;
    if (!pending.isSent) return void this.explainUnreachable(liveSwitch.device);
    if (liveSwitch.record()?.switch_type === 'dual') {
      const text = pending.on ? 'CommandRoad.unconfirmedOn' : 'CommandRoad.unconfirmedOff';
      this.say.alert('CommandRoad.unconfirmed', text);
    } else if (pending.accepted === undefined) this.say.toast('Gateway.lostAnswer');
  }

  private explain(failure: Failure, device: LiveDevice, liveSwitch?: LiveSwitch, on?: boolean) {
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
    else if (!liveSwitch || !this.offerSms(liveSwitch, on)) void this.explainUnreachable(device);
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
    if (!this.screen.rules.offersSms || !phone_number || !hasPhone) return false;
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
