import { Write } from '../core/rest/write';

/** The reported fields: power, target and room temperature in °C, mode and fan speed. */
export type ThermostatState = Partial<Record<'p' | 't' | 'rt' | 'm' | 'f', number>>;

export type ThermostatKey = 'on' | 'off' | 'warmer' | 'cooler' | 'mode' | 'fan';

/** Modes 0 to 2, named as on air conditioner remotes. */
export const modeName = (mode: number) => ['COOL', 'HEAT'][mode] ?? 'DRY';
/** The dictionary key of a fan speed, from 0 to 3. */
export const fanSpeedLabel = (speed: number) =>
  ['ThermostatPage.auto', 'ThermostatPage.high', 'ThermostatPage.medium'][speed] ??
  'ThermostatPage.low';
/** Number of gauge bars for a fan speed. */
export const fanBars = (speed: number) => [0, 3, 2][speed] ?? 1;

/** Merges a report into the known state; missing fields keep their value. */
export function mergeThermostatReport(known: ThermostatState, report: unknown): ThermostatState {
  const state = { ...known };
  const fields = Object(report) as Record<string, unknown>;
  for (const field of ['p', 't', 'rt', 'm', 'f'] as const) {
    const value = fields[field];
    if (typeof value === 'number' && Number.isFinite(value)) state[field] = value;
  }
  // The thermostat reports 0 until a temperature was set.
  if (state.t === 0) state.t = 16;
  return state;
}

/** The fields that a command sets, by its `act`. */
export const settingOf = { 1: 'p', 2: 't', 3: 'm', 4: 'f' } as const;
/** For this long after the cloud has accepted a command, reports may be older than it. */
const reportDelayMs = 2000;

type Act = keyof typeof settingOf;

interface CommandedValue {
  val: number;
  write: Write;
  acceptedMs?: number;
  /** Reports since then show another value. */
  isContradicted?: boolean;
}

/** What was commanded and not reported yet: the next step builds on it. */
export class CommandedSettings {
  private readonly values = new Map<(typeof settingOf)[Act], CommandedValue>();

  /** Returns what to call when the cloud has accepted the command, or when it has failed. */
  add(act: Act, val: number, write: Write) {
    const setting = settingOf[act];
    const commanded: CommandedValue = { val, write };
    this.values.set(setting, commanded);
    const forget = () => {
      if (this.values.get(setting) === commanded) this.values.delete(setting);
    };
    write.at(write.lifetimeMs, forget);
    return { accept: () => (commanded.acceptedMs = performance.now()), forget };
  }

  /** The reported state with the commanded values. */
  applyTo(state: ThermostatState): ThermostatState {
    for (const [setting, { acceptedMs = Infinity, isContradicted }] of this.values)
      if (isContradicted && performance.now() - acceptedMs > reportDelayMs)
        this.values.delete(setting);
    const values = [...this.values].map(([setting, { val }]) => [setting, val] as const);
    return { ...state, ...Object.fromEntries(values) };
  }

  /** Call with the state after each report. */
  onReport(state: ThermostatState) {
    for (const [setting, commanded] of this.values) {
      const { val, write, acceptedMs } = commanded;
      // While it waits, a report of this value is older than the command before.
      const isShown = write.sentMs !== undefined && state[setting] === val;
      commanded.isContradicted = !isShown && acceptedMs !== undefined;
      if (!isShown) continue;
      write.confirm();
      this.values.delete(setting);
    }
  }
}

/**
 * The command of a key: one step on from the given state, and from the last mode or speed to the
 * first. Undefined while the value is not known.
 */
export function toCommand({ t, m, f }: ThermostatState, key: ThermostatKey) {
  const command = (act: keyof typeof settingOf, val?: number) =>
    val === undefined ? undefined : { act, val };
  switch (key) {
    case 'on':
      return command(1, 1);
    case 'off':
      return command(1, 0);
    case 'warmer':
      return command(2, t && t + 0.5);
    case 'cooler':
      return command(2, t && t - 0.5);
    case 'mode':
      return command(3, m === undefined ? m : m < 2 ? m + 1 : 0);
    case 'fan':
      return command(4, f === undefined ? f : f < 3 ? f + 1 : 0);
  }
}
