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
  const tell = (list: RoomsDeviceList) => {
    vi.spyOn(TestBed.inject(DataService).background, 'getSboards').mockImplementation((_home, ok) =>
      ok(list),
    );
    records.refresh(['devices']);
  };

  beforeEach(() => {
    localStorage.clear();
    [toast, leave].forEach((mock) => mock.mockClear());
    TestBed.inject(LocalService).setCurrentHome('lake');
    vi.spyOn(TestBed.inject(Say), 'longToast').mockImplementation(toast);
    vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
    vi.spyOn(TestBed.inject(NavService), 'leave').mockImplementation(leave);
    records = TestBed.inject(HomeRecords);
    tell(listOf('fan'));
  });

  it('follows the record, and leaves with one word when another phone has deleted it', async () => {
    const page = await open();
    records.change('devices', 'r-fan', { device_name: 'Big fan' });
    await page.whenStable();
    expect((page.nativeElement as HTMLElement).textContent).toBe('Big fan');
    tell(listOf('lamp'));
    await page.whenStable();
    expect([leave.mock.calls.length, toast.mock.calls]).toEqual([1, [['Gone.device']]]);
  });

  it('leaves without a word when the user has deleted it', async () => {
    const page = await open();
    records.change('devices', 'r-fan');
    await page.whenStable();
    expect([leave.mock.calls.length, toast.mock.calls.length]).toEqual([1, 0]);
  });

  it('leaves when another home is in use', async () => {
    const page = await open();
    TestBed.inject(LocalService).setCurrentHome('hill');
    TestBed.inject(EventsService).publish('__entered_home');
    await page.whenStable();
    expect(toast.mock.calls).toEqual([['Gone.home']]);
  });
});
