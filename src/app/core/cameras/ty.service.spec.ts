/*
 * Checks the error texts, then the sign-in logic of TyService against a fake SDK and a cloud that
 * answers on demand. Each cloud request is stored with its callbacks until a test answers it by
 * index, so a test decides the order of the responses. The fake SDK remembers the home it is
 * signed in for, and that state and the requests are reset before each test. Tests let pending
 * promises run between steps, because a request is not there until the service has reached it.
 */
import { TestBed } from '@angular/core/testing';
import { CameraVendorSdk } from '../../platform/camera-vendor-sdk/camera-vendor-sdk';
import { Say } from '../dialogs/say.service';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { tyErrorText, TyError } from './ty-error';
import { TyService } from './ty.service';

// Joins text and suffix as the user would see them. A known code wins over the message, as 12004
// does over 'x'. Code 7 is unknown, so the message decides: a JSON reason stands alone, while
// plain text gets the code appended.
it.each<[TyError, string]>([
  [{}, 'TyService.unknown'],
  [{ code: 12004, message: 'x' }, 'TyService.internal (ETX12004WT)'],
  [{ code: 50502 }, 'TyService.clock (ETX50502WT)'],
  [{ code: 50408 }, 'TyService.noInternet (ETX50408WT)'],
  [{ code: 7, message: '[{"errorMsg":"Device is offline"}]' }, 'Device is offline'],
  [{ code: 7, message: 'Refused' }, 'Refused - (ETX7WT)'],
  [{ message: 'Refused' }, 'Refused'],
])('explains %o as "%s"', (error, text) => expect(tyErrorText(error).join('')).toBe(text));

describe('TyService', () => {
  let ty: TyService;
  let local: LocalService;
  /** The home that the SDK is signed in for. */
  let signedInHome: string | undefined;
  let requests: { home: string; ok: Ok; err: Err }[];
  const sdk = {
    isAvailable: true,
    isLoggedIn: async () => !!signedInHome,
    // The assignment is also the result, so the user name comes back as the id of the home.
    signIn: async ({ username }: { username: string }) => (signedInHome = username),
    signOut: async () => void (signedInHome = undefined),
    registerPushes: vi.fn(() => Promise.reject(new Error('No pushes'))),
    renameDevice: vi.fn(() => Promise.reject(Object.assign(new Error('No'), { code: 7 }))),
  };
  // Uses the requested home as the user name, which lets a test see from the result which request
  // led to the sign-in.
  const respond = (index: number) =>
    requests[index]!.ok({ username: requests[index]!.home, password: 'secret' });
  // A timer fires after the queued promise callbacks have run, so the service has got as far as it
  // can without a further answer.
  const settle = () => new Promise((done) => setTimeout(done));

  beforeEach(async () => {
    signedInHome = undefined;
    requests = [];
    TestBed.configureTestingModule({ providers: [{ provide: CameraVendorSdk, useValue: sdk }] });
    vi.spyOn(TestBed.inject(DataService), 'postTyApi').mockImplementation(
      ({ home_id: home }, ok, err) => void requests.push({ home, ok, err }),
    );
    local = TestBed.inject(LocalService);
    // The service refuses to sign in without a token and a current home, so both are set before it
    // is used.
    await local.setToken('x');
    local.setCurrentHome('lake');
    ty = TestBed.inject(TyService);
  });

  it('signs in once for simultaneous calls, also when notifications fail', async () => {
    // Nobody is signed in yet, so this just stores the token. Registration follows the sign-in,
    // where its rejection is caught.
    await ty.initNotifications('phone');
    const homes = Promise.all([ty.getTyHomeId(), ty.getTyHomeId()]);
    await settle();
    respond(0);
    expect(await homes).toEqual(['lake', 'lake']);
    expect(requests).toHaveLength(1);
    expect(sdk.registerPushes).toHaveBeenCalledWith('phone');
  });

  it('ignores a sign-in for the previous home', async () => {
    const before = ty.getTyHomeId().catch(() => 'dropped');
    await settle();
    local.setCurrentHome('hill');
    // Needs no await: the pending sign-in is forgotten synchronously, so the next call starts one
    // for the new home.
    void ty.logout();
    const now = ty.getTyHomeId();
    await settle();
    respond(1);
    expect(await now).toBe('hill');
    // The answer for 'lake' arrives last. Its sign-in is no longer the pending one, so it is
    // rejected without reaching the SDK, and 'hill' stays signed in.
    respond(0);
    expect(await before).toBe('dropped');
    expect(signedInHome).toBe('hill');
    expect(await ty.getTyHomeId()).toBe('hill');
  });

  it('sends no request without a signed-in user', async () => {
    await local.logout();
    await expect(ty.login()).rejects.toThrow();
    expect(requests).toEqual([]);
  });

  it('does not sign in with incomplete credentials', async () => {
    const login = ty.login().catch(() => 'refused');
    await settle();
    requests[0]!.ok({ username: 'lake' });
    expect(await login).toBe('refused');
    expect(signedInHome).toBeUndefined();
  });

  it('explains each error once', async () => {
    const toast = vi.spyOn(TestBed.inject(Say), 'longToast').mockImplementation(() => undefined);
    const renamed = ty.renameDevice('bell', 'Bell').catch(() => undefined);
    await settle();
    // The cloud's own error has been explained already.
    requests[0]!.err();
    await renamed;
    expect(toast).not.toHaveBeenCalled();
    // The failed sign-in is no longer pending, so this call sends a second request. It succeeds,
    // and the toast comes from the rejected renaming.
    const again = ty.renameDevice('bell', 'Bell').catch(() => undefined);
    await settle();
    respond(1);
    await again;
    expect(toast.mock.calls).toEqual([['No - (ETX7WT)']]);
  });

  it('tells why a camera does not open although a quiet sign-in was under way', async () => {
    const toast = vi.spyOn(TestBed.inject(Say), 'longToast').mockImplementation(() => undefined);
    vi.spyOn(sdk, 'signIn').mockRejectedValue(new Error('No'));
    ty.getTyHomeId(true).catch(() => undefined);
    const err = vi.fn();
    void ty.startCameraLivePlay({ devId: 'bell', deviceType: 'DOOR_BELL_PRO' }, vi.fn(), err);
    // The call that is not quiet waits for the quiet one, then tries again itself as the home is
    // unchanged. That makes two requests, and only the second failure is shown.
    for (const request of [0, 1]) {
      await settle();
      respond(request);
    }
    await settle();
    expect([err.mock.calls.length, toast.mock.calls.length]).toEqual([1, 1]);
  });
});
