/*
 * Checks the step of the keys, including the wrap to the first mode or speed, and the counting of
 * quick taps while reports lag behind.
 */
import { Write } from '../core/rest/write';
import { CommandedSettings, ThermostatKey, ThermostatState, toCommand } from './thermostat';

it.each<[ThermostatKey, ThermostatState, object | undefined]>([
  ['warmer', { t: 21 }, { act: 2, val: 21.5 }],
  ['cooler', { t: 21 }, { act: 2, val: 20.5 }],
  ['cooler', {}, undefined],
  ['mode', { m: 2 }, { act: 3, val: 0 }],
  ['fan', { f: 2 }, { act: 4, val: 3 }],
  ['fan', { f: 3 }, { act: 4, val: 0 }],
])('the key "%s" at %o sends %o', (key, state, command) => {
  expect(toCommand(state, key)).toEqual(command);
});

// The taps are 250 ms apart, so with 400 or 900 ms the next tap comes before the report of the
// last one.
it.each([50, 400, 900])(
  '"Warmer" four times is four steps when reports take %i ms',
  async (reportMs) => {
    vi.useFakeTimers();
    const commanded = new CommandedSettings();
    let state: ThermostatState = { t: 20 };
    for (let tap = 0; tap < 4; tap++) {
      const { act, val } = toCommand(commanded.applyTo(state), 'warmer')!;
      const write = new Write(9000);
      // Set by hand because `onReport` does not count a report as a match for an unsent command.
      write.sentMs = performance.now();
      const { accept } = commanded.add(act, val, write);
      setTimeout(accept, 100);
      setTimeout(() => {
        state = { t: val };
        commanded.onReport(state);
      }, reportMs);
      await vi.advanceTimersByTimeAsync(250);
    }
    // Lets the last reports arrive before a foreign value is reported.
    await vi.advanceTimersByTimeAsync(3000);
    // Set at the thermostat itself.
    commanded.onReport({ t: 18 });
    vi.useRealTimers();
    expect([state, commanded.applyTo({ t: 18 })]).toEqual([{ t: 22 }, { t: 18 }]);
  },
);
