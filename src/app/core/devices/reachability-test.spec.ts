import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';
import { reachabilityTest } from './reachability-test';

const info = { device_id: 'blaster', wifi_local_name: 'blaster.local' };

describe('reachTest', () => {
  const page = document.createElement('div');
  const connection = { open: vi.fn(), subscribeDevices: vi.fn() };
  let isKnown = false;
  let answerAtHome: PromiseWithResolvers<unknown>;
  let ended: boolean[];
  let test: ReturnType<typeof reachabilityTest>;

  beforeEach(() => {
    vi.useFakeTimers();
    isKnown = false;
    ended = [];
    answerAtHome = Promise.withResolvers();
    TestBed.configureTestingModule({
      providers: [
        { provide: ElementRef, useValue: { nativeElement: page } },
        { provide: HomeConnection, useValue: connection },
        { provide: DeviceProbe, useValue: { findState: () => answerAtHome.promise } },
        {
          provide: DeviceMqttService,
          useValue: { whatsMyStatus: () => isKnown, unsafePublish: () => undefined },
        },
      ],
    });
    test = TestBed.runInInjectionContext(reachabilityTest);
    page.dispatchEvent(new Event('ionViewWillEnter'));
  });
  afterEach(() => vi.useRealTimers());

  const start = () => test.start('blaster', info, (answers) => ended.push(answers));
  const report = (device_id: string, status: number) =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, status, data: {} });

  it('takes only signs of life of the device itself', () => {
    start();
    report('other', 1);
    report('blaster', 2);
    expect([ended, test.busy()]).toEqual([[], true]);
    report('blaster', 3);
    report('blaster', 1);
    expect([ended, test.busy()]).toEqual([[true], false]);
  });

  it('is content with what the broker knows, or with an answer at home', async () => {
    isKnown = true;
    start();
    expect(ended).toEqual([true]);
    isKnown = false;
    start();
    answerAtHome.resolve({});
    await vi.advanceTimersByTimeAsync(0);
    expect(ended).toEqual([true, true]);
  });

  it('ends after 20 s, for good', async () => {
    start();
    await vi.advanceTimersByTimeAsync(19_999);
    expect(ended).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    answerAtHome.resolve({});
    await vi.advanceTimersByTimeAsync(0);
    expect(ended).toEqual([false]);
  });

  it('tells nothing any more when its page was left', async () => {
    start();
    page.dispatchEvent(new Event('ionViewDidLeave'));
    answerAtHome.resolve({});
    await vi.advanceTimersByTimeAsync(30_000);
    expect([ended, test.busy()]).toEqual([[], false]);
  });
});
