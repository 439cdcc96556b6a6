/*
 * Checks when a setting sends a choice and which value it shows, using fake timers and a sender
 * that records values and keeps the latest callbacks. A test plays the light by calling agree or
 * refuse, which stay idle until something has been sent.
 */
import { Err, Ok } from '../core/model/http-error';
import { Setting } from './setting';

let sent: string[];
let [agree, refuse]: [Ok<unknown>, Err] = [() => undefined, () => undefined];

const colour = () =>
  new Setting(
    'white',
    (value, ok, err) => {
      sent.push(value);
      [agree, refuse] = [ok, err];
    },
    700,
  );

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
});
afterEach(() => vi.useRealTimers());

it('sends what the finger rested on, and what came meanwhile when the light has answered', () => {
  const setting = colour();
  for (const value of ['red', 'orange', 'yellow']) {
    setting.choose(value);
    vi.advanceTimersByTime(600);
  }
  // Each choice restarts the 700 ms rest, so 600 ms after "yellow" nothing has left.
  expect(sent).toEqual([]);
  vi.advanceTimersByTime(100);
  setting.choose('green');
  vi.advanceTimersByTime(700);
  expect(sent).toEqual(['yellow']);
  // "green" has rested long enough but waits for this answer.
  agree({});
  expect(sent).toEqual(['yellow', 'green']);
});

it('shows reports without sending them back, but not over a choice on its way', () => {
  const setting = colour();
  setting.told('blue');
  expect(setting.value()).toBe('blue');
  setting.choose('red');
  setting.told('green');
  expect(setting.value()).toBe('red');
  vi.advanceTimersByTime(5000);
  expect(sent).toEqual(['red']);
  // The report of "green" was only remembered while "red" was pending; the refusal brings it out.
  refuse();
  expect(setting.value()).toBe('green');
});
