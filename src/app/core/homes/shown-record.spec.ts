/*
 * Tests `shownRecord` through a small page that displays the name of one device. The device list
 * comes from a mocked background request, and the mocks `leave` and `toast` show whether the page
 * was closed and what the user was told. Each test opens the page with the fan in the list, then
 * changes the list, the record or the home.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { RoomsDeviceList } from '../model/device';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { HomeRecords } from './home-records';
import { shownRecord } from './shown-record';

const id = signal('r-fan');

@Component({ template: '{{ device()?.device_name }}' })
class DevicePage {
  protected readonly device = shownRecord('SwitchBoardDisplayPage', 'devices', id);
}

/**
 * A name yields both ids: `fan` becomes `_id` `r-fan`, which the page looks up, and `wd_id` `fan`.
 */
const listOf = (...names: string[]) =>
  ({
    rooms: [],
    other_devices: names.map((name) => ({ _id: `r-${name}`, wd_id: name, device_name: name })),
  }) as unknown as RoomsDeviceList;

describe('shownRecord', () => {
  let records: HomeRecords;
  const toast = vi.fn();
  const leave = vi.fn(() => Promise.resolve());

  const open = async () => {
    const page = TestBed.createComponent(DevicePage);
    document.body.append(page.nativeElement as HTMLElement);
    await page.whenStable();
    return page;
  };
  // Calling it again replaces the mocked response and refreshes, as if another phone had changed
  // the list. It uses `records`, which must be set before.
  const loadList = (list: RoomsDeviceList) => {
    vi.spyOn(TestBed.inject(DataService).background, 'getSboards').mockImplementation((_home, ok) =>
      ok(list),
    );
    records.refresh(['devices']);
  };

  beforeEach(() => {
    localStorage.clear();
    // Both mocks are shared by all tests, so calls of an earlier test would be counted without
    // this.
    [toast, leave].forEach((mock) => mock.mockClear());
    TestBed.inject(LocalService).setCurrentHome('lake');
    void TestBed.inject(LocalService).setToken('token');
    vi.spyOn(TestBed.inject(Say), 'longToast').mockImplementation(toast);
    vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
    vi.spyOn(TestBed.inject(NavService), 'leave').mockImplementation(leave);
    records = TestBed.inject(HomeRecords);
    loadList(listOf('fan'));
  });

  it('shows changes, and closes the page with a message when another phone has deleted the record', async () => {
    const page = await open();
    records.change('devices', 'r-fan', { device_name: 'Big fan' });
    await page.whenStable();
    expect((page.nativeElement as HTMLElement).textContent).toBe('Big fan');
    loadList(listOf('lamp'));
    await page.whenStable();
    // The toasts are a list of calls, each a list of arguments: one call with one text.
    expect([leave.mock.calls.length, toast.mock.calls]).toEqual([1, [['Gone.device']]]);
  });

  it('closes the page without a message when the user has deleted the record', async () => {
    const page = await open();
    // Without changes as a third argument, the call deletes the record on this phone.
    records.change('devices', 'r-fan');
    await page.whenStable();
    expect([leave.mock.calls.length, toast.mock.calls.length]).toEqual([1, 0]);
  });

  // Each row holds the rest of the title, the token at the time of the switch, and the expected
  // toasts. The page closes once in both cases.
  it.each([
    ['says so when the home changes', 'token', [['Gone.home']]],
    ['says nothing of the home when the session ends', '', []],
  ])('closes the page and %s', async (_what, token, toasts) => {
    const page = await open();
    // The token is set before the home changes, so the session has already ended when the event
    // arrives.
    void TestBed.inject(LocalService).setToken(token);
    TestBed.inject(LocalService).setCurrentHome('hill');
    TestBed.inject(EventsService).publish('__entered_home');
    await page.whenStable();
    expect([leave.mock.calls.length, toast.mock.calls]).toEqual([1, toasts]);
  });
});
