/*
 * Takes one lock through three loads of the home's devices and checks what ShownLock tells after
 * each. The first load ends before ShownLock is created, the other two after it, which is the
 * difference that the test is about.
 */
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HomeRecords } from '../../core/homes/home-records';
import { RoomsDeviceList, UserDevice } from '../../core/model/device';
import { LockRecord } from '../../core/model/lock';
import { Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { LOCK_PARAMS, ShownLock } from './shown-lock';

it('is gone only if the home has been reloaded since the screen was opened', () => {
  localStorage.clear();
  TestBed.inject(LocalService).setCurrentHome('lake');
  const records = TestBed.inject(HomeRecords);
  let answer: Ok<RoomsDeviceList> = () => undefined;
  // Keeps the success callback instead of calling it, so the test decides when a load ends and
  // with which devices.
  vi.spyOn(TestBed.inject(DataService).background, 'getSboards').mockImplementation(
    (_home, ok) => void (answer = ok),
  );
  const read = (...other_devices: UserDevice[]) => {
    records.refresh(['devices']);
    answer({ rooms: [], other_devices });
  };
  const door: UserDevice = { _id: 'l', wd_id: 'a4cf12000014', device_name: 'Door' };
  const gateway: UserDevice = {
    _id: 'g',
    wd_id: 'g',
    device_name: '',
    device_type: 'SMART_GATEWAY',
  };
  // Another phone has added the lock after the home was loaded.
  read(gateway);
  const lock_obj: LockRecord = { ...door, device_info: undefined };
  // The list is empty although the home has a gateway, so hasGateway shows its source: false comes
  // from these parameters, true from the reloaded devices.
  const useValue = { mac_id: '', lock_obj, gateway_list: [] };
  const shown = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: LOCK_PARAMS, useValue }, ShownLock],
  }).get(ShownLock);
  // The home lacks the lock, but nothing was reloaded since creation, so it does not count as
  // gone.
  expect([shown.goneReason(), shown.name(), shown.hasGateway()]).toEqual([
    undefined,
    'Door',
    false,
  ]);
  read(gateway, { ...door, device_name: 'Garden' });
  expect([shown.goneReason(), shown.name(), shown.hasGateway()]).toEqual([
    undefined,
    'Garden',
    true,
  ]);
  // Without a record in the home, the name falls back from Garden to that of the parameters.
  read(gateway);
  expect([shown.goneReason(), shown.name()]).toEqual(['Gone.device', 'Door']);
});
