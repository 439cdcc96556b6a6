/*
 * Checks when `LightSetting` sends a choice and which value it shows as responses and reports
 * arrive in different orders. The tests drive the debounce with fake timers and answer each
 * command by hand through `sent`.
 */
import { Err, Ok } from '../core/model/http-error';
import { LightSetting } from './light-setting';

/**
 * Keeps the callbacks of every command, so a test can answer late, out of order or not at all.
 */
let sent: { value: string; agree: Ok<unknown>; refuse: Err }[];

const colour = () =>
  new LightSetting(
    'white',
    (value, agree, refuse) => void sent.push({ value, agree, refuse }),
    700,
  );
const values = () => sent.map(({ value }) => value);

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
});
afterEach(() => vi.useRealTimers());

it('sends a choice after the debounce, without waiting for older responses', () => {
  const setting = colour();
  for (const value of ['red', 'orange', 'yellow']) {
    setting.choose(value);
    vi.advanceTimersByTime(600);
  }
  // Each choice restarts the 700 ms, and only 600 have passed since "yellow"; the next 100 send
  // it, and "red" and "orange" are skipped.
  expect(values()).toEqual([]);
  vi.advanceTimersByTime(100);
  setting.choose('green');
  vi.advanceTimersByTime(700);
  expect(values()).toEqual(['yellow', 'green']);
  // Responses to the older value do not affect the newer one.
  sent[0]!.refuse({ status: 424 });
  expect(setting.value()).toBe('green');
  vi.advanceTimersByTime(60_000);
  expect(values()).toEqual(['yellow', 'green']);
});

it('reverts a refused choice to the last accepted one', () => {
  const setting = colour();
  for (const value of ['red', 'blue']) {
    setting.choose(value);
    setting.flush();
  }
  // The late acceptance makes "red" the value to return to, but "blue" stays visible because it is
  // the latest command.
  sent[0]!.agree({});
  expect(setting.value()).toBe('blue');
  sent[1]!.refuse({ status: 424 });
  expect(setting.value()).toBe('red');
});

it('shows reports without sending them back, but not while a choice is pending', () => {
  const setting = colour();
  setting.applyReport('blue');
  expect(setting.value()).toBe('blue');
  setting.choose('red');
  // Remembered but not shown, since "red" still waits for its debounce; the refusal below then
  // reveals it.
  setting.applyReport('green');
  expect(setting.value()).toBe('red');
  vi.advanceTimersByTime(700);
  expect(values()).toEqual(['red']);
  sent[0]!.refuse({ status: 424 });
  expect(setting.value()).toBe('green');
});

it('shows a choice until its command has ended, and without a response until the next report', () => {
  const setting = colour();
  setting.choose('red');
  setting.flush();
  // Status 0 means no response, so the light may have applied "red" and nothing is reverted.
  sent[0]!.refuse({ status: 0 });
  expect(setting.value()).toBe('red');
  setting.applyReport('white');
  expect(setting.value()).toBe('white');
  setting.choose('blue');
  setting.flush();
  setting.applyReport('navy');
  // Waiting has no time limit of its own; only the end of the command reveals "navy", which was
  // reported after "blue" had been sent.
  vi.advanceTimersByTime(8000);
  expect(setting.value()).toBe('blue');
  sent[1]!.refuse({ status: 0 });
  expect(setting.value()).toBe('navy');
});
