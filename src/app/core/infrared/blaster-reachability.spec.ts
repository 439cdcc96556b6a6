import { TestBed } from '@angular/core/testing';
import { DeviceProbe } from '../devices/device-probe';
import { EventsService } from '../events.service';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { BlasterReachability } from './blaster-reachability';

describe('BlasterRoads', () => {
  let roads: BlasterReachability;
  let broker: { status?: number; closed: boolean };
  /** Whether the blaster answers at home, and how often it was asked. */
  let home: { answers: boolean; asked: number };

  beforeEach(() => {
    localStorage.clear();
    broker = { closed: false };
    home = { answers: true, asked: 0 };
    const findState = async () => {
      home.asked++;
      if (!home.answers) throw new Error('Nobody there');
    };
    const mqtt = {
      mqttClosed: () => broker.closed,
      lastMessage: () => broker,
      whatsMyStatus: () => broker.status! % 2 === 1,
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: DeviceProbe, useValue: { search: findState } },
        { provide: DeviceMqttService, useValue: mqtt },
      ],
    });
    roads = TestBed.inject(BlasterReachability);
    TestBed.inject(LocalService).setInternetStatus('online');
  });

  it.each<[status: number | undefined, closed: boolean, atHome: boolean, reached: boolean]>([
    [1, false, false, true],
    [3, false, false, true],
    [2, false, false, false],
    [2, false, true, true],
    // Only the cloud could tell.
    [undefined, false, false, true],
    [2, true, false, true],
  ])('presence %s, broker away: %s, at home: %s: reached: %s', async (...row) => {
    const [status, closed, atHome, reached] = row;
    broker = { closed, ...(status && { status }) };
    home.answers = atHome;
    expect(await roads.canReach('b')).toBe(reached);
    TestBed.inject(LocalService).setInternetStatus('offline');
    expect(await roads.canReach('b')).toBe(atHome);
  });

  it('asks at home once in a while, at once elsewhere, and each time when it is all that is left', async () => {
    await roads.isOnLan('b');
    await roads.isOnLan('b');
    expect(home.asked).toBe(1);
    home.answers = false;
    TestBed.inject(EventsService).publish('__nchanged', {});
    expect([await roads.isOnLan('b'), await roads.isOnLan('b')]).toEqual([false, false]);
    expect(home.asked).toBe(2);
    TestBed.inject(LocalService).setInternetStatus('offline');
    home.answers = true;
    expect(await roads.isOnLan('b')).toBe(true);
  });
});
