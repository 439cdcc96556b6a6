/*
 * Checks attempts with a fake clock, where advancing the timers fires them and setting the system
 * time does not. The second way imitates a phone that sleeps: the clock moves on while timers
 * stand still. The handlers log their names, so the order of calls can be compared.
 */
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { timedAttempts } from './timed-attempt';

describe('timedAttempts', () => {
  let calls: string[];
  const log = (name: string) => () => void calls.push(name);
  // Gives the function that begins attempts; `start()()` begins one at once.
  const start = () => TestBed.runInInjectionContext(timedAttempts);
  beforeEach(() => {
    calls = [];
    vi.useFakeTimers();
  });
  afterEach(() => vi.useRealTimers());

  it('counts times from the start of the attempt', () => {
    const attempt = start()();
    vi.advanceTimersByTime(9_000);
    // Nine seconds have passed, so the timer is set for the remaining one second.
    attempt.after(10_000, log('late'));
    vi.advanceTimersByTime(999);
    expect(calls).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(calls).toEqual(['late']);
  });

  it('ignores timers and responses of an earlier attempt', () => {
    const begin = start();
    const first = begin();
    first.after(1_000, log('timeout'));
    const onResponse = first.ifCurrent(log('response'));
    const second = begin();
    vi.advanceTimersByTime(2_000);
    onResponse();
    expect(calls).toEqual([]);
    expect([first.isCurrent(), second.isCurrent()]).toEqual([false, true]);
  });

  it('runs overdue timers in order when the phone wakes up', () => {
    const attempt = start()();
    attempt.after(45_000, log('third'));
    // Due before the 45-second handler although added after it. Ending the attempt here empties
    // the timers, so `third` is skipped even though it is overdue as well.
    attempt.after(30_000, () => {
      calls.push('second');
      attempt.end();
    });
    attempt.after(10_000, log('first'));
    // Timers pause while the phone sleeps, the clock does not.
    vi.setSystemTime(Date.now() + 60_000);
    TestBed.inject(EventsService).publish('__resumed', {});
    expect(calls).toEqual(['first', 'second']);
    vi.advanceTimersByTime(60_000);
    expect(calls).toEqual(['first', 'second']);
  });

  it('ignores a response that arrives after the phone has slept through the timeout', () => {
    const attempt = start()();
    attempt.after(10_000, () => {
      calls.push('timeout');
      attempt.end();
    });
    vi.setSystemTime(Date.now() + 60_000);
    // The wrapper runs overdue timers before it checks the attempt; the timeout therefore ends it
    // first, and the response is dropped.
    attempt.ifCurrent(log('response'))();
    expect(calls).toEqual(['timeout']);
  });

  it('ends when its page is destroyed', () => {
    start()().after(1_000, log('timeout'));
    // Destroys the injector in which the attempts were set up, and with it the current attempt.
    TestBed.resetTestingModule();
    vi.advanceTimersByTime(2_000);
    expect(calls).toEqual([]);
  });
});
