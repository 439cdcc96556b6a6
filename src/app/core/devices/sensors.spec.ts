/*
 * Checks two steps in a row: raw lists of a device report become measurements, and the
 * measurements of several devices become one value for a room. The first part reads one list at a
 * time and compares the whole result, so a surplus reading fails too. The second part builds its
 * devices with `readSensors` itself, so it relies on the parsing tested above.
 */
import { readSensors, combineMeasurements, sensorKinds, SensorKey } from './sensors';

describe('readSensors', () => {
  // The text "0" is a dust value while the number 0 is none. An object is skipped before parsing,
  // or motion would count it as detected because it differs from "0".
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
  it.each(cases)('parses %s %j as %j', (list, v, expected) => {
    const readings = readSensors({ [list]: [{ v: v as string }] }, 7);
    const timed = Object.entries(expected).map(([key, val]) => [key, { val, ts: 7 }]);
    expect(readings).toEqual(Object.fromEntries(timed));
  });

  it('takes the last valid value of a list', () => {
    // The last entry is not a number, so it must not replace the alarm from 400.
    const gas = [{ v: '20' }, { v: '400' }, { v: 'none' }];
    expect(readSensors({ gas }, 7).gas?.val).toBe('detected');
  });
});

describe('combineMeasurements', () => {
  const kindOf = (key: SensorKey) => sensorKinds.find((kind) => kind.key === key)!;
  // Whole degrees give (20 + 25) / 2 = 22.5; the device without readings does not count in the
  // divisor. The gas alarm wins although a later report has none.
  const devices = [
    readSensors({ temphumid: [{ v: '20.9,40' }], gas: [{ v: '400' }], lux: [{ v: '512' }] }, 1),
    readSensors({}, 2),
    readSensors({ temp: [{ v: '25' }], gas: [{ v: '100' }], lux: [{ v: '256' }] }, 3),
  ];
  it.each<[SensorKey, number | string | undefined, why: string]>([
    ['temp', 22.5, 'the average of whole degrees'],
    ['hum', 40, 'the only value'],
    ['gas', 'detected', 'any alarm counts'],
    ['lux', 25, 'the latest value'],
    ['mot', undefined, 'no sensor'],
  ])('combines %s to %j: %s', (key, value) =>
    expect(combineMeasurements(devices, kindOf(key))).toBe(value),
  );
});
