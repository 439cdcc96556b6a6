import { averageOf, readSensors } from './sensors';

describe('readSensors', () => {
  const cases: [list: string, value: unknown, readings: object][] = [
    ['temphumid', '21.46,48', { temp: 21.46, hum: 48 }],
    ['temphumid', '55,40', { hum: 40 }],
    ['temphumid', '0,0', {}],
    ['temp', '0', {}],
    ['temp', 25, { temp: 25 }],
    ['humidity', 'wet', {}],
    ['gas', '350', { gas: 'not_detected' }],
    ['gas', 351, { gas: 'detected' }],
    ['gas', '0', { gas: 'not_detected' }],
    ['mot', '0', { mot: 'not_detected' }],
    ['mot', '1', { mot: 'detected' }],
    ['lux', '512', { lux: 50 }],
    ['dust', 100, { dust: 9 }],
    ['dust', '', {}],
    ['dust', 0, {}],
    ['dust', '0', { dust: 0 }],
    ['lux', 'bright', {}],
    ['mot', {}, {}],
    ['door', '1', {}],
  ];
  it.each(cases)('reads %s %j as %j', (list, v, expected) => {
    const readings = readSensors({ [list]: [{ v: v as string }] }, 7);
    const timed = Object.entries(expected).map(([key, val]) => [key, { val, ts: 7 }]);
    expect(readings).toEqual(Object.fromEntries(timed));
  });

  it('takes the last usable value of a list', () => {
    const gas = [{ v: '20' }, { v: '400' }, { v: 'none' }];
    expect(readSensors({ gas }, 7).gas?.val).toBe('detected');
  });
});

it('averages whole degrees over the devices that measure them', () => {
  const devices = [readSensors({ temphumid: [{ v: '20.9,40' }] }, 0), readSensors({}, 0)];
  devices.push(readSensors({ temp: [{ v: '25' }] }, 0));
  expect([averageOf(devices, 'temp'), averageOf(devices, 'hum')]).toEqual([22.5, 40]);
  expect(averageOf([{}], 'temp')).toBeUndefined();
});
