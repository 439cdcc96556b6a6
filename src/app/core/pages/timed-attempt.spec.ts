import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { timedAttempts } from './timed-attempt';

describe('timedAttempts', () => {
  let said: string[];
  const say = (word: string) => () => void said.push(word);
  const start = () => TestBed.runInInjectionContext(timedAttempts);
  beforeEach(() => {
    said = [];
    vi.useFakeTimers();
  });
  afterEach(() => vi.useRealTimers());

  it('counts limits from the start, whenever they are set', () => {
    const attempt = start()();
    vi.advanceTimersByTime(9_000);
    attempt.after(10_000, say('late'));
    vi.advanceTimersByTime(999);
    expect(said).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(said).toEqual(['late']);
  });

  it('hears nothing more of an attempt once the next one has begun', () => {
    const begin = start();
    const first = begin();
    first.after(1_000, say('limit'));
    const answer = first.ifCurrent(say('answer'));
    const second = begin();
    vi.advanceTimersByTime(2_000);
    answer();
    expect(said).toEqual([]);
    expect([first.isCurrent(), second.isCurrent()]).toEqual([false, true]);
  });

  it('lets what fell due in its sleep happen when the phone wakes, in order', () => {
    const attempt = start()();
    attempt.after(45_000, say('third'));
    attempt.after(30_000, () => {
      said.push('second');
      attempt.end();
    });
    attempt.after(10_000, say('first'));
    // Timers stand still in a sleeping phone, the clock does not.
    vi.setSystemTime(Date.now() + 60_000);
    TestBed.inject(EventsService).publish('__resumed', {});
    expect(said).toEqual(['first', 'second']);
    vi.advanceTimersByTime(60_000);
    expect(said).toEqual(['first', 'second']);
  });

  it('ends with its page', () => {
    start()().after(1_000, say('limit'));
    TestBed.resetTestingModule();
    vi.advanceTimersByTime(2_000);
    expect(said).toEqual([]);
  });
});
