import { ThermostatKey, ThermostatState, toCommand } from './thermostat';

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
