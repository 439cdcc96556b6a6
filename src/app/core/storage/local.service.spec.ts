/*
 * Checks the state that the application keeps on the phone: homes, device addresses, internet
 * status, token, groups and channel numbers. The tests set values through the service and read
 * them back, or put broken text into the storage directly. Sign-out gets the broadest test, which
 * fills many stores with marked values and searches both web storages for what is left. The
 * simulated phone supplies the platform and records what is reported to it.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { EventsService } from '../events.service';
import { User } from '../model/user';
import { CACHE_DICT, CacheStoreService } from './cache-store.service';
import { ensureHome } from './ensure-home';
import { LocalService } from './local.service';

describe('LocalService', () => {
  let local: LocalService;
  let phone: TestSimulatorLink;
  beforeEach(() => {
    // Cleared before the service is created, so that it cannot pick up values of an earlier test.
    localStorage.clear();
    sessionStorage.clear();
    local = TestBed.inject(LocalService);
    phone = TestBed.inject(TestSimulatorLink);
  });

  // Builds a token whose middle part holds the claims in the URL-safe Base64 alphabet. `btoa`
  // throws on characters above 255, so that the text is turned into UTF-8 bytes first.
  const token = (claims: object) =>
    `x.${btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(claims))))
      .replaceAll('+', '-')
      .replaceAll('/', '_')
      .replaceAll('=', '')}.y`;

  describe('homes', () => {
    // `unsaved` is given only where the account has no default home but has homes: with A and B,
    // `ensureHome` picks A and returns it for saving.
    const cases: [
      user: Partial<User>,
      stored: string,
      home: string | undefined,
      unsaved?: string,
    ][] = [
      [{}, '', undefined],
      [{ homes: [] }, '', undefined],
      [{ homes: ['A', 'B'] }, '', 'A', 'A'],
      [{ homes: ['A', 'B'], default_home: 'B' }, '', 'B'],
      [{ homes: ['A', 'B'], default_home: 'B' }, 'A', 'A'],
    ];
    it.each(cases)(
      'user %j with current home "%s" gets the home %s',
      (user, stored, home, unsaved) => {
        local.setUser(user);
        local.setCurrentHome(stored);
        expect(ensureHome(local)).toBe(unsaved);
        // The first call has stored the picked home in the user, so that nothing is left to save.
        expect(ensureHome(local)).toBeUndefined();
        expect(local.getCurrentHome()).toBe(home);
        expect(local.getDefaultHome()).toBe(user.default_home ?? home ?? null);
      },
    );

    // `ensureHome` is not called here: reading the current home is enough to select A, and the
    // default home must follow.
    it('also sets the selected home as the default one', () => {
      local.setUser({ homes: ['A', 'B'] });
      expect(local.getCurrentHome()).toBe('A');
      expect(local.getDefaultHome()).toBe('A');
    });
  });

  it('assigns an address to only one device', () => {
    local.setLocalIp('a.local', '10.0.0.1');
    // The address moves from a to b, and the dot at the end of the name does not count.
    local.setLocalIp('b.local.', '10.0.0.1');
    expect([local.getLocalIp('a.local'), local.getLocalIp('b.local')]).toEqual([
      undefined,
      '10.0.0.1',
    ]);
    // On iOS the name itself is returned, even though a has just lost its address.
    phone.state.platform = 'ios';
    expect(local.getLocalIp('a.local')).toBe('a.local');
  });

  it("falls back to the cloud's addresses until a device has left its address", async () => {
    const ps = TestBed.inject(CacheStoreService);
    // The broken text comes second, to show that it leaves the addresses loaded before in place.
    for (const text of ['{"a.local":"10.0.0.9"}', 'no JSON']) {
      await ps.setPlainData('wubo_domainMap2', text);
      await local.updateDomainMap2();
      expect(local.getLocalIp('a.local')).toBe('10.0.0.9');
    }
    local.setLocalIp('a.local', '');
    expect(local.getLocalIp('a.local')).toBeUndefined();
  });

  it('publishes only that the internet is back, before storing the status', () => {
    const heard: unknown[] = [];
    // The handler also notes the stored status, which must still be the previous one: null at
    // first, then "offline". The repeated "online" and the "offline" publish nothing.
    TestBed.inject(EventsService).subscribe('wubo_internet', (status) =>
      heard.push([status, local.getInternetStatus()]),
    );
    for (const status of ['online', 'online', 'offline', 'online'] as const)
      local.setInternetStatus(status);
    expect(heard).toEqual([
      ['online', null],
      ['online', 'offline'],
    ]);
  });

  it('decodes the claims of the token, and none of an invalid one', async () => {
    // The name tests the alphabet as well: the bytes of "ÿ?" become `w78/` in plain Base64 and
    // `w78_` in the token.
    await local.setToken(token({ is_demo: '1', homes: ['H'], name: 'Zoë ÿ?>' }));
    expect(local.decodeToken().name).toBe('Zoë ÿ?>');
    expect([local.isDemoUser(), local.getHomesFromToken()]).toEqual([true, ['H']]);
    await local.setToken('garbage');
    expect([local.isDemoUser(), local.getHomesFromToken()]).toEqual([false, []]);
  });

  it('removes all secrets at sign-out', async () => {
    const ps = TestBed.inject(CacheStoreService);
    local.setUser({ _id: 'U', name: 'Asha', homes: ['H'] });
    local.setCurrentHome('H');
    local.setUserLoginObject({ email: 'asha@example.com', password: 'hidden-1' });
    local.setTemp('{"password":"hidden-2"}');
    local.setSecret('D', 'hidden-3');
    local.setUserPrefs('sound', false);
    local.setSentLockCommands({ door: [{ locked: false, atMs: 1 }] });
    local.setLocalIp('hidden-5.local', 'hidden-6');
    local.setMaskToggle('hidden-7', true);
    local.setGroup('grp_hidden-8', { brightness: 40 });
    local.setTyLastLoginAsNow('hidden-9');
    await local.setToken(token({ is_demo: 1 }));
    await ps.setCacheData(CACHE_DICT.CURRENT_HOME, { _id: 'H', mqttPassword: 'hidden-4' });
    // Values 1 to 4 must not be readable in the storage even while the user is signed in. The
    // others are only required to be gone after sign-out.
    expect(JSON.stringify({ ...localStorage })).not.toMatch(/hidden-[1-4]/);

    await local.logout();

    expect(local.getUserLoginObject()).toBe('');
    expect([local.getTemp(), local.getSecret('D'), local.getCurrentHome()]).toEqual([
      null,
      undefined,
      undefined,
    ]);
    expect(await ps.getCacheData(CACHE_DICT.CURRENT_HOME)).toBeUndefined();
    // Loading the token again must not bring the old one back.
    await local.storeTokenInVar();
    expect([local.getToken(), local.isDemoUser()]).toEqual(['', false]);
    expect(JSON.stringify([{ ...localStorage }, { ...sessionStorage }])).not.toMatch(/Asha|hidden/);
    expect(phone.reports).toEqual([['push-user', { user: null }]]);
    // Preferences stay on the phone, unlike the user's data.
    expect(local.getUserPrefs().sound).toBe(false);
    // A door may still open.
    expect(local.getSentLockCommands()).toHaveProperty('door');
  });

  it("keeps properties of a group's state that the new one lacks", () => {
    expect(local.getGroup('grp_1')).toEqual({});
    local.setGroup('grp_1', { tempColor: 'K2700', brightness: 40 });
    // A brightness of 0 counts as lacking, so that 40 stays, while the colour changes from K2700
    // to K5000.
    local.setGroup('grp_1', { tempColor: 'K5000', brightness: 0 });
    expect(local.getGroup('grp_1')).toEqual({ tempColor: 'K5000', brightness: 40 });
  });

  it('treats invalid values like missing ones', () => {
    for (const key of ['wubo_domainMap', 'wubo_toggleMap', 'wubo_epg_types', 'localChannelNums'])
      localStorage.setItem(key, '{broken');
    expect(local.getLocalIp('a')).toBeUndefined();
    expect(local.getEpgTypes()).toBeNull();
    // Writing has to work over the broken text, too, and replaces it.
    local.setMaskToggle('A', true);
    expect(local.getMaskToggle('A')).toBe(true);
    // Without any stored numbers the result is an empty string; once the provider has some, an
    // unknown channel gives undefined.
    expect(local.getLocalChannelNumbers('P', 'C')).toBe('');
    local.saveLocalChannelNumbers({ provider_id: 'P', channel_id: 'C', channel_no: '7' });
    expect(local.getLocalChannelNumbers('P')).toEqual({ C: '7' });
    expect(local.getLocalChannelNumbers('P', 'other')).toBeUndefined();
  });
});
