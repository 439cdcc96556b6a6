/*
 * Tests how the state of an air conditioner follows presses whose responses come late, fail or
 * arrive out of order. The fake remote registers each step with the real AcStates and then leaves
 * the request open, so a test settles the requests in the order it wants by calling `end`.
 */
import { ElementRef, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AcStates } from '../../core/infrared/ac-states';
import { AcStep, Codeset } from '../../core/model/infrared';
import { AirConditionerState } from './air-conditioner-state';
import { RemoteState } from './remote-state';

/**
 * The limits allow steps to be calculated from the state, without copied codes. With two modes,
 * one MODE press leads from COOL to HEAT.
 */
const codeset: Codeset = {
  _id: 'codeset_c',
  type: 3,
  constraints: { min_temp: 16, max_temp: 30, modes: ['COOL', 'HEAT'], fan_speeds: [] },
};
const control = { ir_app: 'ac', device: 'b', userdevice: 'ud', codesetId: 'c', codeset };

describe('AirConditionerState', () => {
  let state: AirConditionerState;
  /** The steps that were sent; `end` finishes a request. */
  let sent: { step: AcStep; end: (isSent: boolean) => void }[];
  let page: HTMLElement;

  beforeEach(() => {
    localStorage.clear();
    sent = [];
    const remote = {
      appliance: signal({ _id: 'ac', type: 'Air Conditioner', remote_codeset: 'c' }),
      id: signal('ac'),
      codeset: signal(codeset),
      send: (step: AcStep) => {
        const setResult = TestBed.inject(AcStates).track(control, step);
        return new Promise((done) => {
          // The result is recorded and the effects are run before the promise resolves, so a test
          // that awaits the press sees the new steps.
          const end = (isSent: boolean) => {
            setResult(isSent);
            TestBed.tick();
            done(isSent);
          };
          sent.push({ step, end });
        });
      },
    };
    page = document.createElement('div');
    TestBed.configureTestingModule({
      providers: [
        AirConditionerState,
        { provide: RemoteState, useValue: remote },
        { provide: ElementRef, useValue: { nativeElement: page } },
      ],
    });
    state = TestBed.inject(AirConditionerState);
    // Runs the effects that set the cycles and load the first steps; before that, `press` finds no
    // step and sends nothing.
    TestBed.tick();
  });

  const stored = () => TestBed.inject(AcStates).findSent('ac', 'c');

  it('neither shows nor stores a state that was not sent', async () => {
    const press = state.press('TEMP UP');
    expect(state.state()?.temp_set).toBe(20);
    sent[0]!.end(false);
    expect(await press).toBe(false);
    expect([state.state()?.temp_set, stored()]).toEqual([20, undefined]);
  });

  it('keeps the state of the later press if responses arrive in another order', async () => {
    // The second press is made while the first is pending, so its step already holds 21 degrees as
    // well as HEAT.
    const presses = [state.press('TEMP UP'), state.press('MODE')];
    sent[1]!.end(true);
    await presses[1];
    sent[0]!.end(true);
    await presses[0];
    expect(state.state()).toMatchObject({ temp_set: 21, mode_set: 'HEAT' });
    expect(stored()).toEqual(state.state());
    expect(state.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
  });

  it('builds on pending states unless they fail', async () => {
    // The three steps are 21 COOL, 21 HEAT and 22 HEAT, each built on the one before.
    const presses = [state.press('TEMP UP'), state.press('MODE'), state.press('TEMP UP')];
    expect(sent[2]!.step).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
    sent[2]!.end(false);
    await presses[2];
    expect(state.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
    // With MODE failed too, the first press is the newest one left: 21 COOL, from which TEMP UP
    // leads to 22.
    sent[1]!.end(false);
    await presses[1];
    expect(state.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'COOL' });
    sent[0]!.end(false);
    await presses[0];
    expect(state.steps()['TEMP UP']).toMatchObject({ temp_set: 21, mode_set: 'COOL' });
  });

  it('continues from a state that was sent by another screen', () => {
    const warmer = { ...state.state()!, temp_set: 26, func: 'TEMP UP' };
    TestBed.inject(AcStates).track(control, warmer)(true);
    TestBed.inject(AcStates).track(control, 'POWER OFF')(true);
    expect(state.state()).toMatchObject({ temp_set: 26, power_set: 'OFF' });
    // `state` is computed and current at once, but `steps` is filled by an effect that has to run
    // first.
    TestBed.tick();
    expect(state.steps()['TEMP UP']).toMatchObject({ temp_set: 27 });
  });
});
