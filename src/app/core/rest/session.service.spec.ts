/*
 * Tests signing in and out through the real `SessionService` and storage services, over phone
 * storage held in variables. `start` plays a restart of the application: it rebuilds the injector
 * but keeps the files, the keystore and the database worker, so a test can check what was stored
 * and not just what is in memory. Setting `failRead` makes the secure storage unreadable from then
 * on. `beforeEach` replaces all of this state, then starts once.
 */
import { TestBed } from '@angular/core/testing';
import { MemoryFile, TestSimulatorLink } from '../../../test-providers';
import { KEY_VALUE_FILES, KeyValueFile } from '../../platform/key-value-file';
import { ProtectedStorage } from '../../platform/protected-storage/protected-storage';
import { AlertService } from '../dialogs/alert.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { Secrets } from '../storage/secrets';
import { DATABASE_WORKER } from '../storage/sql.service';
import { SessionService } from './session.service';

describe('SessionService', () => {
  /** The phone's storage, which outlives a restart of the application. */
  let files: Record<string, KeyValueFile>;
  let keystore: Map<string, string>;
  let worker: Worker | undefined;
  /** How reading the secure storage fails. */
  let failRead: (() => Promise<null>) | undefined;
  let requests: [path: string, token: string | null][];

  const start = async () => {
    // Has to be read before the reset, which discards the injector. On a later start this is the
    // wrapper of the previous one, which returns the worker already made, so the database
    // survives.
    const databaseWorker = TestBed.inject(DATABASE_WORKER);
    TestBed.resetTestingModule();
    const storage: ProtectedStorage = {
      // `failRead` is looked up at each read, so a test can make the storage fail or recover while
      // the application runs.
      read: async (key) => (failRead ? failRead() : (keystore.get(key) ?? null)),
      write: async (key, text) => void keystore.set(key, text),
      remove: async (key) => void keystore.delete(key),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: ProtectedStorage, useValue: storage },
        {
          provide: KEY_VALUE_FILES,
          useValue: (name: string) => (files[name] ??= new MemoryFile()),
        },
        { provide: DATABASE_WORKER, useValue: () => (worker ??= databaseWorker()) },
      ],
    });
    // The tests read the session synchronously, so secrets and token have to be loaded before
    // `start` resolves.
    await TestBed.inject(Secrets).whenLoaded;
    await TestBed.inject(LocalService).storeTokenInVar();
  };
  // Calls the service directly, without a login request. With a token already present,
  // `SessionService.start` treats this as a renewal.
  const signIn = (name: string, token = `token of ${name}`) =>
    TestBed.inject(SessionService).start(
      { token, user: { _id: name, homes: ['hill'], default_home: 'hill' } },
      { email: name, password: 'lamp' },
    );
  const signOut = () => TestBed.inject(SessionService).end();
  const passcodes = async () =>
    (await TestBed.inject(CacheStoreService).getPlainData('pending_credentials')) ?? [];
  const setPasscodes = (...ids: string[]) =>
    TestBed.inject(CacheStoreService).setPlainData('pending_credentials', ids);
  const untold = (key: 'wubo_untoldAccess' | 'wubo_untoldSecrets') =>
    TestBed.inject(Secrets).get(key);
  // Token, user id and stored login. A login of null means that it could not be read.
  const session = () => {
    const local = TestBed.inject(LocalService);
    return [local.getToken(), local.getUser()._id, local.getUserLoginObject()];
  };
  const sessionOf = (name: string) => [`token of ${name}`, name, { email: name, password: 'lamp' }];

  beforeEach(async () => {
    localStorage.clear();
    files = {};
    keystore = new Map();
    worker = undefined;
    failRead = undefined;
    requests = [];
    // Records the path after `/v1/` with the token sent, which shows in whose name a request was
    // made.
    vi.stubGlobal('fetch', async (url: string, { headers }: RequestInit) => {
      requests.push([url.split('/v1/')[1]!, new Headers(headers).get('Authorization')]);
      return new Response('{}');
    });
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    await start();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });

  it('stays signed out when a renewal ends after the sign-out', async () => {
    await signIn('asha');
    // Not awaited: `start` has noted the current session and waits for the token to be stored when
    // `signOut` raises `endedCount`. It then finds the session changed and throws.
    const renewal = signIn('asha', 'renewed');
    // The rejection comes while `signOut` is still awaited. Without a handler by then, it would be
    // reported as unhandled.
    renewal.catch(() => undefined);
    await signOut();
    await expect(renewal).rejects.toMatchObject({ aborted: true });
    expect(session()).toEqual(['', undefined, '']);
  });

  it('keeps what only this phone knows of locks until the user signs in again', async () => {
    await signIn('asha');
    TestBed.inject(Secrets).set('wubo_untoldAccess', { door: 'key' });
    TestBed.inject(Secrets).set('wubo_untoldSecrets', { lamp: 'secret' });
    await setPasscodes('1234');
    await signOut();

    await signIn('noor');
    // The next user must not see what asha left behind.
    expect([await passcodes(), untold('wubo_untoldAccess')]).toEqual([[], null]);
    await signOut();
    // Looks for the value: the search is case-sensitive, so the name `wubo_untoldSecrets` does not
    // match. The secret is still restored below, so it is kept in a form this search does not
    // find.
    expect(JSON.stringify([...keystore])).not.toContain('secret');

    await start();
    await signIn('asha');
    expect(await passcodes()).toEqual(['1234']);
    expect(untold('wubo_untoldAccess')).toEqual({ door: 'key' });
    expect(untold('wubo_untoldSecrets')).toEqual({ lamp: 'secret' });

    // Without arguments this stores an empty list, so nothing is left to restore for the
    // passcodes.
    await setPasscodes();
    await signOut();
    // Somebody else may have reset the lamp since.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 3600_000);
    // The clock now stands 2 × 3,600,000 ms, two hours, ahead. That is too long for the untold
    // secrets, but not for the untold access.
    await signIn('asha');
    expect(await passcodes()).toEqual([]);
    expect(untold('wubo_untoldAccess')).toEqual({ door: 'key' });
    expect(untold('wubo_untoldSecrets')).toBeNull();
  });

  // A failed read either rejects or gives null, which is also the answer for a key that was never
  // stored. The second case checks that null is not simply taken for an empty storage.
  const failures: [phone: string, read: () => Promise<null>][] = [
    ['Android', () => Promise.reject(new Error('An OS error occurred'))],
    ['an iPhone', async () => null],
  ];
  describe.each(failures)('when %s cannot read its secure storage at the start', (_phone, read) => {
    const access = { door: 'key' };
    beforeEach(async () => {
      await signIn('asha');
      TestBed.inject(Secrets).set('wubo_untoldAccess', access);
      await setPasscodes('1234');
      // Saving goes on in the background; a restart before it is done could lose the access that
      // the tests expect to find.
      await TestBed.inject(Secrets).whenSaved;
      failRead = read;
      await start();
    });

    it('stores nothing over it, and adds new items to it later', async () => {
      // A copy, because the keystore is changed in place and would otherwise be compared with
      // itself.
      const before = new Map(keystore);
      const cache = () => files.wubo_cache!.read({ from: '', below: '\uffff' });
      const cached = await cache();
      const secrets = TestBed.inject(Secrets);
      // The user is still known although the token and login cannot be read.
      expect(session()).toEqual(['', 'asha', null]);
      secrets.set('wubo_untoldAccess', { gate: 'new' });
      await setPasscodes('5678');
      await TestBed.inject(CacheStoreService).clearCache(['wubook']);
      await secrets.whenSaved;
      expect(keystore).toEqual(before);
      expect(await cache()).toEqual(cached);

      failRead = undefined;
      // Reads the storage again now that it works. The restart after it makes the checks below
      // cover what was saved, not what is in memory.
      await TestBed.inject(LocalService).retryStart();
      await secrets.whenSaved;
      await start();
      expect(session()).toEqual(sessionOf('asha'));
      // The two sets are merged: `door` from before the failure and `gate` from during it. The
      // passcodes set during the failure are not kept, so '1234' remains.
      expect(untold('wubo_untoldAccess')).toEqual({ ...access, gate: 'new' });
      expect(await passcodes()).toEqual(['1234']);
    });

    it('first ends the old session if it is back when somebody signs in', async () => {
      failRead = undefined;
      // As requests of the login page do.
      expect(await TestBed.inject(LocalService).loadUserLoginObject()).toBeNull();
      await signIn('noor');
      // `SessionService.start` finds asha's session on its retry and ends it before storing
      // noor's. The logout has to carry asha's token, so it is sent before the local session is
      // cleared.
      expect(requests).toEqual([['users/logout', 'Bearer token of asha']]);
      expect(session()).toEqual(sessionOf('noor'));
      expect([await passcodes(), untold('wubo_untoldAccess')]).toEqual([[], null]);
      await signOut();
      await signIn('asha');
      expect(await passcodes()).toEqual(['1234']);
      expect(untold('wubo_untoldAccess')).toEqual(access);
    });

    it('replaces it if it still cannot be read when somebody signs in', async () => {
      await signIn('noor');
      await TestBed.inject(Secrets).whenSaved;
      // Readable again, so the restart shows that noor's session really replaced the old one.
      failRead = undefined;
      await start();
      expect(session()).toEqual(sessionOf('noor'));
      expect([await passcodes(), untold('wubo_untoldAccess')]).toEqual([[], null]);
    });
  });

  it.each([
    ['all storage', true],
    ['only the storage of the user', false],
  ])('signs in and out while %s of the phone is full, and says so once', async (_what, isAll) => {
    const alert = vi.spyOn(TestBed.inject(AlertService), 'showAlert').mockResolvedValue(undefined);
    const full = () => Promise.reject(new DOMException('Full', 'QuotaExceededError'));
    if (isAll) vi.spyOn(files.wubo_cache!, 'write').mockImplementation(full);
    // Set on the prototype, where `localStorage` gets its methods from.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('Full', 'QuotaExceededError');
    });
    await signIn('asha');
    // Renewed, as its token has expired.
    await signIn('asha', 'renewed');
    // As the guards do before each page.
    await TestBed.inject(LocalService).storeTokenInVar();
    expect(session()).toEqual(['renewed', 'asha', { email: 'asha', password: 'lamp' }]);
    // Storing the token and storing the user can both report full storage; one flag keeps it to a
    // single alert.
    expect(alert).toHaveBeenCalledTimes(1);

    // May reject while nothing can be written; what counts is that the session is gone afterwards,
    // even after the token is loaded again.
    await signOut().catch(() => undefined);
    await TestBed.inject(LocalService).storeTokenInVar();
    expect(session()).toEqual(['', undefined, '']);
    const users = TestBed.inject(TestSimulatorLink).reports.filter(
      ([what]) => what === 'push-user',
    );
    // Only the last report counts, since signing in reports a user too.
    expect(users.at(-1)).toEqual(['push-user', { user: null }]);
  });
});
