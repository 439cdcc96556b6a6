/*
 * Checks that an action on a lock fails once its time is up, and that each action gets the access
 * data of that moment. LockFinder and ShownLock are stubbed, so no device or home is needed.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LockFinder } from '../../core/locks/lock-finder';
import { lockConnection } from './lock-connection';
import { ShownLock } from './shown-lock';

describe('lockConnection', () => {
  let lockData: string;
  const contact = () => TestBed.runInInjectionContext(() => lockConnection('ETTGL'));

  beforeEach(() => {
    lockData = 'old';
    // Reads the outer variable at each call, so a test can change the access data between two
    // actions.
    const find = async () => ({ lockData, lockMac: 'mac' });
    const shown = { record: signal({ wd_id: 'lock' }) };
    TestBed.configureTestingModule({
      providers: [
        { provide: LockFinder, useValue: { find } },
        { provide: ShownLock, useValue: shown },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  it('fails when a lock does not respond for 40 s', async () => {
    vi.useFakeTimers();
    const { state, runWithProgress } = contact();
    // This promise never settles, so only the deadline of 40,000 ms can end the wait: 39,000 ms
    // leave it busy, and 1000 more reach the limit.
    const reached = runWithProgress(() => new Promise(() => undefined));
    await vi.advanceTimersByTimeAsync(39_000);
    expect(state().phase).toBe('busy');
    await vi.advanceTimersByTimeAsync(1000);
    expect(state()).toMatchObject({ phase: 'failed', failure: { code: 'ETTGL103' } });
    expect(await reached).toBeUndefined();
  });

  it('looks up the access data each time, as another phone may have changed them', async () => {
    const { run, runWithProgress } = contact();
    await runWithProgress(async () => undefined);
    lockData = 'new';
    expect(await run(async (...access) => access)).toEqual(['new', 'mac']);
  });
});
