/*
 * Plays courses of events against a sender and compares the order in which its promise and its
 * late callback report. A course is a list of named steps, each of which answers the request,
 * moves the fake clock, publishes a device message or destroys the caller. All steps work on the
 * shared `requests` and `outcomes`, which are renewed before each test. Courses run once with the
 * default behaviour and, for a closed page, once with `answerAfterDestroy`. After each course no
 * timer may be left.
 */
import { createEnvironmentInjector, EnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { DeviceMessage } from '../model/device-message';
import { Err, Ok } from '../model/http-error';
import { matchEvent, matchOnline, Setting, settingSender } from './setting-sender';

describe('settingSender', () => {
  const timeoutMs = 20_000;
  let caller: EnvironmentInjector;
  let send: ReturnType<typeof settingSender>;
  /** Requests without a response yet. */
  let requests: { ok: Ok; err: Err }[];
  let outcomes: unknown[];

  // The caller gets an injector of its own, so that a course can destroy it while the services of
  // the test bed live on. The sender is created in its context because it injects the `DestroyRef`
  // whose end it watches.
  beforeEach(() => {
    vi.useFakeTimers();
    requests = [];
    outcomes = [];
    caller = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    send = caller.runInContext(settingSender);
  });
  afterEach(() => vi.useRealTimers());

  // Both ways of answering write to `outcomes`: the promise adds its `end`, and the callback adds
  // "late". A course that times out and is then confirmed therefore gives "timedOut", "late".
  function configure(more: Partial<Setting<unknown>> = {}) {
    void send<unknown>({
      device: 'lamp',
      confirmation: matchEvent('CFG_RCVD', 1),
      timeoutMs,
      send: (ok, err) => requests.push({ ok, err }),
      onLateConfirmation: () => outcomes.push('late'),
      ...more,
    }).then(({ end }) => outcomes.push(end));
  }
  const report = (message: object, device_id = 'lamp') =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, ...message } as DeviceMessage);
  // Responses go to the newest request. After "next setting" they answer the second one, and the
  // first stays as it was.
  const steps = {
    accepted: () => requests.at(-1)!.ok({}),
    refused: () => requests.at(-1)!.err({ status: 500 }),
    'response lost': () => requests.at(-1)!.err({ status: 0 }),
    'just before the timeout': () => vi.advanceTimersByTime(timeoutMs - 1),
    timeout: () => vi.advanceTimersByTime(timeoutMs),
    confirmed: () => report({ ev: { name: 'CFG_RCVD', val: '1' } }),
    'confirmed by a number': () => report({ ev: { name: 'CFG_RCVD', val: 1 } }),
    'confirmed by another device': () => report({ ev: { name: 'CFG_RCVD', val: '1' } }, 'fan'),
    'other events': () => {
      // None of these may confirm the setting: a wrong value, a wrong name, an `ev` that is text
      // instead of an object, and a message without `ev`.
      report({ ev: { name: 'CFG_RCVD', val: '0' } });
      report({ ev: { name: 'LOCK_OP', val: '1' } });
      report({ ev: 'CFG_RCVD', val: '1' });
      report({ status: 1, data: {} });
    },
    'next setting': () => configure(),
    'page closed': () => caller.destroy(),
  };
  // In the course with "next setting", the second setting ends the late subscription of the first.
  // The confirmation then counts once, as "confirmed", and no "late" appears.
  const courses: [course: (keyof typeof steps)[], outcomes: string[]][] = [
    [['accepted', 'just before the timeout', 'confirmed', 'timeout', 'confirmed'], ['confirmed']],
    [['confirmed by a number', 'accepted', 'timeout'], ['confirmed']],
    [['confirmed', 'refused'], ['confirmed']],
    // The timeout starts with the response.
    [['timeout', 'accepted', 'just before the timeout', 'confirmed'], ['confirmed']],
    [['accepted', 'confirmed by another device', 'other events', 'timeout'], ['timedOut']],
    [
      ['accepted', 'timeout', 'confirmed', 'confirmed'],
      ['timedOut', 'late'],
    ],
    [['refused', 'timeout'], ['refused']],
    // The confirmation belongs to somebody else's setting.
    [['refused', 'confirmed'], ['refused']],
    [
      ['response lost', 'confirmed'],
      ['refused', 'late'],
    ],
    [
      ['accepted', 'timeout', 'next setting', 'confirmed', 'accepted', 'timeout'],
      ['timedOut', 'confirmed'],
    ],
    [['page closed', 'accepted', 'timeout', 'confirmed'], []],
    [['accepted', 'timeout', 'page closed', 'confirmed'], ['timedOut']],
  ];
  const run = async (course: (keyof typeof steps)[]) => {
    configure();
    for (const step of course) {
      steps[step]();
      // Lets the promise callbacks run before the next step. Otherwise "late", which is added
      // synchronously, could come before the "timedOut" that preceded it.
      await vi.advanceTimersByTimeAsync(0);
    }
  };
  it.each(courses)('%j ends as %j', async (course, expected) => {
    await run(course);
    expect(outcomes).toEqual(expected);
    // A course that timed out without a later confirmation still listens for one; only destroying
    // the caller ends that.
    if (!course.includes('page closed')) caller.destroy();
    expect(vi.getTimerCount()).toBe(0);
    expect(TestBed.inject(EventsService).publish('_mqt', {})).toBeNull();
  });

  // A setting that still waits outlives the page here, but late confirmations do not. In the
  // second course the timeout comes after the page was closed, so the sender stops at once instead
  // of listening on.
  const closed: typeof courses = [
    [['accepted', 'page closed', 'confirmed', 'timeout'], ['confirmed']],
    [['page closed', 'accepted', 'timeout', 'confirmed'], ['timedOut']],
    [['accepted', 'timeout', 'page closed', 'confirmed'], ['timedOut']],
  ];
  it.each(closed)('%j ends as %j with `answerAfterDestroy`', async (course, expected) => {
    send = caller.runInContext(() => settingSender({ answerAfterDestroy: true }));
    await run(course);
    expect(outcomes).toEqual(expected);
    expect(vi.getTimerCount()).toBe(0);
    expect(TestBed.inject(EventsService).publish('_mqt', {})).toBeNull();
  });

  it('returns the confirmation of each device', async () => {
    const secrets = ['a', 'b'].map((device) =>
      send({
        device,
        confirmation: matchEvent('SMC_S', `hash-${device}`),
        timeoutMs,
        send: (ok) => ok({}),
      }),
    );
    const found = send({
      device: 'new',
      confirmation: matchOnline,
      timeoutMs,
      send: (ok) => ok({}),
    });
    // Device b reports the value that a waits for. Neither promise may take it: a ignores messages
    // of other devices, and b waits for another value.
    report({ ev: { name: 'SMC_S', val: 'hash-a', cs: 'stranger' } }, 'b');
    report({ ev: { name: 'SMC_S', val: 'hash-b', cs: 'B' } }, 'b');
    report({ ev: { name: 'SMC_S', val: 'hash-a', cs: 'A' } }, 'a');
    // An even status does not count as online, so only the following 3 confirms the setting.
    report({ status: 2, data: {} }, 'new');
    report({ status: 3, data: {} }, 'new');
    expect(await Promise.all(secrets)).toMatchObject([
      { confirmation: { cs: 'A' } },
      { confirmation: { cs: 'B' } },
    ]);
    expect(await found).toEqual({ end: 'confirmed', confirmation: true });
  });
});
