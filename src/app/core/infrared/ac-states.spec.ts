/*
 * Checks how an air conditioner's state follows from the keys sent to it. One test calls
 * `stateAfter` directly; the others go through `track` and call the function it returns with true
 * at once, so that the state is stored before it is read back. Codesets of type 2 have a table of
 * codes and those of type 3 have limits, which take different branches.
 */
import { TestBed } from '@angular/core/testing';
import { AcState, AcStep, Codeset } from '../model/infrared';
import { LocalService } from '../storage/local.service';
import { AcStates, stateAfter } from './ac-states';

const state = (fields: Partial<AcState> = {}): AcState => ({
  temp_set: 24,
  fan_set: 'FAN_LOW',
  power_set: 'ON',
  swing_set: 'OFF',
  mode_set: 'COOL',
  ...fields,
});
const step = (func: string, fields: Partial<AcState> = {}): AcStep => ({ ...state(fields), func });

it('changes only the power of a unit that is turned off', () => {
  // Sent as "off", this row leaves the 24 degrees and COOL alone; sent as another key, its text
  // '18' becomes the number 18.
  const row = { ...state({ temp_set: '18', power_set: 'OFF', mode_set: 'DRY' }), code: '1,2' };
  expect(stateAfter(state(), { ...row, func: 'POWER OFF' })).toEqual(state({ power_set: 'OFF' }));
  expect(stateAfter(state(), { ...row, func: 'TEMP DOWN' }).temp_set).toBe(18);
});

describe('AcStates', () => {
  let states: AcStates;
  // `initialState` looks for a TEMP UP row with the power on: without an earlier press this table
  // starts at 19 degrees, limits at the default 20.
  const rows = [step('TEMP UP', { temp_set: '19' }), step('POWER OFF', { power_set: 'OFF' })];
  const byTable: Codeset = { _id: 'c', type: 2, is_ac: true, keys: rows as never };
  const byLimits: Codeset = { _id: 'c', type: 3, is_ac: true };
  const remote = (codeset: Codeset, codesetId = 'c') => ({
    ir_app: 'ac',
    device: 'blaster',
    userdevice: 'record',
    codeset,
    codesetId,
  });

  beforeEach(() => {
    localStorage.clear();
    states = TestBed.inject(AcStates);
  });

  it.each([byTable, byLimits])(
    'knows what a power key does, which is sent by its name',
    (codeset) => {
      states.track(remote(codeset), step('TEMP UP', { temp_set: 21 }))(true);
      states.track(remote(codeset), 'POWER OFF')(true);
      expect(states.findSent('ac', 'c')).toEqual(state({ temp_set: 21, power_set: 'OFF' }));
    },
  );

  // After 25 degrees the FAN SPD LOW row fits in temperature, mode, speed and swing, and is taken
  // although its button differs. No row has 26, so the search falls back to MODE HEAT with its 22.
  const tableWithModes: Codeset = {
    ...byTable,
    keys: [
      step('POWER ON', { temp_set: '18', fan_set: 'FAN_AUTO' }),
      step('MODE HEAT', { temp_set: '22', mode_set: 'HEAT' }),
      step('FAN SPD LOW', { temp_set: '25', mode_set: 'HEAT' }),
    ] as never,
  };
  it.each<[string, Codeset, Partial<AcState>, object]>([
    ['limits', byLimits, { temp_set: 25 }, { func: 'POWER ON', temp_set: 25 }],
    ['a table', tableWithModes, { temp_set: 25 }, { func: 'FAN SPD LOW', temp_set: '25' }],
    [
      'a table that lacks the temperature',
      tableWithModes,
      { temp_set: 26 },
      { func: 'MODE HEAT', temp_set: '22' },
    ],
  ])('lets a heating unit heat again after "off" and "on": %s', (_, codeset, last, sent) => {
    const heating = { mode_set: 'HEAT', ...last };
    states.track(remote(codeset), step('TEMP UP', heating))(true);
    states.track(remote(codeset), 'POWER OFF')(true);
    expect(states.completePress(remote(codeset), 'POWER ON')).toMatchObject({
      power_set: 'ON',
      mode_set: 'HEAT',
      ...sent,
    });
  });

  it('sends no mode that is only assumed', () => {
    // Each key sent by its name copies `isAssumed` from the state before, so the mode stays
    // unknown. The step further down contains a whole state, which drops the mark.
    for (const key of ['POWER OFF', 'POWER ON', 'POWER OFF'])
      states.track(remote(byLimits), key)(true);
    expect(states.findSent('ac', 'c')?.power_set).toBe('OFF');
    expect(states.findKnown('ac', 'c')).toBeUndefined();
    expect(states.completePress(remote(byLimits), 'POWER ON')).toBe('POWER ON');
    states.track(remote(byLimits), step('TEMP UP'))(true);
    expect(states.findKnown('ac', 'c')).toEqual(state());
  });

  it('starts from the codeset, and forgets the state of another one', () => {
    states.track(remote(byTable), 'POWER OFF')(true);
    // `toMatchObject` tolerates `isAssumed`, which a first key sent by its name leaves in the
    // state.
    expect(states.findSent('ac', 'c')).toMatchObject(state({ temp_set: 19, power_set: 'OFF' }));
    expect(states.findSent('ac', 'other')).toBeUndefined();
    states.track(remote(byLimits, 'other'), 'POWER ON')(true);
    expect(states.findSent('ac', 'other')).toMatchObject({ temp_set: 20, power_set: 'ON' });
  });

  it('keeps a state that an older version has stored', () => {
    TestBed.inject(LocalService).setCurrentAcStatus('ac', state());
    expect(states.findSent('ac', 'c')).toEqual(state());
  });
});
