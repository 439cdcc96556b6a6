/*
 * Runs NavService against Angular's router with four registered paths that all show one empty
 * component. A push stores state under the page's class name and navigates; the tests then read it
 * back with take and compare the router's URL. Because take removes the entry, an expectation on
 * it also changes what the next one sees.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { NavService } from './nav.service';
import { PageName, pagePaths } from './page-paths';

@Component({ template: '' })
class AnyPage {}

describe('NavService', () => {
  let nav: NavService;
  let router: Router;

  beforeEach(() => {
    // FaqsPage has no route among these, which the last test needs to make a navigation fail.
    const paths = [
      'app',
      'app/rooms/SwitchStatsPage',
      'CreateHomePage',
      'app/settings/CreateHomePage',
    ];
    TestBed.configureTestingModule({
      providers: [provideRouter(paths.map((path) => ({ path, component: AnyPage })))],
    });
    nav = TestBed.inject(NavService);
    router = TestBed.inject(Router);
  });

  it('knows the path of every page', () => {
    // Counts names, not classes: a second place such as RemotesListPage_X has its own entry, so a
    // new page or place changes this number.
    expect(pagePaths.size).toBe(87);
    expect(
      (
        [
          'ManageDeviceWifiPage',
          'EpgMainPage',
          'ThermostatPage',
          'RemotesListPage_X',
          'SetupPage',
        ] as const
      ).map((page) => nav.getRoute(page)),
    ).toEqual([
      '/app/settings/ManageDeviceWifiPage',
      '/app/remotes/EpgMainPage',
      '/app/rooms/SwitchesInRoomPage/ThermostatPage',
      '/app/home/RemotesListPage',
      '/setup',
    ]);
  });

  it('hands a page the very record that it was opened with, once for each push', async () => {
    const state = { switch: { name: 'Fan' } };
    expect(await nav.push('SwitchStatsPage', state)).toBe(true);
    expect(router.url).toBe('/app/rooms/SwitchStatsPage');
    expect(nav.take('SwitchStatsPage')).toBe(state);
    expect(nav.take('SwitchStatsPage')).toBeUndefined();
  });

  it('hands nothing of an earlier visit to a page that is opened without state', async () => {
    await nav.push('SwitchStatsPage', { old: true });
    await nav.navigateRoot('TabsPage');
    await nav.push('SwitchStatsPage');
    expect(nav.take('SwitchStatsPage')).toBeUndefined();
  });

  it('hands the state over also after a double tap, and drops that of a page already open', async () => {
    const state = { room: 'Hall' };
    // The second push replaces the entry of the first, whose forget compares entries by identity
    // and so leaves the newer one alone.
    await Promise.all([nav.push('SwitchStatsPage', state), nav.push('SwitchStatsPage', state)]);
    expect(nav.take('SwitchStatsPage')).toBe(state);
    expect(await nav.push('SwitchStatsPage', state)).toBe(false);
    expect(nav.take('SwitchStatsPage')).toBeUndefined();
  });

  it('reaches a page at its second place', async () => {
    await nav.push('CreateHomePage_X', { from_setup: true });
    expect(router.url).toBe('/CreateHomePage');
    // Both names share one class name, so state pushed under the _X name is taken under the plain
    // one.
    expect(nav.take('CreateHomePage')).toEqual({ from_setup: true });
  });

  it('goes back only from the page that asks for it', async () => {
    await nav.navigateRoot('SwitchStatsPage');
    await nav.leave('CreateHomePage', 'TabsPage');
    expect(router.url).toBe('/app/rooms/SwitchStatsPage');
    // navigateRoot left nothing to go back to, so leave opens its second argument instead.
    await nav.leave('SwitchStatsPage', 'TabsPage');
    expect(router.url).toBe('/app');
  });

  it('stays and says so when a page cannot be opened', async () => {
    await nav.navigateRoot('TabsPage');
    expect(await nav.push('FaqsPage', { a: 1 })).toBe(false);
    expect(router.url).toBe('/app');
    expect(nav.take('FaqsPage')).toBeUndefined();
    await vi.waitFor(() => expect(document.querySelector('ion-toast')).not.toBeNull());
    // getRoute throws before there is a promise, so the call is wrapped in a function rather than
    // awaited.
    expect(() => nav.push('NoPage' as PageName)).toThrow('NoPage');
  });
});
