/*
 * Drives the outage with fake timers and a signal for the broker's state, and counts
 * `REFRESH_DEVICES` events as loads.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { BrokerOutage } from './broker-outage';

it('loads the devices every minute while the broker is unreachable', () => {
  vi.useFakeTimers();
  localStorage.setItem('wubo_internet', 'online');
  const isClosed = signal(true);
  vi.spyOn(TestBed.inject(DeviceMqttService), 'mqttClosed').mockImplementation(() => isClosed());
  const load = vi.fn();
  TestBed.inject(EventsService).subscribe('REFRESH_DEVICES', load);
  const outage = TestBed.inject(BrokerOutage);
  const loadsAfter = (seconds: number) => {
    // Runs the effect, which starts or clears the timers, before the clock moves.
    TestBed.tick();
    vi.advanceTimersByTime(seconds * 1000);
    return load.mock.calls.length;
  };
  expect(loadsAfter(2), 'it may still connect').toBe(0);
  expect(loadsAfter(2)).toBe(1);
  // The interval counts from the start of the outage, not from the first load: by 124 seconds it
  // has fired at 60 and 120.
  expect(loadsAfter(120)).toBe(3);
  outage.reload();
  expect(loadsAfter(0), 'the user asks for it').toBe(4);
  isClosed.set(false);
  expect(loadsAfter(300)).toBe(4);
  outage.reload();
  expect(loadsAfter(0), 'the devices report again').toBe(4);
  vi.useRealTimers();
});
