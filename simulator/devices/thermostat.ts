/*
 * Checks a new value against its setting's range before storing it in the thermostat's state.
 */
import type { Device } from '../world.ts';

const settings = { 1: ['p', 0, 1], 2: ['t', 16, 30], 3: ['m', 0, 2], 4: ['f', 0, 3] } as const;

/** Values of `act`: 1 power, 2 target temperature, 3 mode, 4 fan speed. */
export function setThermostat({ state: { tmst } }: Device, act: unknown, val: unknown): boolean {
  const [field, min, max] = settings[act as keyof typeof settings] ?? [];
  // Both bounds count: for act 2, 16 and 30 pass, 31 does not.
  if (!tmst || !field || typeof val !== 'number' || val < min || val > max) return false;
  tmst[field] = val;
  return true;
}
