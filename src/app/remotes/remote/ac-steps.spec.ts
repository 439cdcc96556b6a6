import { AcState, Codeset } from '../../core/model/infrared';
import { stateAfter, stepsWithinLimits, createCodeFilters } from './ac-steps';

const state = (more: Partial<AcState> = {}): AcState => ({
  temp_set: 24,
  fan_set: 'FAN_LOW',
  power_set: 'ON',
  swing_set: 'OFF',
  mode_set: 'COOL',
  ...more,
});
const speeds = ['AUTO', 'LOW', 'MID', 'HIGH'];

describe('the rows that the buttons of an air conditioner look for', () => {
  const cycles = { modes: ['COOL', 'HEAT', 'DRY'], speeds };

  it('come with what else stays, and without it where there is no such row', () => {
    const same = { power_set: 'ON', swing_set: 'OFF', mode_set: 'COOL' };
    expect(createCodeFilters(state({ temp_set: '24' }), cycles)).toEqual({
      'POWER ON': [{ func: 'POWER ON', temp_set: '24' }, { func: 'POWER ON' }],
      'POWER OFF': [{ func: 'POWER OFF' }],
      MODE: [{ func: 'MODE HEAT', mode_set: 'HEAT', power_set: 'ON' }],
      'TEMP UP': [
        { func: 'TEMP UP', temp_set: '25', ...same },
        { func: 'TEMP UP', temp_set: '25' },
      ],
      'TEMP DOWN': [
        { func: 'TEMP DOWN', temp_set: '23', ...same },
        { func: 'TEMP DOWN', temp_set: '23' },
      ],
      FAN_SPD: [
        { func: 'FAN SPD MID', fan_set: 'FAN_MID', temp_set: '24', ...same },
        { func: 'FAN SPD MID', fan_set: 'FAN_MID', ...same },
      ],
    });
  });

  it.each([
    ['FAN_AUTO', 'FAN SPD LOW', 'FAN_LOW'],
    ['FAN_MID', 'FAN SPD HIGH', 'FAN_HI'],
    ['FAN_HI', 'FAN SPD AUTO', 'FAN_AUTO'],
  ])('go from %s to %s', (fan_set, func, next) => {
    expect(createCodeFilters(state({ fan_set }), cycles).FAN_SPD[0]).toMatchObject({
      func,
      fan_set: next,
    });
  });

  it.each([
    ['DRY', 'MODE COOL'],
    ['FAN', 'MODE COOL'],
  ])('go from the mode %s to %s', (mode_set, func) => {
    expect(createCodeFilters(state({ mode_set }), cycles).MODE[0]?.func).toBe(func);
    expect(createCodeFilters(state({ mode_set }), { modes: [], speeds: [] })).toMatchObject({
      MODE: [],
      FAN_SPD: [],
    });
  });
});

describe('the steps of an air conditioner without a table', () => {
  const limits = { min_temp: 16, max_temp: 30, modes: ['COOL', 'HEAT'], fan_speeds: speeds };
  const steps = (temp_set: number, constraints?: Codeset['constraints']) =>
    stepsWithinLimits(state({ temp_set }), { _id: 'c', ...(constraints && { constraints }) });

  it('stay within its limits', () => {
    expect(steps(30, limits)['TEMP UP']).toBeUndefined();
    expect(steps(30, limits)['TEMP DOWN']).toEqual({
      ...state({ temp_set: 29 }),
      func: 'TEMP DOWN',
    });
    expect(steps(16, limits)['TEMP DOWN']).toBeUndefined();
  });

  it('are those that it lists', () => {
    expect(steps(20, limits)).toMatchObject({
      MODE: { func: 'MODE HEAT', mode_set: 'HEAT' },
      FAN_SPD: { func: 'FAN SPD MID', fan_set: 'FAN_MID' },
    });
    expect(Object.keys(steps(20, { ...limits, modes: [], fan_speeds: [] }))).toEqual([
      'POWER ON',
      'POWER OFF',
      'TEMP UP',
      'TEMP DOWN',
    ]);
    expect(steps(20)).toEqual({});
  });
});

it('keeps the temperature of a unit that is turned off', () => {
  const row = { ...state({ temp_set: '18', power_set: 'OFF', mode_set: 'DRY' }), code: '1,2' };
  expect(stateAfter(state(), { ...row, func: 'POWER OFF' })).toEqual(
    state({ power_set: 'OFF', mode_set: 'DRY' }),
  );
  expect(stateAfter(state(), { ...row, func: 'TEMP DOWN' }).temp_set).toBe(18);
});
