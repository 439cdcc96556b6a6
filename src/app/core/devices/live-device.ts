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
/** Devices may send numbers as texts. */
const parseNumber = (value: unknown) =>
  ['number', 'string'].includes(typeof value) && value !== '' && Number.isFinite(Number(value))
    ? Number(value)
    : undefined;

const haveSameItems = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);
const listSignal = <Item>() => signal<readonly Item[]>([], { equal: haveSameItems });

/** The broker's `status` of a device. */
const onlineStatuses = [1, 3];
const offlineStatus = 2;

/** Whether a device can be reached from everywhere, only over the LAN, or not at all. */
export type Reachability = 'all' | 'lan' | 'none';

/**
 * The current state of one device, shared by all screens. Each value is a signal, so that a report
 * redraws only what shows it. Times are those of `performance.now()`.
 */
export class LiveDevice {
  readonly id: string;
  /** Its data in the cloud's lists. */
  readonly listed;
  readonly isOnlineViaBroker = signal(false);
  readonly isOnlineViaLan = signal(false);
  readonly isReachable = computed(() => this.isOnlineViaBroker() || this.isOnlineViaLan());
  /** It went offline or did not answer a request: its last state is no longer valid. */
  readonly isUnresponsive = signal(false);
  /** On or off by switch, as far as it has reported them. */
  readonly relays = listSignal<boolean>();
  readonly dimmers = listSignal<number | undefined>();
  /** The colour of a light, "#rrggbb". */
  readonly colour = signal<string | undefined>(undefined);
  /** A light's last report, a new object each time. */
  readonly lightState = signal<LightReport | undefined>(undefined);
  /** How far a curtain is open, in per cent. */
  readonly position = signal<number | undefined>(undefined);
  /** Where the user has sent it; undefined when that command has ended. */
  readonly commandedPosition = signal<number | undefined>(undefined);
  readonly watts = signal<number | undefined>(undefined);
  /** A key of `GSM_DEVICE_HEALTH`. */
  readonly gsmHealth = signal<number | undefined>(undefined);
  /** The signal strength of a pump's SIM card, up to about 30. */
  readonly gsmSignal = signal(0);
  /** Reported by pumps. */
  readonly hasMainsPower = signal<boolean | undefined>(undefined);
  /** Reported by door sensors. */
  readonly door = signal<DoorState>({});
  readonly measurements = signal<Measurements>({});
  /**
   * On or off by switch; undefined where unknown. What a reachable device has not reported yet is taken
   * from the cloud's list.
   */
  readonly switchStates = computed<readonly (boolean | undefined)[]>(() => {
    if (this.isUnresponsive() && !this.isOnlineViaLan()) return [];
    const states: (boolean | undefined)[] = [...this.relays()];
    if (!this.isReachable()) return states;
    for (const { switch_no } of this.listed().switches)
      states[Number(switch_no) - 1] = this.switchAt(Number(switch_no)).on();
    return states;
  });
  /** The numbers of the switches that the user has hidden. */
  readonly hiddenSwitches = computed<ReadonlySet<number>>(
    () =>
      new Set(
        this.listed()
          .switches.filter(isHiddenSwitch)
          .map(({ switch_no }) => Number(switch_no)),
      ),
  );
  /** The state that the last text message set, until the device reports again. */
  lastSmsState?: boolean | undefined;
  lastMessageMs = 0;
  /** Commands to a curtain that reports may still confirm. */
  private moves: readonly PendingCommand[] = [];
  /** When the list with its data was requested. */
  private listedMs: number;
  private switchDataMs = 0;
  private lanAnswerMs = 0;
  private positionMs = 0;

  private readonly switches = new Map<number, LiveSwitch>();
  private lastSwitchData?: SwitchData | undefined;
  private lastSensorData?: DeviceData['sns'];
  private lastCurtainData?: DeviceData['curt'];

  constructor(listed: ListedDevice, askedMs = 0) {
    this.id = listed.id;
    this.listed = signal(listed);
    this.listedMs = askedMs;
  }

  /** Without internet the broker's last report says nothing. */
  reachability(isPhoneOffline = false): Reachability {
    if (this.isOnlineViaBroker() && !isPhoneOffline) return 'all';
    return this.isOnlineViaLan() ? 'lan' : 'none';
  }

  get hasAnsweredOnLan() {
    return this.lanAnswerMs > 0;
  }

  /** Numbers start at 1. Always returns the same object for a number. */
  switchAt(no: number): LiveSwitch {
    const liveSwitch = this.switches.get(no) ?? new LiveSwitch(this, no);
    this.switches.set(no, liveSwitch);
    return liveSwitch;
  }

  /** `askedMs` is when the list was requested; an older list only adds what is missing. */
  updateFromList(listed: ListedDevice, askedMs: number) {
    const isNewer = askedMs >= this.listedMs;
    this.listed.update((before) =>
      isNewer ? mergeDevices(before, listed) : mergeDevices(listed, before),
    );
    if (isNewer) this.listedMs = askedMs;
  }

  /** Call when the cloud has accepted the changes; lists requested earlier no longer overwrite them. */
  changeSwitch(no: number, changes: Partial<SwitchAppliance>) {
    this.listedMs = performance.now();
    this.listed.update((listed) => ({
      ...listed,
      switches: listed.switches.map((record) =>
        Number(record.switch_no) === no ? { ...record, ...changes } : record,
      ),
    }));
  }

  /** Applies a message of this device from the broker. */
  onMessage(message: DeviceMessage) {
    const { data, receivedMs, status } = message as Partial<DeviceStateMessage>;
    const wasOnline = this.isOnlineViaBroker();
    const isOnline = status === undefined ? wasOnline : onlineStatuses.includes(Number(status));
    this.isOnlineViaBroker.set(isOnline);
    if (data) this.applyData(data, receivedMs);
    if (Number(status) === offlineStatus) this.isUnresponsive.set(true);
    else if (!wasOnline && isOnline) this.isUnresponsive.set(false);
  }

  /** Messages contain all data received so far: an object that was there before is no new report. */
  private applyData(data: DeviceData, receivedMs = performance.now()) {
    const { switch: switchData, color, power, sns, curt, other } = data;
    if (Object.keys(data).length) this.markResponsive();
    if (switchData && switchData !== this.lastSwitchData) {
      this.applySwitchData(switchData, receivedMs);
      // The devices of the demo account report no values.
      const hasValues = Object.values(switchData).flat().length > 0;
      if (hasValues) for (const liveSwitch of this.switches.values()) liveSwitch.onReport();
    }
    this.lastSwitchData = switchData;
    if (sns && sns !== this.lastSensorData) {
      this.measurements.update((before) => ({ ...before, ...readSensors(sns, Date.now()) }));
      const report = { device_id: this.id, data };
      this.door.update((before) => applyDoorReport(before, report, Date.now()));
    }
    this.lastSensorData = sns;
    if (typeof color?.c === 'string') this.colour.set(color.c);
    if (color) this.lightState.set(color);
    const watts = parseNumber(typeof power === 'object' ? power.power : power);
    if (watts !== undefined) this.watts.set(watts);
    const position = curt === this.lastCurtainData ? undefined : parseNumber(curt?.pos);
    if (position !== undefined) {
      this.setPosition(position, receivedMs);
      for (const move of this.moves) move.onReport();
    }
    this.lastCurtainData = curt;
    // Pumps send HS, other devices health.
    const health = parseNumber(other?.HS ?? other?.health);
    if (health !== undefined && health in AppConstants.GSM_DEVICE_HEALTH)
      this.gsmHealth.set(health);
    this.gsmSignal.update((before) => parseNumber(other?.NW) || before);
    const mains = parseNumber(other?.AP);
    if (mains !== undefined) this.hasMainsPower.set(mains !== 0);
  }

  /** Switches that the report lacks keep their state, unless the device does not have them. */
  private applySwitchData({ relays, dimmer, dimmers }: SwitchData, receivedMs = performance.now()) {
    if (receivedMs < this.switchDataMs) return;
    this.switchDataMs = receivedMs;
    const count = Math.max(0, ...this.listed().switches.map(({ switch_no }) => Number(switch_no)));
    if (Array.isArray(relays) && relays.length)
      this.relays.update((before) => [...relays.map(isOn), ...before.slice(relays.length, count)]);
    const levels = dimmer === undefined ? dimmers : [dimmer];
    if (Array.isArray(levels) && levels.length) {
      this.dimmers.update((before) => [
        ...levels.map((level, index) => parseNumber(level) ?? before[index]),
        ...before.slice(levels.length, count),
      ]);
    }
  }

  /** While the broker is unreachable, the cloud's list tells whether it is online and what is on. */
  onCloudState(isOnline: boolean, askedMs: number) {
    this.isOnlineViaBroker.set(isOnline);
    this.isUnresponsive.set(!isOnline);
    this.dropStatesBefore(askedMs);
  }

  private markResponsive() {
    this.lastSmsState = undefined;
    this.lastMessageMs = performance.now();
    this.isUnresponsive.set(false);
  }

  /** Reports confirm the curtain's command from now on. */
  watchMove(pending: PendingCommand) {
    this.moves = [...this.moves.filter(({ isWatched }) => isWatched), pending];
  }

  /** Ignores a position that is older than the last one. */
  setPosition(position: number, sinceMs: number) {
    if (sinceMs < this.positionMs) return;
    this.positionMs = sinceMs;
    this.position.set(position);
  }

  /** Applies its response on the LAN, unless it has reported its state since the request. */
  onLanAnswer(state: SwitchData, askedMs = performance.now()) {
    this.isOnlineViaLan.set(true);
    this.lanAnswerMs = performance.now();
    if (this.switchDataMs <= askedMs) this.applySwitchData(state);
    this.markResponsive();
  }

  /** Ignored when a later request was answered meanwhile. */
  onLanFailure(askedMs: number) {
    if (this.lanAnswerMs < askedMs) this.isOnlineViaLan.set(false);
  }

  /** Discards states reported earlier: the cloud's list is shown until the device reports again. */
  dropStatesBefore(beforeMs: number) {
    if (this.switchDataMs >= beforeMs || this.isOnlineViaLan()) return;
    this.relays.set([]);
    this.dimmers.set([]);
  }

  /** Shows the state that an accepted command has set, until the next report or list. */
  setOn(no: number, on: boolean) {
    this.markResponsive();
    const relays = this.relays();
    this.switchDataMs = performance.now();
    if (no <= relays.length) this.relays.set(relays.with(no - 1, on));
    else this.changeSwitch(no, { current_status: Number(on) });
  }
}

/** The current state of one switch of a device, and the commands to it. */
export class LiveSwitch {
  /** Compared by content: lists often repeat the same record. */
  readonly record = computed(
    () =>
      this.device.listed().switches.find(({ switch_no }) => Number(switch_no) === this.switchNo),
    { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) },
  );
  /** As reported by the device, or else as in the cloud's list. */
  readonly on = computed(
    () => this.device.relays()[this.switchNo - 1] ?? !!this.record()?.current_status,
  );
  readonly steps = computed(() => this.record()?.dimming_steps ?? 5);
  /** Devices report one level for each dimmer, in the order of the switch numbers. */
  private readonly level = computed(() => {
    const dimmers = this.device
      .listed()
      .switches.filter(({ switch_type }) => switch_type === 'regulator')
      .map(({ switch_no }) => Number(switch_no))
      .sort((a, b) => a - b);
    return this.device.dimmers()[dimmers.indexOf(this.switchNo)];
  });
  /** The dimmer's step, counted from 1. */
  readonly step = computed(() => {
    const level = this.level();
    return level === undefined
      ? (this.record()?.current_dimm ?? 1)
      : fromDimmVal(level, this.steps());
  });
  /** The command that keeps the switch busy on the screen. */
  readonly pendingCommand = signal<PendingCommand | undefined>(undefined);
  readonly busy = computed(() => !!this.pendingCommand());
  /** The switch may no longer be busy with them. */
  private commands: readonly PendingCommand[] = [];

  constructor(
    readonly device: LiveDevice,
    readonly switchNo: number,
  ) {}

  /** State and dimmer level in one text, for comparison; undefined until the device has reported. */
  readonly reportedState = (): string | undefined => {
    const on = this.device.relays()[this.switchNo - 1];
    return on === undefined ? undefined : `${on} ${this.level()}`;
  };

  /** Makes the switch busy with this command. */
  startCommand(pending: PendingCommand) {
    this.watchCommand(pending);
    this.pendingCommand.set(pending);
  }

  /** Reports confirm the command from now on. Ends the busy state of an earlier one. */
  watchCommand(pending: PendingCommand) {
    this.commands = [...this.commands.filter(({ isWatched }) => isWatched), pending];
    this.pendingCommand.set(undefined);
  }

  /** Call when the device has reported its state, which ends a command whatever it was. */
  onReport() {
    for (const command of this.commands) command.onReport();
    if (this.pendingCommand()?.isSent) this.pendingCommand.set(undefined);
  }

  /** Does nothing when the switch is no longer busy with this command. */
  endCommand(pending: PendingCommand) {
    if (this.pendingCommand() === pending) this.pendingCommand.set(undefined);
  }
}
