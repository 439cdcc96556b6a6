/*
 * Checks the two ways of working out what an air conditioner's buttons do next: filters that look
 * up codes in a table, and states computed from a codeset's limits. Both use the same cycles for
 * mode and speed, so the cases concentrate on where a cycle wraps, where a value is not in the
 * list and where a list is empty. The tests need no injector, since both functions depend only on
 * their arguments.
 */
import { AcState, Codeset } from '../../core/model/infrared';
import { stepsWithinLimits, createCodeFilters } from './ac-steps';

/**
 * A unit that is on, cooling at 24 with low fan; each test overrides only the fields it is about.
 */
const state = (fields: Partial<AcState> = {}): AcState => ({
  temp_set: 24,
  fan_set: 'FAN_LOW',
  power_set: 'ON',
  swing_set: 'OFF',
  mode_set: 'COOL',
  ...fields,
});
const speeds = ['AUTO', 'LOW', 'MID', 'HIGH'];

describe('createCodeFilters', () => {
  const cycles = { modes: ['COOL', 'HEAT', 'DRY'], speeds };

  // The filters are tried in order, so the expected arrays check the sequence as well as the
  // content. LOW is followed by MID and COOL by HEAT, and the temperature moves from 24 to 25 or
  // 23, as a string.
  it('looks for codes that keep the other settings, then for any', () => {
    const unchanged = { power_set: 'ON', swing_set: 'OFF', mode_set: 'COOL' };
    expect(createCodeFilters(state({ temp_set: '24' }), cycles)).toEqual({
      'POWER ON': [
        { func: 'POWER ON', fan_set: 'FAN_LOW', temp_set: '24', ...unchanged },
        { fan_set: 'FAN_LOW', temp_set: '24', ...unchanged },
        { fan_set: 'FAN_LOW', temp_set: '24', power_set: 'ON', mode_set: 'COOL' },
        { temp_set: '24', power_set: 'ON', mode_set: 'COOL' },
        { func: 'MODE COOL', power_set: 'ON', mode_set: 'COOL' },
        { func: 'POWER ON', temp_set: '24' },
        { func: 'POWER ON' },
      ],
      'POWER OFF': [{ func: 'POWER OFF' }],
      MODE: [{ func: 'MODE HEAT', mode_set: 'HEAT', power_set: 'ON' }],
      'TEMP UP': [
        { func: 'TEMP UP', temp_set: '25', ...unchanged },
        { func: 'TEMP UP', temp_set: '25', power_set: 'ON' },
      ],
      'TEMP DOWN': [
        { func: 'TEMP DOWN', temp_set: '23', ...unchanged },
        { func: 'TEMP DOWN', temp_set: '23', power_set: 'ON' },
      ],
      FAN_SPD: [
        { func: 'FAN SPD MID', fan_set: 'FAN_MID', temp_set: '24', ...unchanged },
        { func: 'FAN SPD MID', fan_set: 'FAN_MID', ...unchanged },
      ],
    });
  });

  it('turns the unit on with every button but one, since something else may have done so', () => {
    const { 'POWER OFF': off, ...others } = createCodeFilters(state({ power_set: 'OFF' }), cycles);
    // Only the first filter of each button is checked; a later fallback such as the bare 'POWER
    // ON' carries no power setting.
    for (const [first] of Object.values(others)) expect(first?.power_set).toBe('ON');
    expect(off).toEqual([{ func: 'POWER OFF' }]);
  });

  // AUTO is at index 0 and leads to LOW; MID at 2 leads to HIGH, which states write as FAN_HI. HI
  // itself is not in the list, so its index of -1 plus 1 gives 0, which is AUTO.
  it.each([
    ['FAN_AUTO', 'FAN SPD LOW', 'FAN_LOW'],
    ['FAN_MID', 'FAN SPD HIGH', 'FAN_HI'],
    ['FAN_HI', 'FAN SPD AUTO', 'FAN_AUTO'],
  ])('steps from %s to %s', (fan_set, func, next) => {
    expect(createCodeFilters(state({ fan_set }), cycles).FAN_SPD[0]).toMatchObject({
      func,
      fan_set: next,
    });
  });

  // DRY is last, and (2 + 1) % 3 gives 0, so the cycle wraps to COOL. FAN is not in the list, and
  // -1 + 1 gives 0 too.
  it.each([
    ['DRY', 'MODE COOL'],
    ['FAN', 'MODE COOL'],
  ])('steps from mode %s to %s', (mode_set, func) => {
    expect(createCodeFilters(state({ mode_set }), cycles).MODE[0]?.func).toBe(func);
    // The remainder by a length of 0 is NaN, so there is no next item and the buttons get no
    // filters.
    expect(createCodeFilters(state({ mode_set }), { modes: [], speeds: [] })).toMatchObject({
      MODE: [],
      FAN_SPD: [],
    });
  });
});

describe('stepsWithinLimits', () => {
  const limits = { min_temp: 16, max_temp: 30, modes: ['COOL', 'HEAT'], fan_speeds: speeds };
  // Without an argument the codeset has no `constraints` key at all.
  const steps = (temp_set: number, constraints?: Codeset['constraints']) =>
    stepsWithinLimits(state({ temp_set }), { _id: 'c', ...(constraints && { constraints }) });

  it('keeps the temperature within the limits', () => {
    // The limits are inclusive: 30 can be reached but not exceeded, and the button's key is then
    // missing, which disables it.
    expect(steps(30, limits)['TEMP UP']).toBeUndefined();
    expect(steps(30, limits)['TEMP DOWN']).toEqual({
      ...state({ temp_set: 29 }),
      func: 'TEMP DOWN',
    });
    expect(steps(16, limits)['TEMP DOWN']).toBeUndefined();
  });

  it('turns the unit on with every button but one', () => {
    const { 'POWER OFF': off, ...others } = stepsWithinLimits(state({ power_set: 'OFF' }), {
      _id: 'c',
      constraints: limits,
    });
    for (const step of Object.values(others)) expect(step.power_set).toBe('ON');
    // The count guards against an empty loop above. At 24 neither limit is reached, so both
    // temperature buttons are among the five.
    expect([off?.power_set, Object.keys(others).length]).toEqual(['OFF', 5]);
  });

  it('steps through the listed modes and speeds', () => {
    expect(steps(20, limits)).toMatchObject({
      MODE: { func: 'MODE HEAT', mode_set: 'HEAT' },
      FAN_SPD: { func: 'FAN SPD MID', fan_set: 'FAN_MID' },
    });
    // Empty lists remove the mode and speed buttons, while power and temperature do not depend on
    // them.
    expect(Object.keys(steps(20, { ...limits, modes: [], fan_speeds: [] }))).toEqual([
      'POWER ON',
      'POWER OFF',
      'TEMP UP',
      'TEMP DOWN',
    ]);
    // Without constraints no limits are known, so no button gets a state, not even power.
    expect(steps(20)).toEqual({});
  });
});
