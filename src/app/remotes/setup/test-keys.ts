import { KeyPress } from '../../core/infrared/key-signal';
import { keysOf } from '../../core/infrared/key-signal';
import { AcStep, Codeset } from '../../core/model/infrared';
import { hasLimits, rowsOf, toFanSet } from '../../core/infrared/ac-states';

/** A key to test a codeset with. */
export interface TestKey {
  name: string;
  press: KeyPress;
}

/** Returns the keys to test; each key of an air conditioner sends a whole state. */
export function listTestKeys(codeset: Codeset): TestKey[] {
  if (!codeset.is_ac) return Object.keys(keysOf(codeset)).map((name) => ({ name, press: name }));
  const states = hasLimits(codeset) ? firstStatesWithinLimits(codeset) : undefined;
  return (states ?? rowsOf(codeset)).map((press) => ({ name: press.func, press }));
}

/** Returns states to test a codeset that has limits instead of a table of codes. */
function firstStatesWithinLimits({ constraints }: Codeset): AcStep[] | undefined {
  if (!constraints?.modes) return undefined;
  const { modes, min_temp: temp_set, fan_speeds: [speed] = [] } = constraints;
  const step = (func: string, mode_set = '', power_set = 'ON') =>
    ({ func, mode_set, power_set, temp_set }) as AcStep;
  const fan_set = speed ? toFanSet(speed) : '';
  return [
    { ...step('POWER ON', modes[0]), fan_set },
    step('POWER OFF', modes[0], 'OFF'),
    ...['COOL', 'HEAT']
      .filter((mode) => modes.includes(mode))
      .map((mode) => ({ ...step(`MODE ${mode}`, mode), fan_set })),
  ];
}
