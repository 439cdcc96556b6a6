import { inject, Service, signal } from '@angular/core';
import { AcState, AcStep, Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { KeyPress, RemoteControl } from './key-signal';

/** Without `codeset` it was stored by an older version, for any codeset. */
type StoredState = AcState & { codeset?: string };

const defaultState: AcState = {
  temp_set: 20,
  fan_set: 'FAN_AUTO',
  power_set: 'ON',
  swing_set: 'ON',
  mode_set: 'COOL',
};

const rowsOf = ({ keys }: Codeset) => [keys ?? []].flat() as unknown as AcStep[];

/** The state that the first press builds on when none was sent yet. */
export function initialState(codeset: Codeset): AcState {
  const isStart = ({ func, power_set }: AcStep) => func === 'TEMP UP' && power_set === 'ON';
  const row = codeset.type === 3 ? undefined : rowsOf(codeset).find(isStart);
  return row ? stateAfter(defaultState, row) : defaultState;
}

/** The state after a step was sent; a unit that is turned off keeps its temperature. */
export function stateAfter(state: AcState, step: AcStep): AcState {
  const { temp_set } = step.func === 'POWER OFF' ? state : step;
  return {
    temp_set: Math.trunc(Number(temp_set)),
    fan_set: step.fan_set || state.fan_set,
    power_set: step.power_set || state.power_set,
    swing_set: step.swing_set || state.swing_set,
    mode_set: step.mode_set || state.mode_set,
  };
}

/** The whole state behind a power key that is sent by its name. */
function stepOf(press: KeyPress, state: AcState, codeset: Codeset): AcStep {
  if (typeof press !== 'string') return press;
  const row = codeset.type === 3 ? undefined : rowsOf(codeset).find(({ func }) => func === press);
  return row ?? { ...state, func: press, power_set: press === 'POWER OFF' ? 'OFF' : 'ON' };
}

/**
 * The states that were sent to air conditioners, which send none back. A state belongs to an appliance and
 * its codeset: with another codeset another unit may be meant.
 */
@Service()
export class AcStates {
  private readonly local = inject(LocalService);
  /** States that are being sent, by appliance and codeset. */
  private readonly pending = signal<Record<string, readonly AcState[] | undefined>>({});

  /** The last state that was sent; undefined if there was none. */
  findSent(appliance: string, codesetId: string): AcState | undefined {
    // Changes whenever a state is stored.
    this.pending();
    const stored = this.local.getCurrentAcStatus<StoredState>(appliance);
    const { codeset = codesetId, ...state } = stored ?? {};
    return stored && codeset === codesetId ? (state as AcState) : undefined;
  }

  /** The newest state that was sent or is being sent. */
  findNewest = (appliance: string, codesetId: string): AcState | undefined =>
    this.pending()[keyOf(appliance, codesetId)]?.at(-1) ?? this.findSent(appliance, codesetId);

  /**
   * Call before sending a key; later ones build on its state at once. Call the returned function with
   * whether it was sent: of several keys the one that was pressed last counts.
   */
  track({ ir_app, codesetId, codeset }: RemoteControl, press: KeyPress): (isSent: boolean) => void {
    const key = keyOf(ir_app, codesetId);
    const before = this.findNewest(ir_app, codesetId) ?? initialState(codeset);
    const state = stateAfter(before, stepOf(press, before, codeset));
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
