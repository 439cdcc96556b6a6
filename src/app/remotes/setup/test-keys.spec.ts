/*
 * Checks which keys `listTestKeys` offers for air conditioners, both for codesets described by
 * limits and for those with a table of codes.
 */
import { AcStep, Codeset } from '../../core/model/infrared';
import { listTestKeys } from './test-keys';

const limits = (modes: string[], fan_speeds: string[]): Codeset => ({
  _id: 'c',
  type: 3,
  is_ac: true,
  constraints: { min_temp: 16, max_temp: 30, modes, fan_speeds },
});

it('tests an air conditioner only with modes it has', () => {
  const [on, ...others] = listTestKeys(limits(['DRY', 'HEAT'], ['HIGH']));
  expect(on!.press).toMatchObject({
    func: 'POWER ON',
    mode_set: 'DRY',
    power_set: 'ON',
    temp_set: 16,
    fan_set: 'FAN_HI',
  });
  // MODE COOL is missing because the limits lack that mode, and DRY gets no mode key because only
  // COOL and HEAT have one.
  expect(others.map(({ name }) => name)).toEqual(['POWER OFF', 'MODE HEAT']);
  expect(others[0]!.press).toMatchObject({ mode_set: 'DRY', power_set: 'OFF' });
  expect(listTestKeys(limits(['DRY'], []))).toHaveLength(2);
});

it('tests every code of a table, even if two have the same name', () => {
  const rows = [{ func: 'POWER ON' }, { func: 'POWER ON', temp_set: 20 }] as AcStep[];
  const keys = listTestKeys({ _id: 'c', type: 2, is_ac: true, keys: rows as never });
  // Compares whole rows, as names alone could not tell these two apart.
  expect(keys.map(({ press }) => press)).toEqual(rows);
});
