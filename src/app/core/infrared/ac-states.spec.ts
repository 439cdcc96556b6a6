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

it('keeps the temperature of a unit that is turned off', () => {
  const row = { ...state({ temp_set: '18', power_set: 'OFF', mode_set: 'DRY' }), code: '1,2' };
  expect(stateAfter(state(), { ...row, func: 'POWER OFF' })).toEqual(
    state({ power_set: 'OFF', mode_set: 'DRY' }),
  );
  expect(stateAfter(state(), { ...row, func: 'TEMP DOWN' }).temp_set).toBe(18);
});

describe('AcStates', () => {
  let states: AcStates;
  const rows = [step('TEMP UP', { temp_set: '19' }), step('POWER OFF', { power_set: 'OFF' })];
  const byTable: Codeset = { _id: 'c', type: 2, is_ac: true, keys: rows as never };
  const byLimits: Codeset = { _id: 'c', type: 3, is_ac: true };
  const remote = (codeset: Codeset, codesetId = 'c') => ({
    ...{ ir_app: 'ac', device: 'blaster', userdevice: 'record' },
    ...{ codeset, codesetId },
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

  it('starts from the codeset, and forgets the state of another one', () => {
    states.track(remote(byTable), 'POWER OFF')(true);
    expect(states.findSent('ac', 'c')).toEqual(state({ temp_set: 19, power_set: 'OFF' }));
    expect(states.findSent('ac', 'other')).toBeUndefined();
    states.track(remote(byLimits, 'other'), 'POWER ON')(true);
    expect(states.findSent('ac', 'other')).toMatchObject({ temp_set: 20, power_set: 'ON' });
  });

  it('keeps a state that an older version has stored', () => {
    TestBed.inject(LocalService).setCurrentAcStatus('ac', state());
    expect(states.findSent('ac', 'c')).toEqual(state());
  });
});
