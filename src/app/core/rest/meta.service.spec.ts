/*
 * Tests the comparison of versions and the service that fetches, describes and stores the cloud's
 * metadata. `DataService` is replaced by an object whose `getMeta` hands out `answer`, or fails
 * while that is undefined. The storage services are not replaced, so the tests can follow the
 * metadata into local storage and the database.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { AppMeta } from '../model/app-meta';
import { LocalService } from '../storage/local.service';
import { DataService } from './data.service';
import { isNewer, MetaService } from './meta.service';

describe('isNewer', () => {
  // The first differing number decides: 2.100.1 is older than 3.0.0 despite its 100. Numbers are
  // not compared as text, or 10.0.1 would lose to 9.99.99. Offers without three numeric parts,
  // such as 2.3, are refused.
  const cases: [offered: string | undefined, own: string, newer: boolean][] = [
    ['2.3.10', '2.2.20', true],
    ['2.2.20', '2.2.20', false],
    ['2.2.9', '2.2.20', false],
    ['2.100.1', '3.0.0', false],
    ['10.0.1', '9.99.99', true],
    ['2.3', '2.2.20', false],
    ['3..1', '3.0.0', false],
    ['3.x.1', '2.0.0', false],
    [undefined, '2.2.20', false],
  ];
  it.each(cases)('%s in the store, %s on the phone: %s', (offered, own, newer) => {
    expect(isNewer(offered, own)).toBe(newer);
  });
});

describe('MetaService', () => {
  // The expected results hold while the application's own version is below 9.0.0 on Android and at
  // least 1.0.0 on iOS.
  const meta: AppMeta = {
    android_app_version: '9.0.0',
    ios_app_version: '1.0.0',
    update_mandate_android: 1,
    update_mandate_ios: 0,
    partner: { google_home_deep_link: 'home://' },
    display_colors: ['#fff'],
  };
  let answer: AppMeta | undefined;

  beforeEach(() => {
    localStorage.clear();
    answer = meta;
    // Reads `answer` at the time of the call, so a test can cut off the cloud halfway.
    const getMeta = (ok: (meta: AppMeta) => void, err: () => void) => (answer ? ok(answer) : err());
    TestBed.configureTestingModule({
      providers: [{ provide: DataService, useValue: { getMeta } }],
    });
  });

  it.each([
    ['android', { update_available: true, mandatory: 1 }],
    ['ios', { update_available: false, mandatory: 0 }],
    ['browser', { update_available: false }],
  ])('compares the version of %s', async (platform, expected) => {
    TestBed.inject(TestSimulatorLink).state.platform = platform;
    const update = await TestBed.inject(MetaService).getMetaService('APP_UPDATE');
    expect(update).toEqual({ meta_data: meta, ...expected });
  });

  it('stores the metadata of an update check, also in the database', async () => {
    const service = TestBed.inject(MetaService);
    // Without a token, `store` skips the database and the last step of this test would find
    // nothing.
    await TestBed.inject(LocalService).setToken('token');
    expect(await service.getMetaService('PARTNER_META')).toEqual(meta.partner);
    expect(localStorage.getItem('wubo_meta')).toBeNull();

    await service.getMetaService('APP_UPDATE');
    const stored = JSON.stringify({ meta });
    await vi.waitFor(() => expect(service.getMetaDataFromLocal()).toBe(stored));

    // With the cloud failing and the local copy removed, the text can come back only from the
    // database. The first read returns undefined and starts that loading.
    answer = undefined;
    localStorage.removeItem('wubo_meta');
    expect(service.getMetaDataFromLocal()).toBeUndefined();
    await vi.waitFor(() => expect(service.getMetaDataFromLocal()).toBe(stored));
  });

  it('returns -1 without a response', async () => {
    answer = undefined;
    expect(await TestBed.inject(MetaService).getMetaService('APP_UPDATE')).toBe(-1);
  });
});
