/*
 * Follows shortcuts from the lists of devices and scenes to the simulated phone, and a spoken one
 * back to the event that other code receives. The simulator records each call in `phone.reports`,
 * from which the tests read what was donated or removed. Each test starts as an iPhone with the
 * English texts, so the titles are compared as the user sees them.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import english from '../../../i18n/en.json';
import { TestSimulatorLink } from '../../../test-providers';
import { SiriShortcut } from '../../platform/voice-shortcuts/voice-shortcuts';
import { EventsService } from '../events.service';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { SessionService } from '../rest/session.service';
import { SiriShortcutsService } from './siri-shortcuts.service';

describe('SiriShortcutsService', () => {
  const device = (_id: string, switchId: string, name: string) =>
    ({
      _id,
      wd_id: `wd-${_id}`,
      switch_appliances: [{ _id: switchId, name, switch_no: 2 }],
    }) as unknown as UserDevice;
  // The id with a prefix must lose it, so that the shortcut is named after `s9` alone. The hub has
  // no `switch_appliances` at all and must be passed over without an error.
  const home: RoomsDeviceList = {
    rooms: [{ room_id: 'R', room_name: 'Bedroom', devices: [device('board', 'a_b_s9', 'Fan')] }],
    other_devices: [device('plug', 's1', 'Heater'), { _id: 'hub' } as UserDevice],
  };
  let phone: TestSimulatorLink;
  let service: SiriShortcutsService;
  const donated = () =>
    phone.reports
      .filter(([what]) => what === 'donate-shortcut')
      .map(([, details]) => details as SiriShortcut);

  beforeEach(() => {
    phone = TestBed.inject(TestSimulatorLink);
    phone.state.platform = 'ios';
    TestBed.inject(TranslateService).setTranslation('en', english);
    service = TestBed.inject(SiriShortcutsService);
  });

  it('creates shortcuts for each switch, and publishes a spoken one as a quick action', async () => {
    await service.loginAction(home);
    expect(donated().map((each) => [each.persistentIdentifier, each.title])).toEqual([
      ['s9_at0', 'Turn off Fan in Bedroom'],
      ['s9_at1', 'Turn on Fan in Bedroom'],
      ['s1_at0', 'Turn off Heater'],
      ['s1_at1', 'Turn on Heater'],
    ]);

    const acted = vi.fn();
    TestBed.inject(EventsService).subscribe('__DSACtion', acted);
    service.handleAction();
    // The second donated shortcut is the one that turns the fan on, hence `switch_state` 1 below.
    // The one of an unknown type must not be published, so one call remains.
    phone.emit('shortcut', donated()[1]!.userInfo);
    phone.emit('shortcut', { type: 'something else' });
    expect(acted).toHaveBeenCalledOnce();
    expect(acted.mock.calls[0]![0]).toMatchObject({
      payload: { device: 'wd-board', userdevice: 'board', switch_no: '2', switch_state: 1 },
      successTxt: 'Turned on Fan',
    });
  });

  it('creates two shortcuts for each scene', async () => {
    await service.loginSceneAction([{ _id: 'p1', sceneName: 'Party' }]);
    // The method returns before its donations have finished, so the test has to wait for both.
    await vi.waitFor(() => expect(donated()).toHaveLength(2));
    expect(donated()[1]).toMatchObject({
      persistentIdentifier: 'p1_random1',
      title: 'Scene Party',
      suggestedInvocationPhrase: 'Play Scene Party',
      userInfo: { type: 'scene', payload: { sceneId: 'p1' }, successTxt: 'Party Success' },
    });
  });

  it('removes all shortcuts when the session ends, and creates no more', async () => {
    // Not awaited on purpose: the call runs up to its first donation, and the session ends while
    // that is pending. The loop must then stop before the second shortcut.
    const donating = service.loginAction(home);
    await TestBed.inject(SessionService).end();
    // Runs the effect that removes the shortcuts when a session has ended.
    TestBed.tick();
    await donating;
    expect(phone.reports.map(([what]) => what).filter((what) => what.includes('shortcut'))).toEqual(
      ['donate-shortcut', 'remove-shortcuts'],
    );
  });

  it('does nothing on Android', async () => {
    phone.state.platform = 'android';
    await service.loginAction(home);
    await service.logoutAction();
    expect(phone.reports).toEqual([]);
  });
});
