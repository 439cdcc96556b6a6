import { normaliseVals } from '../utils/values';
import { DeviceData } from '../model/device-message';

export type SensorKey = 'temp' | 'hum' | 'mot' | 'lux' | 'gas' | 'dust';

/** What a sensor said last: a number, or for motion and gas whether there is any. */
export interface Measurement {
  val: number | 'detected' | 'not_detected';
  /** When it came, in milliseconds. */
  ts: number;
}
export type Measurements = Partial<Record<SensorKey, Measurement>>;

export interface SensorKind {
  /** A key of the dictionary. */
  name: string;
  key: SensorKey;
  units?: string;
  /** The cloud keeps no day history of it. */
  stats?: false;
  /** What several sensors of a room say as one; unless set, the one that spoke last counts. */
  combineAs?: 'average' | 'anyDetects';
}

/** The kinds of sensors in the order of their tiles. */
export const sensorKinds: SensorKind[] = [
  { name: 'Sensor.temperature', key: 'temp', combineAs: 'average' },
  { name: 'Sensor.humidity', key: 'hum', units: '%', combineAs: 'average' },
  { name: 'Sensor.motion', key: 'mot', stats: false, combineAs: 'anyDetects' },
  { name: 'Sensor.light', key: 'lux' },
  { name: 'Sensor.gas', key: 'gas', combineAs: 'anyDetects' },
  { name: 'Sensor.dust', key: 'dust', stats: false },
];

const gasThreshold = 350;
const fullScale = 1024;

/** Zero is what a sensor says that has not measured yet. */
const undefinedIfZero = (value: unknown) => (Math.trunc(Number(value)) ? Number(value) : undefined);
/** Light and dust in per cent of what their sensors can tell. */
export const percentOfScale = (value: string | number) =>
  isNaN(Number(value)) ? undefined : normaliseVals(value, 1, fullScale);
const detection = (is: boolean) => (is ? 'detected' : 'not_detected');

type ParsedValues = Partial<Record<SensorKey, Measurement['val'] | undefined>>;

/** How the values of each list in a report are read. */
const parsers: Record<string, (value: string) => ParsedValues> = {
  temphumid(value) {
    const [temp, hum] = value.split(',').map(Number);
    return { temp: temp! > 0 && temp! < 50 ? temp : undefined, hum: undefinedIfZero(hum) };
  },
  temp: (value) => ({ temp: undefinedIfZero(value) }),
  humidity: (value) => ({ hum: undefinedIfZero(value) }),
  // Here zero counts: an alarm must end when the gas is gone.
  gas: (value) => ({
    gas: isNaN(Number(value)) ? undefined : detection(Number(value) > gasThreshold),
  }),
  mot: (value) => ({ mot: detection(value !== '0') }),
  lux: (value) => ({ lux: percentOfScale(value) }),
  dust: (value) => ({ dust: percentOfScale(value) }),
};

/** Their number 0 says that nothing was measured, the text "0" that there was nothing. */
const zeroMeansNoValue = ['lux', 'dust'];

/** The sensor values in a device's report; what cannot be used is left out. */
export function readSensors(sns: NonNullable<DeviceData['sns']>, ts: number): Measurements {
  const measured: Measurements = {};
  for (const [list, rule] of Object.entries(parsers)) {
    for (const { v } of sns[list] ?? []) {
      if (v === undefined || v === '' || typeof v === 'object') continue;
      if (v === 0 && zeroMeansNoValue.includes(list)) continue;
      for (const [key, val] of Object.entries(rule(String(v))))
        if (val !== undefined) measured[key as SensorKey] = { val, ts };
    }
  }
  return measured;
}

/** What the devices of a room measure, taken together; undefined when none of them does. */
export function combineMeasurements(
  devices: readonly Measurements[],
  { key, combineAs: inRoom }: SensorKind,
): Measurement['val'] | undefined {
  const all = devices.flatMap((measured) => measured[key] ?? []);
  if (!all.length) return undefined;
  if (inRoom === 'average')
    return all.reduce((sum, { val }) => sum + Math.trunc(+val), 0) / all.length;
  // That one sensor has found nothing does not silence another one.
  if (inRoom === 'anyDetects' && all.some(({ val }) => val === 'detected')) return 'detected';
  return all.reduce((one, other) => (other.ts >= one.ts ? other : one)).val;
}

/** Infrared stands among the capabilities, but is none of the sensors. */
export const hasSensors = (capability: Record<string, boolean> = {}) =>
  Object.entries(capability).some(([sensor, has]) => has && sensor !== 'IR');
