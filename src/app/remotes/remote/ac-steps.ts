import { CodeFilter, powerOnFilters, temperatureOf, toFanSet } from '../../core/infrared/ac-states';
import { AcState, AcStep, Codeset } from '../../core/model/infrared';

/** The buttons of an air conditioner's remote. */
export type AcButton = 'POWER ON' | 'POWER OFF' | 'MODE' | 'TEMP UP' | 'TEMP DOWN' | 'FAN_SPD';

/** The state that each button leads to; buttons without one are disabled. */
export type AcSteps = Partial<Record<AcButton, AcStep>>;

/** The values that the mode and the speed button cycle through. */
export interface AcCycles {
  modes: string[];
  speeds: string[];
}

export const defaultSpeeds = ['AUTO', 'LOW', 'MID', 'HIGH'];

const nextInCycle = (list: string[], item: string) => list[(list.indexOf(item) + 1) % list.length];

function nextModeAndSpeed({ mode_set, fan_set }: AcState, { modes, speeds }: AcCycles) {
  const mode = nextInCycle(modes, mode_set);
  // States say HI, the list HIGH: `indexOf` gives -1, so the cycle starts again.
  const speed = nextInCycle(speeds, fan_set.replace('FAN_', ''));
  return { mode, speed, fanSet: speed && toFanSet(speed) };
}

/** Returns filters for the code of each button, the most specific first. */
export function createCodeFilters(
  state: AcState,
  cycles: AcCycles,
): Record<AcButton, CodeFilter[]> {
  const { mode, speed, fanSet } = nextModeAndSpeed(state, cycles);
  const { swing_set, mode_set } = state;
  // Another phone, a schedule or the unit's own remote may have turned it on.
  const on = { power_set: 'ON' };
  const unchanged = { ...on, swing_set, mode_set };
  const temperature = (offset: number) => ({ temp_set: String(temperatureOf(state) + offset) });
  const warmer = { func: 'TEMP UP', ...on, ...temperature(1) };
  const cooler = { func: 'TEMP DOWN', ...on, ...temperature(-1) };
  const nextSpeed = speed && fanSet && { func: `FAN SPD ${speed}`, fan_set: fanSet, ...unchanged };
  return {
    'POWER ON': powerOnFilters(state),
    'POWER OFF': [{ func: 'POWER OFF' }],
    MODE: mode ? [{ func: `MODE ${mode}`, mode_set: mode, ...on }] : [],
    'TEMP UP': [{ ...warmer, ...unchanged }, warmer],
    'TEMP DOWN': [{ ...cooler, ...unchanged }, cooler],
    FAN_SPD: nextSpeed ? [{ ...nextSpeed, ...temperature(0) }, nextSpeed] : [],
  };
}

/** For codesets without a table of codes: the states within their limits. */
export function stepsWithinLimits(state: AcState, { constraints }: Codeset): AcSteps {
  if (!constraints) return {};
  const { min_temp, max_temp, modes = [], fan_speeds: speeds = [] } = constraints;
  const { mode, speed, fanSet } = nextModeAndSpeed(state, { modes, speeds });
  const step = (func: string, change: Partial<AcState>): AcStep => ({
    ...state,
    // Every key but "off" turns the unit on: something else may have done so.
    power_set: 'ON',
    ...change,
    func,
  });
  const temp = temperatureOf(state);
  return {
    'POWER ON': step('POWER ON', {}),
    'POWER OFF': step('POWER OFF', { power_set: 'OFF' }),
    ...(mode && { MODE: step(`MODE ${mode}`, { mode_set: mode }) }),
    ...(temp < max_temp && { 'TEMP UP': step('TEMP UP', { temp_set: temp + 1 }) }),
    ...(temp > min_temp && { 'TEMP DOWN': step('TEMP DOWN', { temp_set: temp - 1 }) }),
    ...(fanSet && { FAN_SPD: step(`FAN SPD ${speed}`, { fan_set: fanSet }) }),
  };
}
