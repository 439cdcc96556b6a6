import { computed, signal } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { SwitchAppliance } from '../model/device';
import {
  DeviceData,
  DeviceMessage,
  DeviceStateMessage,
  LightReport,
} from '../model/device-message';
import { PendingCommand } from './pending-command';
import { fromDimmVal } from './dimmer';
import { applyDoorReport, DoorState } from './door-state';
import { isHiddenSwitch, ListedDevice, mergeDevices } from './listed-device';
import { readSensors, Measurements } from './sensors';

type SwitchData = NonNullable<DeviceData['switch']>;

const isOn = (relay: unknown) => relay === true || Number(relay) === 1;
/** Devices send numbers also as texts; anything else is no number. */
const parseNumber = (value: unknown) =>
  ['number', 'string'].includes(typeof value) && value !== '' && Number.isFinite(Number(value))
    ? Number(value)
    : undefined;

const haveSameItems = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, at) => item === b[at]);
const listSignal = <Item>() => signal<readonly Item[]>([], { equal: haveSameItems });

const onlineStatuses = [1, 3];
/** What the broker says of a device that has gone. */
const offlineStatus = 2;

/**
 * One device as all screens show it. Each value is a signal of its own: a report redraws this device's
 * tiles alone. Times count by `performance.now()`.
 */
export class LiveDevice {
  readonly id: string;
  /** What the cloud's lists tell of it. */
  readonly listed;
  /** The message broker hears it. */
  readonly isOnlineViaBroker = signal(false);
  /** It answers on the home network. */
  readonly isOnlineViaLan = signal(false);
  readonly isReachable = computed(() => this.isOnlineViaBroker() || this.isOnlineViaLan());
  /** It went away, or was asked and said nothing: what it said before no longer counts. */
  readonly isUnresponsive = signal(false);
  /** By output, as far as it told. */
  readonly relays = listSignal<boolean>();
  readonly dimmers = listSignal<number | undefined>();
  /** The colour of a light, "#rrggbb". */
  readonly colour = signal<string | undefined>(undefined);
  /** All that a light told of its look; each of its reports is a new record. */
  readonly lightState = signal<LightReport | undefined>(undefined);
  /** How far a curtain is open, in per cent. */
  readonly position = signal<number | undefined>(undefined);
  readonly watts = signal<number | undefined>(undefined);
  /** A key of `GSM_DEVICE_HEALTH`. */
  readonly gsmHealth = signal<number | undefined>(undefined);
  /** How well a pump's telephone is connected, up to some 30. */
  readonly gsmSignal = signal(0);
  /** Whether a pump has mains power. */
  readonly hasMainsPower = signal<boolean | undefined>(undefined);
  /** The door on which a sensor sits. */
  readonly door = signal<DoorState>({});
  readonly measurements = signal<Measurements>({});
  /**
   * What is known of its outputs, by number: where a device that is there has not told yet the
   * cloud's records count, of one that is gone nothing.
   */
  readonly switchStates = computed<readonly (boolean | undefined)[]>(() => {
    if (this.isUnresponsive() && !this.isOnlineViaLan()) return [];
    const states: (boolean | undefined)[] = [...this.relays()];
    if (!this.isReachable()) return states;
    for (const { switch_no } of this.listed().switches)
      states[Number(switch_no) - 1] = this.switchAt(Number(switch_no)).on();
    return states;
  });
  /** The numbers of those that the user has hidden. */
  readonly hiddenSwitches = computed<ReadonlySet<number>>(
    () =>
      new Set(
        this.listed()
          .switches.filter(isHiddenSwitch)
          .map(({ switch_no }) => Number(switch_no)),
      ),
  );
  /** What the last text message told it, until it speaks itself. */
  lastSmsState?: boolean | undefined;
  lastMessageMs = 0;
  /** The newest order to a curtain. */
  private latestMove?: PendingCommand;
  /** When the list was asked for that tells of it. */
  private aboutMs: number;
  private switchDataMs = 0;
  private lanAnswerMs = 0;
  private positionMs = 0;

  private readonly switches = new Map<number, LiveSwitch>();
  private board?: SwitchData | undefined;
  private sns?: DeviceData['sns'];
  private curt?: DeviceData['curt'];

  constructor(about: ListedDevice, askedMs = 0) {
    this.id = about.id;
    this.listed = signal(about);
    this.aboutMs = askedMs;
  }

  /** It has answered on the home network at some time. */
  get hasAnsweredOnLan() {
    return this.lanAnswerMs > 0;
  }

  /** The output with this number, counted from 1: always the same object. */
  switchAt(no: number): LiveSwitch {
    const liveSwitch = this.switches.get(no) ?? new LiveSwitch(this, no);
    this.switches.set(no, liveSwitch);
    return liveSwitch;
  }

  /** Takes what a list of the cloud tells, which was asked for it at that time; an older one fills in gaps. */
  updateFromList(about: ListedDevice, askedMs: number) {
    const isNewer = askedMs >= this.aboutMs;
    this.listed.update((known) =>
      isNewer ? mergeDevices(known, about) : mergeDevices(about, known),
    );
    if (isNewer) this.aboutMs = askedMs;
  }

  /** The cloud has agreed to these changes of an output's record; lists asked before do not know of them. */
  changeSwitch(no: number, changes: Partial<SwitchAppliance>) {
    this.aboutMs = performance.now();
    const isIt = ({ switch_no }: SwitchAppliance) => Number(switch_no) === no;
    this.listed.update((about) => ({
      ...about,
      switches: about.switches.map((one) => (isIt(one) ? { ...one, ...changes } : one)),
    }));
  }

  /** Takes a message of its own from the broker. */
  onMessage(message: DeviceMessage) {
    const { data, receivedMs, status } = message as Partial<DeviceStateMessage>;
    const before = this.isOnlineViaBroker();
    // A message that says nothing of its presence changes nothing.
    const isThere = status === undefined ? before : onlineStatuses.includes(Number(status));
    this.isOnlineViaBroker.set(isThere);
    if (data) this.applyData(data, receivedMs);
    if (data?.sns) this.door.update((known) => applyDoorReport(known, message, Date.now()));
    if (Number(status) === offlineStatus) this.isUnresponsive.set(true);
    else if (!before && isThere) this.isUnresponsive.set(false);
  }

  /** Merges what the device reported so far; lists that were there before are old news and free no tile. */
  private applyData(data: DeviceData, heardMs = performance.now()) {
    const { switch: board, color, power, sns, curt, other } = data;
    if (Object.keys(data).length) this.markResponsive();
    if (board && board !== this.board) {
      this.applySwitchData(board, heardMs);
      // Those of the demonstration account only say that they are there.
      const told = Object.values(board).flat().length > 0;
      if (told) for (const liveSwitch of this.switches.values()) liveSwitch.onReport();
    }
    this.board = board;
    if (sns && sns !== this.sns)
      this.measurements.update((known) => ({ ...known, ...readSensors(sns, Date.now()) }));
    this.sns = sns;
    if (typeof color?.c === 'string') this.colour.set(color.c);
    if (color) this.lightState.set(color);
    const watts = parseNumber(typeof power === 'object' ? power.power : power);
    if (watts !== undefined) this.watts.set(watts);
    const position = curt === this.curt ? undefined : parseNumber(curt?.pos);
    if (position !== undefined) {
      this.setPosition(position, heardMs);
      this.latestMove?.onReport();
    }
    this.curt = curt;
    // Pumps have a word of their own for it.
    const health = parseNumber(other?.HS ?? other?.health);
    if (health !== undefined && health in AppConstants.GSM_DEVICE_HEALTH)
      this.gsmHealth.set(health);
    this.gsmSignal.update((known) => parseNumber(other?.NW) || known);
    const mains = parseNumber(other?.AP);
    if (mains !== undefined) this.hasMainsPower.set(mains !== 0);
  }

  /** Outputs that are not named keep their state; those that it does not have are forgotten. */
  private applySwitchData({ relays, dimmer, dimmers }: SwitchData, heardMs = performance.now()) {
    if (heardMs < this.switchDataMs) return;
    this.switchDataMs = heardMs;
    const count = Math.max(0, ...this.listed().switches.map(({ switch_no }) => Number(switch_no)));
    if (Array.isArray(relays) && relays.length)
      this.relays.update((known) => [...relays.map(isOn), ...known.slice(relays.length, count)]);
    const levels = dimmer === undefined ? dimmers : [dimmer];
    if (Array.isArray(levels) && levels.length) {
      this.dimmers.update((known) => [
        ...levels.map((level, at) => parseNumber(level) ?? known[at]),
        ...known.slice(levels.length, count),
      ]);
    }
  }

  private markResponsive() {
    this.lastSmsState = undefined;
    this.lastMessageMs = performance.now();
    this.isUnresponsive.set(false);
  }

  /** This order to a curtain takes the place of the one before, which is withdrawn. */
  startMove(move: PendingCommand) {
    this.latestMove?.cancel();
    this.latestMove = move;
  }

  /** A curtain came to this position then. Older news is passed over: a motor may report only its last stop. */
  setPosition(position: number, sinceMs: number) {
    if (sinceMs < this.positionMs) return;
    this.positionMs = sinceMs;
    this.position.set(position);
  }

  /** It told its state on the home network; what it reported since it was asked is newer. */
  onLanAnswer(state: SwitchData, askedMs = performance.now()) {
    this.isOnlineViaLan.set(true);
    this.lanAnswerMs = performance.now();
    if (this.switchDataMs <= askedMs) this.applySwitchData(state);
    this.markResponsive();
  }

  /** A question on the home network came to nothing, perhaps long after a newer one was answered. */
  onLanFailure(askedMs: number) {
    if (this.lanAnswerMs < askedMs) this.isOnlineViaLan.set(false);
  }

  /** What it told of its outputs before then is old: the cloud's records count until it tells again. */
  dropStatesBefore(beforeMs: number) {
    if (this.switchDataMs >= beforeMs || this.isOnlineViaLan()) return;
    this.relays.set([]);
    this.dimmers.set([]);
  }

  /** It obeyed a command; what it reports itself replaces this, or else the cloud's next list. */
  setOn(no: number, on: boolean) {
    this.markResponsive();
    const relays = this.relays();
    this.switchDataMs = performance.now();
    if (no <= relays.length) this.relays.set(relays.with(no - 1, on));
    else this.changeSwitch(no, { current_status: Number(on) });
  }
}

/** One output of a device, as its tile shows it. */
export class LiveSwitch {
  /** Another list that tells the same of it draws no tile anew. */
  readonly record = computed(
    () =>
      this.device.listed().switches.find(({ switch_no }) => Number(switch_no) === this.switchNo),
    { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) },
  );
  /** What the device said last, else what the cloud's record says. */
  readonly on = computed(
    () => this.device.relays()[this.switchNo - 1] ?? !!this.record()?.current_status,
  );
  readonly steps = computed(() => this.record()?.dimming_steps ?? 5);
  /** What the device said of its dimmer: values belong to its dimmers in the order of their numbers. */
  private readonly level = computed(() => {
    const dimmers = this.device
      .listed()
      .switches.filter(({ switch_type }) => switch_type === 'regulator')
      .map(({ switch_no }) => Number(switch_no))
      .sort((a, b) => a - b);
    return this.device.dimmers()[dimmers.indexOf(this.switchNo)];
  });
  /** The dimmer's step, from 1. */
  readonly step = computed(() => {
    const level = this.level();
    return level === undefined
      ? (this.record()?.current_dimm ?? 1)
      : fromDimmVal(level, this.steps());
  });
  /** The command for which its tile waits. */
  readonly pendingCommand = signal<PendingCommand | undefined>(undefined);
  readonly busy = computed(() => !!this.pendingCommand());
  /** The newest command, also when its tile no longer waits for it. */
  private latestCommand?: PendingCommand;

  constructor(
    readonly device: LiveDevice,
    readonly switchNo: number,
  ) {}

  /** All that the device said of it, if anything. */
  readonly reportedState = (): string | undefined => {
    const on = this.device.relays()[this.switchNo - 1];
    return on === undefined ? undefined : `${on} ${this.level()}`;
  };

  /** The tile waits for this command from now on. */
  startCommand(pending: PendingCommand) {
    this.replaceCommand(pending);
    this.pendingCommand.set(pending);
  }

  /** This order takes the place of the one before, which is withdrawn. */
  replaceCommand(pending: PendingCommand) {
    this.latestCommand?.cancel();
    this.latestCommand = pending;
    this.pendingCommand.set(undefined);
  }

  /** The device told its state: whatever was commanded, this is the truth now. */
  onReport() {
    this.latestCommand?.onReport();
    if (this.pendingCommand()?.isSent) this.pendingCommand.set(undefined);
  }

  /** Frees the tile; false when this attempt had ended before. */
  endCommand(pending: PendingCommand): boolean {
    if (this.pendingCommand() !== pending) return false;
    this.pendingCommand.set(undefined);
    return true;
  }
}
