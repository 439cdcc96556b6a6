/*
 * Runs NavService on a real router whose routes all lead to one empty component. The tests
 * therefore judge a navigation by the router's URL, the parameters left to take and the events
 * published. Each navigation is awaited first, since the URL changes only when it has ended.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { EventsService } from '../events.service';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

const fan = { id: 's1', device: 'board', no: 1 };
const lamp = { id: 's2', device: 'board', no: 2 };

@Component({ template: '' })
class AnyPage {}

describe('NavService', () => {
  let nav: NavService;
  let router: Router;

  beforeEach(() => {
    // Only these paths can be opened. FaqsPage is known to `getRoute` but has no route here, which
    // the last test needs.
    const paths = [
      'app',
      'app/settings',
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

  it('passes the parameters to a page once for each push', async () => {
    const params = { ...fan };
    expect(await nav.push('SwitchStatsPage', params)).toBe(true);
    expect(router.url).toBe('/app/rooms/SwitchStatsPage');
    // The very same object arrives, not a copy, and taking it removes it.
    expect(nav.takeParams('SwitchStatsPage')).toBe(params);
    expect(nav.takeParams('SwitchStatsPage')).toBeUndefined();
  });

  it('passes no earlier parameters to a page that is opened without any', async () => {
    // These parameters are never taken, so the later push has to overwrite them.
    await nav.push('CreateHomePage', { show: true });
    await nav.navigateRoot('TabsPage');
    await nav.push('CreateHomePage');
    expect(nav.takeParams('CreateHomePage')).toBeUndefined();
  });

  it('passes parameters after a double tap, and to a page that is already shown', async () => {
    const params = { ...fan };
    // The second push starts while the first is still under way and replaces its pending entry.
    // When the first ends unopened, its clean-up must not delete the newer entry.
    await Promise.all([nav.push('SwitchStatsPage', params), nav.push('SwitchStatsPage', params)]);
    expect(nav.takeParams('SwitchStatsPage')).toBe(params);
    // No outlet is rendered in this test, so it builds the element in which the service looks for
    // the shown page.
    const page = document.body.appendChild(document.createElement('ion-router-outlet'));
    page.innerHTML = '<div class="ion-page"></div>';
    const entered = vi.fn(() => expect(nav.takeParams('SwitchStatsPage')).toEqual(lamp));
    page.firstElementChild!.addEventListener('ionViewWillEnter', entered);
    // The URL stays the same, so the service fires the enter event itself, after it has stored the
    // new parameters.
    expect(await nav.push('SwitchStatsPage', lamp)).toBe(true);
    expect(entered).toHaveBeenCalledOnce();
    page.remove();
  });

  it('goes back to the tab from which a page was opened', async () => {
    // This leads to /app/settings, so the push to a path under /app/rooms crosses tabs and records
    // where it came from.
    await nav.navigateRoot('ProfilePage');
    await nav.push('SwitchStatsPage', fan);
    expect(nav.isFromOtherTab()).toBe(true);
    const left = vi.fn();
    TestBed.inject(EventsService).subscribe('tab-left', left);
    expect(await nav.pop()).toBe(true);
    expect(router.url).toBe('/app/settings');
    expect(left).toHaveBeenCalledWith('rooms');
    // The origin was forgotten by the first `pop`, and there is no previous page to fall back on.
    expect(await nav.pop()).toBe(false);
  });

  it('opens a page at its second path', async () => {
    await nav.push('CreateHomePage_X', { from_setup: true });
    expect(router.url).toBe('/CreateHomePage');
    // Parameters are kept by class, so the page takes them without knowing that it was opened as
    // `CreateHomePage_X`.
    expect(nav.takeParams('CreateHomePage')).toEqual({ from_setup: true });
  });

  it('closes only the given page', async () => {
    await nav.navigateRoot('SwitchStatsPage', fan);
    await nav.leave('CreateHomePage', 'TabsPage');
    expect(router.url).toBe('/app/rooms/SwitchStatsPage');
    // There is no page to go back to after `navigateRoot`, so the fallback opens.
    await nav.leave('SwitchStatsPage', 'TabsPage');
    expect(router.url).toBe('/app');
  });

  it('stays and tells the user when a page cannot be opened', async () => {
    await nav.navigateRoot('TabsPage');
    await expect(nav.push('FaqsPage', { cat_id: 'a' })).rejects.toThrow('FaqsPage');
    expect(router.url).toBe('/app');
    expect(nav.takeParams('FaqsPage')).toBeUndefined();
    await vi.waitFor(() => expect(document.querySelector('ion-toast')).not.toBeNull());
    // An unknown name throws before there is a promise, hence the function instead of `rejects`.
    expect(() => nav.push('NoPage' as PageName)).toThrow('NoPage');
  });
});
