/*
 * Checks when a blaster counts as reachable through the cloud or on the LAN, and how long a LAN
 * check is reused. The probe and the broker are replaced by closures over `lan` and `broker`, so a
 * test changes the network by changing these variables. The internet status goes through the real
 * `LocalService`.
 */
import { TestBed } from '@angular/core/testing';
import { DeviceProbe } from '../devices/device-probe';
import { EventsService } from '../events.service';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { BlasterReachability } from './blaster-reachability';

describe('BlasterReachability', () => {
  let reachability: BlasterReachability;
  let broker: { status?: number; closed: boolean };
  let lan: { isOnline: boolean; requests: number };

  beforeEach(() => {
    localStorage.clear();
    broker = { closed: false };
    lan = { isOnline: true, requests: 0 };
    const findState = async () => {
      lan.requests++;
      if (!lan.isOnline) throw new Error('Connection refused');
    };
    const mqtt = {
      mqttClosed: () => broker.closed,
      // Returns the broker object itself, whose optional `status` is then read as that of the last
      // message. Odd numbers count as online.
      lastMessage: () => broker,
      whatsMyStatus: () => broker.status! % 2 === 1,
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: DeviceProbe, useValue: { findState } },
        { provide: DeviceMqttService, useValue: mqtt },
      ],
    });
    reachability = TestBed.inject(BlasterReachability);
    TestBed.inject(LocalService).setInternetStatus('online');
  });

  it.each<[status: number | undefined, closed: boolean, isOnLan: boolean, canReach: boolean]>([
    [1, false, false, true],
    [3, false, false, true],
    [2, false, false, false],
    [2, false, true, true],
    // The broker has not reported it: the cloud may reach it.
    [undefined, false, false, true],
    [2, true, false, true],
  ])('status %s, broker closed: %s, on the LAN: %s: reachable: %s', async (...row) => {
    const [status, closed, isOnLan, canReach] = row;
    broker = { closed, ...(status && { status }) };
    lan.isOnline = isOnLan;
    expect(await reachability.canReach('b')).toBe(canReach);
    // Closes the way through the cloud, so that only the LAN decides; a failed check from the call
    // before is repeated.
    TestBed.inject(LocalService).setInternetStatus('offline');
    expect(await reachability.canReach('b')).toBe(isOnLan);
  });

  it('reuses a LAN check, except in another network and while an offline blaster has no other way', async () => {
    await reachability.isOnLan('b');
    await reachability.isOnLan('b');
    expect(lan.requests).toBe(1);
    lan.isOnline = false;
    // Drops the remembered check, which would otherwise still answer true.
    TestBed.inject(EventsService).publish('__nchanged', {});
    expect([await reachability.isOnLan('b'), await reachability.isOnLan('b')]).toEqual([
      false,
      false,
    ]);
    expect(lan.requests).toBe(2);
    // The failed check is still fresh, but without internet it is not reused: a third request
    // finds the blaster.
    TestBed.inject(LocalService).setInternetStatus('offline');
    lan.isOnline = true;
    expect(await reachability.isOnLan('b')).toBe(true);
  });
});
