import { TestBed } from '@angular/core/testing';
import { TestSurroundings } from '../../test-providers';
import { NfcService } from '../core/automation/nfc.service';
import { EventsService } from '../core/events.service';
import { NfcTagsService } from './nfc-tags.service';
import { ShellModals } from './shell.modals';

describe('NfcTagsService', () => {
  const scene = { app: 'debrom', sceneId: 'S' };
  const lamp = { app: 'debrom', switch_id: 'L', room_id: 'R', switch_status: 1 };
  const openTagAction = vi.fn();
  let phone: TestSurroundings;

  beforeEach(() => {
    vi.useFakeTimers();
    openTagAction.mockClear();
    TestBed.configureTestingModule({
      providers: [{ provide: ShellModals, useValue: { openTagAction } }],
    });
    phone = TestBed.inject(TestSurroundings);
    TestBed.inject(NfcTagsService).listen();
  });
  afterEach(() => void vi.useRealTimers());

  it('does what a tag of its own asks for, once for each time it is held to the phone', () => {
    phone.happen('nfc', { app: 'another', sceneId: 'F' });
    phone.happen('nfc', 'no record');
    phone.happen('nfc', scene);
    vi.advanceTimersByTime(500);
    phone.happen('nfc', scene);
    expect(openTagAction.mock.calls).toEqual([[{ mode: 'scene', scene_id: 'S' }]]);
    vi.advanceTimersByTime(1);
    phone.happen('nfc', lamp);
    expect(openTagAction).toHaveBeenLastCalledWith({
      mode: 'switch',
      switch_id: 'L',
      room_id: 'R',
      switch_status: 1,
    });
  });

  it('leaves a tag that is to be written to the screen that writes it', () => {
    const heard = vi.fn();
    TestBed.inject(EventsService).subscribe('nfc', heard);
    TestBed.inject(NfcService).setWriteFlag(true);
    phone.happen('nfc', scene);
    expect(heard).toHaveBeenCalledWith({ eventId: 1 });
    expect(openTagAction).not.toHaveBeenCalled();
  });
});
