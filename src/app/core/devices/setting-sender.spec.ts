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
  /** What the requests are still to be answered with, and what the caller learned. */
  let requests: { ok: Ok; err: Err }[];
  let learned: unknown[];

  beforeEach(() => {
    vi.useFakeTimers();
    [requests, learned] = [[], []];
    caller = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    send = caller.runInContext(settingSender);
  });
  afterEach(() => vi.useRealTimers());

  function configure(more: Partial<Setting<unknown>> = {}) {
    void send<unknown>({
      device: 'lamp',
      confirmation: matchEvent('CFG_RCVD', 1),
      timeoutMs,
      send: (ok, err) => requests.push({ ok, err }),
      onLateConfirmation: () => learned.push('late'),
      ...more,
    }).then(({ end }) => learned.push(end));
  }
  const says = (message: object, device_id = 'lamp') =>
    TestBed.inject(EventsService).publish('_mqt', { device_id, ...message } as DeviceMessage);
  const steps = {
    agreed: () => requests.at(-1)!.ok({}),
    refused: () => requests.at(-1)!.err({ status: 500 }),
    'answer lost': () => requests.at(-1)!.err({ status: 0 }),
    almost: () => vi.advanceTimersByTime(timeoutMs - 1),
    limit: () => vi.advanceTimersByTime(timeoutMs),
    word: () => says({ ev: { name: 'CFG_RCVD', val: '1' } }),
    'word as a number': () => says({ ev: { name: 'CFG_RCVD', val: 1 } }),
    'another device': () => says({ ev: { name: 'CFG_RCVD', val: '1' } }, 'fan'),
    'other words': () => {
      says({ ev: { name: 'CFG_RCVD', val: '0' } });
      says({ ev: { name: 'LOCK_OP', val: '1' } });
      says({ ev: 'CFG_RCVD', val: '1' });
      says({ status: 1, data: {} });
    },
    again: () => configure(),
    'the page closes': () => caller.destroy(),
  };
  const courses: [course: (keyof typeof steps)[], learned: string[]][] = [
    [['agreed', 'almost', 'word', 'limit', 'word'], ['confirmed']],
    [['word as a number', 'agreed', 'limit'], ['confirmed']],
    [['word', 'refused'], ['confirmed']],
    // The limit counts from the cloud's answer.
    [['limit', 'agreed', 'almost', 'word'], ['confirmed']],
    [['agreed', 'another device', 'other words', 'limit'], ['timedOut']],
    [
      ['agreed', 'limit', 'word', 'word'],
      ['timedOut', 'late'],
    ],
    [['refused', 'limit'], ['refused']],
    // Somebody else has sent something.
    [['refused', 'word'], ['refused']],
    [
      ['answer lost', 'word'],
      ['refused', 'late'],
    ],
    [
      ['agreed', 'limit', 'again', 'word', 'agreed', 'limit'],
      ['timedOut', 'confirmed'],
    ],
    [['the page closes', 'agreed', 'limit', 'word'], []],
    [['agreed', 'limit', 'the page closes', 'word'], ['timedOut']],
  ];
  const take = async (course: (keyof typeof steps)[]) => {
    configure();
    for (const step of course) {
      steps[step]();
      await vi.advanceTimersByTimeAsync(0);
    }
  };
  it.each(courses)('%j ends as %j', async (course, expected) => {
    await take(course);
    expect(learned).toEqual(expected);
    if (!course.includes('the page closes')) caller.destroy();
    expect(vi.getTimerCount()).toBe(0);
    expect(TestBed.inject(EventsService).publish('_mqt', {})).toBeNull();
  });

  const closed: typeof courses = [
    [['agreed', 'the page closes', 'word', 'limit'], ['confirmed']],
    [['the page closes', 'agreed', 'limit', 'word'], ['timedOut']],
    [['agreed', 'limit', 'the page closes', 'word'], ['timedOut']],
  ];
  it.each(closed)('%j ends as %j for who always wants to know', async (course, expected) => {
    send = caller.runInContext(() => settingSender({ always: true }));
    await take(course);
    expect(learned).toEqual(expected);
    expect(vi.getTimerCount()).toBe(0);
    expect(TestBed.inject(EventsService).publish('_mqt', {})).toBeNull();
  });

  it('tells what the device said: each of several devices its own secret, and a new one that it is there', async () => {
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
    says({ ev: { name: 'SMC_S', val: 'hash-a', cs: 'stranger' } }, 'b');
    says({ ev: { name: 'SMC_S', val: 'hash-b', cs: 'B' } }, 'b');
    says({ ev: { name: 'SMC_S', val: 'hash-a', cs: 'A' } }, 'a');
    says({ status: 2, data: {} }, 'new');
    says({ status: 3, data: {} }, 'new');
    const said = await Promise.all(secrets);
    expect(said).toMatchObject([{ word: { cs: 'A' } }, { word: { cs: 'B' } }]);
    expect(await found).toEqual({ end: 'confirmed', word: true });
  });
});
