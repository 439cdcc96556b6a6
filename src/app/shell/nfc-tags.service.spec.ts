/*
 * Drives `NfcTagsService` through a simulated phone: tags are emitted on `TestSimulatorLink`, and
 * the tests look at what reaches the mocked `ShellModals`. The fake timers also control
 * `Date.now()`, so the time limit for repeated tags can be tested to the millisecond.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../test-providers';
import { NfcService } from '../core/automation/nfc.service';
import { EventsService } from '../core/events.service';
import { NfcTagsService } from './nfc-tags.service';
import { ShellModals } from './shell.modals';

describe('NfcTagsService', () => {
  const scene = { app: 'debrom', sceneId: 'S' };
  const lamp = { app: 'debrom', switch_id: 'L', room_id: 'R', switch_status: 1 };
  const openTagAction = vi.fn();
  let phone: TestSimulatorLink;

  beforeEach(() => {
    vi.useFakeTimers();
    // The mock is shared by the tests, so calls from an earlier one have to be cleared.
    openTagAction.mockClear();
    TestBed.configureTestingModule({
      providers: [{ provide: ShellModals, useValue: { openTagAction } }],
    });
    phone = TestBed.inject(TestSimulatorLink);
    TestBed.inject(NfcTagsService).listen();
  });
  afterEach(() => void vi.useRealTimers());

  it('runs the action of an own tag once per scan', () => {
    // Neither of these two tags may start the waiting time, or the scene emitted at the same
    // instant would be ignored.
    phone.emit('nfc', { app: 'another', sceneId: 'F' });
    phone.emit('nfc', 'no record');
    phone.emit('nfc', scene);
    // The limit is inclusive: after exactly 500 ms the scene is still ignored, and one millisecond
    // later the next tag is accepted.
    vi.advanceTimersByTime(500);
    phone.emit('nfc', scene);
    expect(openTagAction.mock.calls).toEqual([[{ mode: 'scene', scene_id: 'S' }]]);
    vi.advanceTimersByTime(1);
    phone.emit('nfc', lamp);
    expect(openTagAction).toHaveBeenLastCalledWith({
      mode: 'switch',
      switch_id: 'L',
      room_id: 'R',
      switch_status: 1,
    });
  });

  it('only reports a tag while a page waits to write one', () => {
    const heard = vi.fn();
    TestBed.inject(EventsService).subscribe('nfc', heard);
    TestBed.inject(NfcService).setWriteFlag(true);
    phone.emit('nfc', scene);
    expect(heard).toHaveBeenCalledWith({ eventId: 1 });
    expect(openTagAction).not.toHaveBeenCalled();
  });
});
