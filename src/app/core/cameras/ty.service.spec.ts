import { TestBed } from '@angular/core/testing';
import { CameraVendorSdk } from '../../platform/camera-vendor-sdk/camera-vendor-sdk';
import { Say } from '../dialogs/say.service';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { tyErrorText, TyError } from './ty-error';
import { TyService } from './ty.service';

it.each<[TyError, string]>([
  [{}, 'TyService.unknown'],
  [{ code: 12004, message: 'x' }, 'TyService.internal (ETX12004WT)'],
  [{ code: 50502 }, 'TyService.clock (ETX50502WT)'],
  [{ code: 50408 }, 'TyService.noInternet (ETX50408WT)'],
  [{ code: 7, message: '[{"errorMsg":"Device is offline"}]' }, 'Device is offline'],
  [{ code: 7, message: 'Refused' }, 'Refused - (ETX7WT)'],
  [{ message: 'Refused' }, 'Refused'],
])('%o is explained as "%s"', (refusal, text) => expect(tyErrorText(refusal).join('')).toBe(text));

describe('TyService', () => {
  let ty: TyService;
  let local: LocalService;
  /** The home whose user the SDK holds. */
  let signedIn: string | undefined;
  let asked: { home: string; ok: Ok; err: Err }[];
  const sdk = {
    isAvailable: true,
    isLoggedIn: async () => !!signedIn,
    signIn: async ({ username }: { username: string }) => (signedIn = username),
    signOut: async () => void (signedIn = undefined),
    registerPushes: vi.fn(() => Promise.reject(new Error('No pushes'))),
    renameDevice: vi.fn(() => Promise.reject(Object.assign(new Error('No'), { code: 7 }))),
  };
  const answer = (at: number) => asked[at]!.ok({ username: asked[at]!.home, password: 'secret' });
  /** Lets everything happen that waits for nobody outside. */
  const settle = () => new Promise((done) => setTimeout(done));

  beforeEach(async () => {
    [signedIn, asked] = [undefined, []];
    TestBed.configureTestingModule({ providers: [{ provide: CameraVendorSdk, useValue: sdk }] });
    vi.spyOn(TestBed.inject(DataService), 'postTyApi').mockImplementation(
      ({ home_id: home }, ok, err) => void asked.push({ home, ok, err }),
    );
    local = TestBed.inject(LocalService);
    await local.setToken('x');
    local.setCurrentHome('lake');
    ty = TestBed.inject(TyService);
  });

  it('signs in once for all who ask, also where pushes are refused', async () => {
    await ty.initNotifications('phone');
    const homes = Promise.all([ty.getTyHomeId(), ty.getTyHomeId()]);
    await settle();
    answer(0);
    expect(await homes).toEqual(['lake', 'lake']);
    expect(asked).toHaveLength(1);
    expect(sdk.registerPushes).toHaveBeenCalledWith('phone');
  });

  it('drops a sign-in for the home before', async () => {
    const before = ty.getTyHomeId().catch(() => 'dropped');
    await settle();
    local.setCurrentHome('hill');
    void ty.logout();
    const now = ty.getTyHomeId();
    await settle();
    answer(1);
    expect(await now).toBe('hill');
    answer(0);
    expect(await before).toBe('dropped');
    expect(signedIn).toBe('hill');
    expect(await ty.getTyHomeId()).toBe('hill');
  });

  it('asks for nothing when nobody is signed in', async () => {
    await local.logout();
    await expect(ty.login()).rejects.toThrow();
    expect(asked).toEqual([]);
  });

  it('signs nobody in without a name and a password', async () => {
    const login = ty.login().catch(() => 'refused');
    await settle();
    asked[0]!.ok({ username: 'lake' });
    expect(await login).toBe('refused');
    expect(signedIn).toBeUndefined();
  });

  it('says once why something did not work', async () => {
    const toast = vi.spyOn(TestBed.inject(Say), 'longToast').mockImplementation(() => undefined);
    const renamed = ty.renameDevice('bell', 'Bell').catch(() => undefined);
    await settle();
    // The cloud's refusal was explained by itself.
    asked[0]!.err();
    await renamed;
    expect(toast).not.toHaveBeenCalled();
    const again = ty.renameDevice('bell', 'Bell').catch(() => undefined);
    await settle();
    answer(1);
    await again;
    expect(toast.mock.calls).toEqual([['No - (ETX7WT)']]);
  });
});
