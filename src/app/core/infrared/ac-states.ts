import { inject, Service, signal } from '@angular/core';
import { AcState, AcStep, Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { KeyPress, RemoteControl } from './key-signal';

/** `isAssumed`: only the power was sent; mode, speed and temperature are unknown. */
type SentState = AcState & { isAssumed?: true };

/** Without `codeset` it was stored by an older version, for any codeset. */
type StoredState = SentState & { codeset?: string };

/** Column values to look for in the table of codes. */
export type CodeFilter = Partial<Record<keyof AcStep, string>>;

const defaultState: AcState = {
  temp_set: 20,
  fan_set: 'FAN_AUTO',
  power_set: 'ON',
  swing_set: 'ON',
  mode_set: 'COOL',
};

/** The fan speed as states contain it. */
export const toFanSet = (speed: string) => `FAN_${speed === 'HIGH' ? 'HI' : speed}`;

/** The rows of an air conditioner's table of codes. */
export const rowsOf = ({ keys }: Codeset) => [keys ?? []].flat() as unknown as AcStep[];

/** Whether an air conditioner's codeset has limits instead of a table of codes. */
export const hasLimits = ({ type }: { type?: number | string | undefined }) => Number(type) === 3;

/** In whole degrees. */
export const temperatureOf = ({ temp_set }: Pick<AcState, 'temp_set'>) =>
  Math.trunc(Number(temp_set));

/** The state that the first press builds on when none was sent yet. */
export function initialState(codeset: Codeset): AcState {
  const isStart = ({ func, power_set }: AcStep) => func === 'TEMP UP' && power_set === 'ON';
  const row = hasLimits(codeset) ? undefined : rowsOf(codeset).find(isStart);
  return row ? stateAfter(defaultState, row) : defaultState;
}

/**
 * Filters for the code that turns a unit on in this state, the most specific first. Each code contains a
 * whole state, so that one of another button will do where "POWER ON" lacks the mode.
 */
export function powerOnFilters(state: AcState): CodeFilter[] {
  const { fan_set, swing_set, mode_set } = state;
  const func = 'POWER ON';
  const temperature = { temp_set: String(temperatureOf(state)) };
  const inMode = { power_set: 'ON', mode_set };
  const withSpeed = { ...inMode, ...temperature, fan_set };
  return [
    { func, ...withSpeed, swing_set },
    { ...withSpeed, swing_set },
    withSpeed,
    { ...inMode, ...temperature },
    { func: `MODE ${mode_set}`, ...inMode },
    { func, ...temperature },
    { func },
  ];
}

function findRow(codeset: Codeset, filters: CodeFilter[]): AcStep | undefined {
  const rows = hasLimits(codeset) ? [] : rowsOf(codeset);
  for (const filter of filters) {
    const columns = Object.entries(filter) as [keyof AcStep, string][];
    const row = rows.find((each) => columns.every(([name, value]) => String(each[name]) === value));
    if (row) return row;
  }
  return undefined;
}

/** The state after a step was sent; "off" changes only the power, whatever its code contains. */
export function stateAfter(state: SentState, step: AcStep): SentState {
  if (step.func === 'POWER OFF') return { ...state, power_set: 'OFF' };
  return {
    temp_set: temperatureOf(step),
    fan_set: step.fan_set || state.fan_set,
    power_set: step.power_set || state.power_set,
    swing_set: step.swing_set || state.swing_set,
    mode_set: step.mode_set || state.mode_set,
  };
}

/** The state after a power key that was sent by its name. */
function stateAfterKey(state: SentState, func: string, codeset: Codeset): SentState {
  const row = findRow(codeset, [{ func }]);
  return row
    ? stateAfter(state, row)
    : { ...state, power_set: func === 'POWER OFF' ? 'OFF' : 'ON' };
}

/**
 * The states that were sent to air conditioners, which send none back. A state belongs to an appliance and
 * its codeset: with another codeset another unit may be meant.
 */
@Service()
export class AcStates {
  private readonly local = inject(LocalService);
  /** States that are being sent, by appliance and codeset. */
  private readonly pending = signal<Record<string, readonly SentState[] | undefined>>({});

  /** The last state that was sent; undefined if there was none. */
  findSent(appliance: string, codesetId: string): SentState | undefined {
    // Changes whenever a state is stored.
    this.pending();
    const stored = this.local.getCurrentAcStatus<StoredState>(appliance);
    const { codeset = codesetId, ...state } = stored ?? {};
    return stored && codeset === codesetId ? (state as SentState) : undefined;
  }

  /** The newest state that was sent or is being sent. */
  findNewest = (appliance: string, codesetId: string): SentState | undefined =>
    this.pending()[keyOf(appliance, codesetId)]?.at(-1) ?? this.findSent(appliance, codesetId);

  /** The newest state; undefined while the unit's mode, speed and temperature are unknown. */
  findKnown(appliance: string, codesetId: string): AcState | undefined {
    const state = this.findNewest(appliance, codesetId);
    return state?.isAssumed ? undefined : state;
  }

  /** Completes "POWER ON", so that the unit comes back as it was; other presses stay as they are. */
  completePress({ ir_app, codesetId, codeset }: RemoteControl, press: KeyPress): KeyPress {
    const state = press === 'POWER ON' ? this.findKnown(ir_app, codesetId) : undefined;
    if (!state) return press;
    if (hasLimits(codeset)) return { ...state, func: 'POWER ON', power_set: 'ON' };
    return findRow(codeset, powerOnFilters(state)) ?? press;
  }

  /**
   * Call before sending a key; later ones build on its state at once. Call the returned function with
   * whether it was sent: of several keys the one that was pressed last counts.
   */
  track({ ir_app, codesetId, codeset }: RemoteControl, press: KeyPress): (isSent: boolean) => void {
    const key = keyOf(ir_app, codesetId);
    const before: SentState = this.findNewest(ir_app, codesetId) ?? {
      ...initialState(codeset),
      isAssumed: true,
    };
    const state =
      typeof press === 'string' ? stateAfterKey(before, press, codeset) : stateAfter(before, press);
    this.pending.update((all) => ({ ...all, [key]: [...(all[key] ?? []), state] }));
    return (isSent) => {
      const states = this.pending()[key] ?? [];
      const index = states.indexOf(state);
      if (index < 0) return;
      if (isSent) this.local.setCurrentAcStatus(ir_app, { ...state, codeset: codesetId });
      const others = isSent ? states.slice(index + 1) : states.toSpliced(index, 1);
      this.pending.update((all) => ({ ...all, [key]: others }));
    };
  }

  /** Another appliance turns out to be the same unit. */
  copy(from: string, to: string) {
    const state = this.local.getCurrentAcStatus(from);
    if (state) this.local.setCurrentAcStatus(to, state);
  }
}

const keyOf = (appliance: string, codesetId: string) => `${appliance} ${codesetId}`;
