import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { homeSwitcher } from '../../core/homes/home-switcher';
import { signOut } from '../../core/homes/sign-out';
import { NavService } from '../../core/pages/nav.service';
import { SessionService } from '../../core/rest/session.service';
import { LocalService } from '../../core/storage/local.service';
import { PasswordChange } from './password-change';

const tokenOf = (homes: string[]) => `x.${btoa(JSON.stringify({ homes }))}.x`;

describe('a late response to the previous user', () => {
  const actions: [what: string, path: string, begin: () => Promise<unknown>][] = [
    [
      'a password change',
      'users/update_password',
      () => TestBed.inject(PasswordChange).change({ old_password: 'lamp', new_password: 'candle' }),
    ],
    [
      'entering a home',
      'homes/myhomes',
      () => TestBed.runInInjectionContext(homeSwitcher)({ _id: 'hill', display_name: 'Hill' }),
    ],
    ['a sign-out', 'users/logout', () => TestBed.runInInjectionContext(signOut)()],
  ];

  it.each(actions)('to %s changes nothing for the next one', async (_what, path, begin) => {
    localStorage.clear();
    localStorage.setItem('wubo_internet', 'online');
    const asked: string[] = [];
    const { promise: held, resolve: respond } = Promise.withResolvers<void>();
    vi.stubGlobal('fetch', async (url: string) => {
      asked.push(url);
      if (url.includes(path)) await held;
      return new Response('{}', { status: 200 });
    });
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    vi.spyOn(TestBed.inject(NavService), 'navigateRoot').mockResolvedValue(true);
    const session = TestBed.inject(SessionService);
    const signIn = (name: string, home: string) =>
      session.start(
        { token: tokenOf([home]), user: { _id: name, homes: [home], default_home: home } },
        { email: name, password: 'lamp', loginType: 'password', partner: null },
      );
    await signIn('asha', 'hill');
    const ended = begin();
    await vi.waitFor(() => expect(asked.some((url) => url.includes(path))).toBe(true));
    await session.end();
    await signIn('noor', 'lake');
    const local = TestBed.inject(LocalService);
    const state = () => [
      local.getToken(),
      local.getUser(),
      local.getUserLoginObject(),
      local.getCurrentHome(),
      local.getDefaultHome(),
    ];
    const before = structuredClone(state());
    asked.length = 0;
    respond();
    await ended;
    expect(state()).toEqual(before);
    expect(asked).toEqual([]);
    vi.unstubAllGlobals();
  });
});
