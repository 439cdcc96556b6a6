/*
 * Runs reachabilityTest against a fake broker service, a fake LAN probe and a plain div as its
 * page, with fake timers for the time limit. The variables behind the fakes are reset before each
 * test, and a test changes them to play the broker or the device. `start` collects the callback's
 * values in `results`, so an empty array means that no result was given, while `report` sends a
 * broker message through the event service.
 */
import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';
import { reachabilityTest } from './reachability-test';

const info = { device_id: 'blaster', wifi_local_name: 'blaster.local' };

describe('reachabilityTest', () => {
  const page = document.createElement('div');
  const connection = { open: vi.fn(), subscribeDevices: vi.fn() };
  let isOnlineAtBroker = false;
  let lanResponse: PromiseWithResolvers<unknown>;
  let results: boolean[];
  let test: ReturnType<typeof reachabilityTest>;

  beforeEach(() => {
    vi.useFakeTimers();
    isOnlineAtBroker = false;
    results = [];
    lanResponse = Promise.withResolvers();
    TestBed.configureTestingModule({
      providers: [
        { provide: ElementRef, useValue: { nativeElement: page } },
        { provide: HomeConnection, useValue: connection },
        { provide: DeviceProbe, useValue: { findState: () => lanResponse.promise } },
        {
          provide: DeviceMqttService,
          useValue: { whatsMyStatus: () => isOnlineAtBroker, unsafePublish: () => undefined },
        },
      ],
    });
    // The function injects its services and attaches its page listeners during this call, so the
    // page event has to follow it.
    test = TestBed.runInInjectionContext(reachabilityTest);
    page.dispatchEvent(new Event('ionViewWillEnter'));
  });
  afterEach(() => vi.useRealTimers());

  const start = () => test.start('blaster', info, (isReachable) => results.push(isReachable));
  const report = (device_id: string, status: number) =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, status, data: {} });

  it('ignores messages of other devices and of offline ones', () => {
    start();
    report('other', 1);
    report('blaster', 2);
    expect([results, test.busy()]).toEqual([[], true]);
    // Status 3 counts as online just like 1. This first hit also replaces the message handler, so
    // the next report adds no second true.
    report('blaster', 3);
    report('blaster', 1);
    expect([results, test.busy()]).toEqual([[true], false]);
  });

  it('accepts the status at the broker as well as a response on the LAN', async () => {
    isOnlineAtBroker = true;
    start();
    // The known status ends the test inside `start`, before the timer and the LAN search begin, so
    // nothing has to be awaited.
    expect(results).toEqual([true]);
    isOnlineAtBroker = false;
    start();
    lanResponse.resolve({});
    await vi.advanceTimersByTimeAsync(0);
    expect(results).toEqual([true, true]);
  });

  it('ends after 20 s and ignores later responses', async () => {
    start();
    await vi.advanceTimersByTimeAsync(19_999);
    expect(results).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    lanResponse.resolve({});
    await vi.advanceTimersByTimeAsync(0);
    expect(results).toEqual([false]);
  });

  it('is cancelled when its page is left', async () => {
    start();
    page.dispatchEvent(new Event('ionViewDidLeave'));
    lanResponse.resolve({});
    // Leaving gives no result, not even false. The 30 s go past the limit of 20 s, so a timer that
    // was still running would show up as [false].
    await vi.advanceTimersByTimeAsync(30_000);
    expect([results, test.busy()]).toEqual([[], false]);
  });
});
