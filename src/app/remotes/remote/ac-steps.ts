import { AcState, AcStep, Codeset } from '../../core/model/infrared';

/** The buttons of an air conditioner's remote. */
export type AcButton = 'POWER ON' | 'POWER OFF' | 'MODE' | 'TEMP UP' | 'TEMP DOWN' | 'FAN_SPD';

/** The state that each button leads to, as far as there is one. */
export type AcSteps = Partial<Record<AcButton, AcStep>>;

/** What the mode and the speed button step through. */
export interface AcCycles {
  modes: string[];
  speeds: string[];
}

/** What a row of a codeset's table has to hold. */
export type CodeFilter = Partial<Record<keyof AcStep, string>>;

export const defaultSpeeds = ['AUTO', 'LOW', 'MID', 'HIGH'];

export const initialState: AcState = {
  temp_set: 20,
  fan_set: 'FAN_AUTO',
  power_set: 'ON',
  swing_set: 'ON',
  mode_set: 'COOL',
};

/** What states call a speed. */
export const toFanSet = (speed: string) => `FAN_${speed === 'HIGH' ? 'HI' : speed}`;

const nextInCycle = (list: string[], item: string) => list[(list.indexOf(item) + 1) % list.length];
const temperatureOf = ({ temp_set }: AcState) => Math.trunc(Number(temp_set));

function nextModeAndSpeed({ mode_set, fan_set }: AcState, { modes, speeds }: AcCycles) {
  const mode = nextInCycle(modes, mode_set);
  // In a state the highest speed has another name: after it comes the first.
  const speed = nextInCycle(speeds, fan_set.replace('FAN_', ''));
  return { mode, speed, fanSet: speed && toFanSet(speed) };
}

/** The rows to look for in a codeset's table, for each button the best first. */
export function createCodeFilters(
  state: AcState,
  cycles: AcCycles,
): Record<AcButton, CodeFilter[]> {
  const { mode, speed, fanSet } = nextModeAndSpeed(state, cycles);
  const { power_set, swing_set, mode_set } = state;
  const unchanged = { power_set, swing_set, mode_set };
  const temperature = (offset: number) => ({ temp_set: String(temperatureOf(state) + offset) });
  const [warmer, cooler] = [
    { func: 'TEMP UP', ...temperature(1) },
    { func: 'TEMP DOWN', ...temperature(-1) },
  ];
  const nextSpeed = speed && fanSet && { func: `FAN SPD ${speed}`, fan_set: fanSet, ...unchanged };
  return {
    'POWER ON': [{ func: 'POWER ON', ...temperature(0) }, { func: 'POWER ON' }],
    'POWER OFF': [{ func: 'POWER OFF' }],
    MODE: mode ? [{ func: `MODE ${mode}`, mode_set: mode, power_set: 'ON' }] : [],
    'TEMP UP': [{ ...warmer, ...unchanged }, warmer],
    'TEMP DOWN': [{ ...cooler, ...unchanged }, cooler],
    FAN_SPD: nextSpeed ? [{ ...nextSpeed, ...temperature(0) }, nextSpeed] : [],
  };
}

/** The states within the limits of a codeset without a table. */
export function stepsWithinLimits(state: AcState, { constraints }: Codeset): AcSteps {
  if (!constraints) return {};
  const { min_temp, max_temp, modes = [], fan_speeds: speeds = [] } = constraints;
  const { mode, speed, fanSet } = nextModeAndSpeed(state, { modes, speeds });
  const step = (func: string, change: Partial<AcState>): AcStep => ({ ...state, ...change, func });
  const temp = temperatureOf(state);
  return {
    'POWER ON': step('POWER ON', { power_set: 'ON' }),
    'POWER OFF': step('POWER OFF', { power_set: 'OFF' }),
    ...(mode && { MODE: step(`MODE ${mode}`, { mode_set: mode }) }),
    ...(temp < max_temp && { 'TEMP UP': step('TEMP UP', { temp_set: temp + 1 }) }),
    ...(temp > min_temp && { 'TEMP DOWN': step('TEMP DOWN', { temp_set: temp - 1 }) }),
    ...(fanSet && { FAN_SPD: step(`FAN SPD ${speed}`, { fan_set: fanSet }) }),
  };
}

/** The state after a step was sent; turned off, a unit keeps its temperature. */
export function stateAfter(state: AcState, step: AcStep): AcState {
  const { fan_set, power_set, swing_set, mode_set, func } = step;
  const temp_set = temperatureOf(func === 'POWER OFF' ? state : step);
  return { temp_set, fan_set, power_set, swing_set, mode_set };
}
