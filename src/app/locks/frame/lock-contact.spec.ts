/*
 * Checks on a fake clock that contact with a silent lock is expected to be busy at 39 s and failed
 * at 40 s.
 */
import { TestBed } from '@angular/core/testing';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { lockContact } from './lock-contact';

it('takes a lock that says nothing for 40 s as one that refuses', async () => {
  // Has to come before the action, so that its deadline runs on the fake clock.
  vi.useFakeTimers();
  const find = async () => ({ lockData: 'data', lockMac: 'mac' });
  TestBed.configureTestingModule({ providers: [{ provide: LockFinder, useValue: { find } }] });
  const { moment, reach } = TestBed.runInInjectionContext(() => lockContact('ETTGL'));
  const reached = reach({ wd_id: 'lock' } as LockRecord, () => new Promise(() => undefined));
  await vi.advanceTimersByTimeAsync(39_000);
  expect(moment().at).toBe('busy');
  await vi.advanceTimersByTimeAsync(1000);
  // The code is the prefix followed by 103, the number of a refusal.
  expect(moment()).toMatchObject({ at: 'failed', failure: { code: 'ETTGL103' } });
  expect(await reached).toBeUndefined();
  vi.useRealTimers();
});
