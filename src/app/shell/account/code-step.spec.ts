/*
 * Checks how long a stored code request can be resumed and what remains of a sign-up after its
 * page closes.
 */
import { TestBed } from '@angular/core/testing';
import { LocalService } from '../../core/storage/local.service';
import { CodeStep } from './code-step';

describe('CodeStep', () => {
  const signUp = { name: 'Zoë', email: 'z', phone: '9', password: 'garden', country: 'India' };
  const request = { ...signUp, timezone: 'Asia/Kolkata', request_id: 'R' };

  afterEach(() => vi.useRealTimers());

  it('opens at a start within 15 minutes; then its data is deleted', () => {
    // Faking the date is enough, as the age is worked out from `Date.now()` without timers.
    vi.useFakeTimers({ toFake: ['Date'], now: 0 });
    const step = TestBed.inject(CodeStep);
    expect(step.findPageAtStart()).toBeUndefined();
    step.start('SignupPage', request);
    vi.setSystemTime(14 * 60_000);
    expect(step.findPageAtStart()).toBe('SignupPage');
    // A partial match, because the page and the start time are stored along with the request.
    expect(step.find('SignupPage')).toMatchObject(request);
    // The code was sent again.
    step.renew('SignupPage');
    // That is 14 minutes after the renewal.
    vi.setSystemTime(28 * 60_000);
    expect(step.findPageAtStart()).toBe('SignupPage');
    // Exactly 15 minutes after it, which already counts as too old.
    vi.setSystemTime(29 * 60_000);
    expect(step.findPageAtStart()).toBeUndefined();
    expect(TestBed.inject(LocalService).getTemp()).toBe('');
  });

  it('keeps no password when the user leaves a sign-up', () => {
    const step = TestBed.inject(CodeStep);
    step.start('SignupPage', request);
    step.end('SignupPage');
    expect(step.findPageAtStart()).toBeUndefined();
    expect(step.readForm()).toEqual({ name: 'Zoë', email: 'z', phone: '9' });
  });
});
