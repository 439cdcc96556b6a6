import { computed, signal } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { SwitchAppliance } from '../model/device';
import {
  DeviceData,
  DeviceMessage,
  DeviceStateMessage,
  LightReport,
} from '../model/device-message';
import { Attempt } from './attempt';
import { fromDimmVal } from './dimmer';
import { afterReport, DoorState } from './door';
import { isHidden, KnownDevice, merged } from './known-device';
import { readSensors, Measurements } from './sensors';

type Board = NonNullable<DeviceData['switch']>;

const isOn = (relay: unknown) => relay === true || Number(relay) === 1;
/** Devices send numbers also as texts; anything else is no number. */
const numberIn = (value: unknown) =>
  ['number', 'string'].includes(typeof value) && value !== '' && Number.isFinite(Number(value))
    ? Number(value)
    : undefined;

const sameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((item, at) => item === b[at]);
const list = <Item>() => signal<readonly Item[]>([], { equal: sameList });

const present = [1, 3];
/** What the broker says of a device that has gone. */
const absent = 2;

/**
 * One device as all screens show it. Each value is a signal of its own: a report redraws this device's
 * tiles alone. Times count by `performance.now()`.
 */
export class LiveDevice {
  readonly id: string;
  /** What the cloud's lists tell of it. */
  readonly about;
  /** The message broker hears it. */
  readonly heard = signal(false);
  /** It answers on the home network. */
  readonly answers = signal(false);
  readonly reachable = computed(() => this.heard() || this.answers());
  /** It went away, or was asked and said nothing: what it said before no longer counts. */
  readonly silent = signal(false);
  /** By output, as far as it told. */
  readonly relays = list<boolean>();
  readonly dimmers = list<number | undefined>();
  /** The colour of a light, "#rrggbb". */
  readonly colour = signal<string | undefined>(undefined);
  /** All that a light told of its look; each of its reports is a new record. */
  readonly look = signal<LightReport | undefined>(undefined);
  /** How far a curtain is open, in per cent. */
  readonly position = signal<number | undefined>(undefined);
  readonly watts = signal<number | undefined>(undefined);
  /** A key of `GSM_DEVICE_HEALTH`. */
  readonly health = signal<number | undefined>(undefined);
  /** How well a pump's telephone is connected, up to some 30. */
  readonly strength = signal(0);
  /** Whether a pump has mains power. */
  readonly mains = signal<boolean | undefined>(undefined);
  /** The door on which a sensor sits. */
  readonly door = signal<DoorState>({});
  readonly measurements = signal<Measurements>({});
  /**
   * What is known of its outputs, by number: where a device that is there has not told yet the
   * cloud's records count, of one that is gone nothing.
   */
  readonly states = computed<readonly (boolean | undefined)[]>(() => {
    if (this.silent() && !this.answers()) return [];
    const states: (boolean | undefined)[] = [...this.relays()];
    if (!this.reachable()) return states;
    for (const { switch_no } of this.about().switches)
      states[Number(switch_no) - 1] = this.switchAt(Number(switch_no)).on();
    return states;
  });
  /** The numbers of those that the user has hidden. */
  readonly hidden = computed<ReadonlySet<number>>(
    () =>
      new Set(
        this.about()
          .switches.filter(isHidden)
          .map(({ switch_no }) => Number(switch_no)),
      ),
  );
  /** What the last text message told it, until it speaks itself. */
  texted?: boolean | undefined;
  lastWordMs = 0;
  /** The newest order to a curtain. */
  private move?: Attempt;
  /** When the list was asked for that tells of it. */
  private aboutMs: number;
  private toldMs = 0;
  private answeredMs = 0;
  private movedMs = 0;

  private readonly switches = new Map<number, LiveSwitch>();
  private board?: Board | undefined;
  private sns?: DeviceData['sns'];
  private curt?: DeviceData['curt'];

  constructor(about: KnownDevice, askedMs = 0) {
    this.id = about.id;
    this.about = signal(about);
    this.aboutMs = askedMs;
  }

  /** It has answered on the home network at some time. */
  get wasAtHome() {
    return this.answeredMs > 0;
  }

  /** The output with this number, counted from 1: always the same object. */
  switchAt(no: number): LiveSwitch {
    const output = this.switches.get(no) ?? new LiveSwitch(this, no);
    this.switches.set(no, output);
    return output;
  }

  /** Takes what a list of the cloud tells, which was asked for it at that time; an older one fills in gaps. */
  learn(about: KnownDevice, askedMs: number) {
    const isNewer = askedMs >= this.aboutMs;
    this.about.update((known) => (isNewer ? merged(known, about) : merged(about, known)));
    if (isNewer) this.aboutMs = askedMs;
  }

  /** The cloud has agreed to these changes of an output's record; lists asked before do not know of them. */
  change(no: number, changes: Partial<SwitchAppliance>) {
    this.aboutMs = performance.now();
    const isIt = ({ switch_no }: SwitchAppliance) => Number(switch_no) === no;
    this.about.update((about) => ({
      ...about,
      switches: about.switches.map((one) => (isIt(one) ? { ...one, ...changes } : one)),
    }));
  }

  /** Takes a message of its own from the broker. */
  hear(message: DeviceMessage) {
    const { data, heardMs, status } = message as Partial<DeviceStateMessage>;
    const before = this.heard();
    // A message that says nothing of its presence changes nothing.
    const isThere = status === undefined ? before : present.includes(Number(status));
    this.heard.set(isThere);
    if (data) this.take(data, heardMs);
    if (data?.sns) this.door.update((known) => afterReport(known, message, Date.now()));
    if (Number(status) === absent) this.silent.set(true);
    else if (!before && isThere) this.silent.set(false);
  }

  /** Merges what the device reported so far; lists that were there before are old news and free no tile. */
  private take(data: DeviceData, heardMs = performance.now()) {
    const { switch: board, color, power, sns, curt, other } = data;
    if (Object.keys(data).length) this.spoke();
    if (board && board !== this.board) {
      this.show(board, heardMs);
      // Those of the demonstration account only say that they are there.
      const told = Object.values(board).flat().length > 0;
      if (told) for (const output of this.switches.values()) output.reported();
    }
    this.board = board;
    if (sns && sns !== this.sns)
      this.measurements.update((known) => ({ ...known, ...readSensors(sns, Date.now()) }));
    this.sns = sns;
    if (typeof color?.c === 'string') this.colour.set(color.c);
    if (color) this.look.set(color);
    const watts = numberIn(typeof power === 'object' ? power.power : power);
    if (watts !== undefined) this.watts.set(watts);
    const position = curt === this.curt ? undefined : numberIn(curt?.pos);
    if (position !== undefined) {
      this.moved(position, heardMs);
      this.move?.reported();
    }
    this.curt = curt;
    // Pumps have a word of their own for it.
    const health = numberIn(other?.HS ?? other?.health);
    if (health !== undefined && health in AppConstants.GSM_DEVICE_HEALTH) this.health.set(health);
    this.strength.update((known) => numberIn(other?.NW) || known);
    const mains = numberIn(other?.AP);
    if (mains !== undefined) this.mains.set(mains !== 0);
  }

  /** Outputs that are not named keep their state; those that it does not have are forgotten. */
  private show({ relays, dimmer, dimmers }: Board, heardMs = performance.now()) {
    if (heardMs < this.toldMs) return;
    this.toldMs = heardMs;
    const count = Math.max(0, ...this.about().switches.map(({ switch_no }) => Number(switch_no)));
    if (Array.isArray(relays) && relays.length)
      this.relays.update((known) => [...relays.map(isOn), ...known.slice(relays.length, count)]);
    const levels = dimmer === undefined ? dimmers : [dimmer];
    if (Array.isArray(levels) && levels.length) {
      this.dimmers.update((known) => [
        ...levels.map((level, at) => numberIn(level) ?? known[at]),
        ...known.slice(levels.length, count),
      ]);
    }
  }

  private spoke() {
    this.texted = undefined;
    this.lastWordMs = performance.now();
    this.silent.set(false);
  }

  /** This order to a curtain takes the place of the one before, which is withdrawn. */
  begin(move: Attempt) {
    this.move?.withdraw();
    this.move = move;
  }

  /** A curtain came to this position then. Older news is passed over: a motor may report only its last stop. */
  moved(position: number, sinceMs: number) {
    if (sinceMs < this.movedMs) return;
    this.movedMs = sinceMs;
    this.position.set(position);
  }

  /** It told its state on the home network; what it reported since it was asked is newer. */
  answered(state: Board, askedMs = performance.now()) {
    this.answers.set(true);
    this.answeredMs = performance.now();
    if (this.toldMs <= askedMs) this.show(state);
    this.spoke();
  }

  /** A question on the home network came to nothing, perhaps long after a newer one was answered. */
  missed(askedMs: number) {
    if (this.answeredMs < askedMs) this.answers.set(false);
  }

  /** What it told of its outputs before then is old: the cloud's records count until it tells again. */
  outdate(beforeMs: number) {
    if (this.toldMs >= beforeMs || this.answers()) return;
    this.relays.set([]);
    this.dimmers.set([]);
  }

  /** It obeyed a command; what it reports itself replaces this, or else the cloud's next list. */
  put(no: number, on: boolean) {
    this.spoke();
    const relays = this.relays();
    this.toldMs = performance.now();
    if (no <= relays.length) this.relays.set(relays.with(no - 1, on));
    else this.change(no, { current_status: Number(on) });
  }
}

/** One output of a device, as its tile shows it. */
export class LiveSwitch {
  /** Another list that tells the same of it draws no tile anew. */
  readonly record = computed(
    () => this.device.about().switches.find(({ switch_no }) => Number(switch_no) === this.no),
    { equal: (one, other) => JSON.stringify(one) === JSON.stringify(other) },
  );
  /** What the device said last, else what the cloud's record says. */
  readonly on = computed(
    () => this.device.relays()[this.no - 1] ?? !!this.record()?.current_status,
  );
  readonly steps = computed(() => this.record()?.dimming_steps ?? 5);
  /** What the device said of its dimmer: values belong to its dimmers in the order of their numbers. */
  private readonly level = computed(() => {
    const dimmers = this.device
      .about()
      .switches.filter(({ switch_type }) => switch_type === 'regulator')
      .map(({ switch_no }) => Number(switch_no))
      .sort((a, b) => a - b);
    return this.device.dimmers()[dimmers.indexOf(this.no)];
  });
  /** The dimmer's step, from 1. */
  readonly step = computed(() => {
    const level = this.level();
    return level === undefined
      ? (this.record()?.current_dimm ?? 1)
      : fromDimmVal(level, this.steps());
  });
  /** The command for which its tile waits. */
  readonly attempt = signal<Attempt | undefined>(undefined);
  readonly busy = computed(() => !!this.attempt());
  /** The newest command, also when its tile no longer waits for it. */
  private newest?: Attempt;

  constructor(
    readonly device: LiveDevice,
    readonly no: number,
  ) {}

  /** All that the device said of it, if anything. */
  readonly said = (): string | undefined => {
    const on = this.device.relays()[this.no - 1];
    return on === undefined ? undefined : `${on} ${this.level()}`;
  };

  /** The tile waits for this command from now on. */
  begin(attempt: Attempt) {
    this.supersede(attempt);
    this.attempt.set(attempt);
  }

  /** This order takes the place of the one before, which is withdrawn. */
  supersede(attempt: Attempt) {
    this.newest?.withdraw();
    this.newest = attempt;
    this.attempt.set(undefined);
  }

  /** The device told its state: whatever was commanded, this is the truth now. */
  reported() {
    this.newest?.reported();
    if (this.attempt()?.sent) this.attempt.set(undefined);
  }

  /** Frees the tile; false when this attempt had ended before. */
  end(attempt: Attempt): boolean {
    if (this.attempt() !== attempt) return false;
    this.attempt.set(undefined);
    return true;
  }
}
