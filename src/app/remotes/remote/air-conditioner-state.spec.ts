import { ElementRef, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AcStep, Codeset } from '../../core/model/infrared';
import { LocalService } from '../../core/storage/local.service';
import { AirConditionerState } from './air-conditioner-state';
import { RemoteState } from './remote-state';

const codeset: Codeset = {
  _id: 'codeset_c',
  type: 3,
  constraints: { min_temp: 16, max_temp: 30, modes: ['COOL', 'HEAT'], fan_speeds: [] },
};

describe('AirConditionerState', () => {
  let unit: AirConditionerState;
  /** What was pressed, and how each press ends. */
  let sent: { step: AcStep; end: (wentOut: boolean) => void }[];
  let page: HTMLElement;

  beforeEach(() => {
    localStorage.clear();
    sent = [];
    const paired_ud = { _id: 'ud', wd_id: 'b' };
    const appliance = { _id: 'ac', type: 'Air Conditioner', remote_codeset: 'c', paired_ud };
    const remote = {
      appliance: signal(appliance),
      id: signal(appliance._id),
      codeset: signal(codeset),
      send: (step: AcStep) => new Promise((end) => sent.push({ step, end })),
    };
    page = document.createElement('div');
    TestBed.configureTestingModule({
      providers: [
        AirConditionerState,
        { provide: RemoteState, useValue: remote },
        { provide: ElementRef, useValue: { nativeElement: page } },
      ],
    });
    unit = TestBed.inject(AirConditionerState);
    TestBed.tick();
  });

  const kept = () => TestBed.inject(LocalService).getCurrentAcStatus('ac');

  it('shows and remembers nothing that did not go out', async () => {
    const press = unit.press('TEMP UP');
    expect(unit.state()?.temp_set).toBe(20);
    sent[0]!.end(false);
    expect(await press).toBe(false);
    expect([unit.state()?.temp_set, kept()]).toEqual([20, null]);
  });

  it('stays with the later of two presses, whichever is answered first', async () => {
    const presses = [unit.press('TEMP UP'), unit.press('MODE')];
    sent[1]!.end(true);
    await presses[1];
    sent[0]!.end(true);
    await presses[0];
    expect(unit.state()).toMatchObject({ temp_set: 21, mode_set: 'HEAT' });
    expect(kept()).toEqual(unit.state());
    expect(unit.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
  });

  it('goes on from what is still under way, unless that fails', async () => {
    const presses = [unit.press('TEMP UP'), unit.press('MODE'), unit.press('TEMP UP')];
    expect(sent[2]!.step).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
    sent[2]!.end(false);
    await presses[2];
    expect(unit.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'HEAT' });
    sent[1]!.end(false);
    await presses[1];
    expect(unit.steps()['TEMP UP']).toMatchObject({ temp_set: 22, mode_set: 'COOL' });
    sent[0]!.end(false);
    await presses[0];
    expect(unit.steps()['TEMP UP']).toMatchObject({ temp_set: 21, mode_set: 'COOL' });
  });

  it('goes on from what the unit was told on another screen', async () => {
    const told = { ...unit.state()!, temp_set: 26 };
    TestBed.inject(LocalService).setCurrentAcStatus('ac', told);
    page.dispatchEvent(new Event('ionViewWillEnter'));
    expect(unit.state()).toEqual(told);
    await vi.waitFor(() => expect(unit.steps()['TEMP UP']).toMatchObject({ temp_set: 27 }));
  });
});
