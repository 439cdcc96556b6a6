import { normaliseVals } from '../utils/values';
import { DeviceData } from '../model/device-message';

export type SensorKey = 'temp' | 'hum' | 'mot' | 'lux' | 'gas' | 'dust';

/** The last value of a sensor: a number, or for motion and gas whether it has detected any. */
export interface Measurement {
  val: number | 'detected' | 'not_detected';
  /** Timestamp of the report. */
  ts: number;
}
export type Measurements = Partial<Record<SensorKey, Measurement>>;

export interface SensorKind {
  /** A key of the dictionary. */
  name: string;
  key: SensorKey;
  units?: string;
  /** Set to false when the cloud keeps no history of its values. */
  stats?: false;
  /** How several sensors of a room become one value; by default the latest one is shown. */
  combineAs?: 'average' | 'anyDetects';
}

/** In the order of their tiles. */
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

/** Sensors send zero until their first measurement. */
const undefinedIfZero = (value: unknown) => (Math.trunc(Number(value)) ? Number(value) : undefined);
/** Light and dust are shown in per cent of the sensor's scale. */
export const percentOfScale = (value: string | number) =>
  isNaN(Number(value)) ? undefined : normaliseVals(value, 1, fullScale);
const detection = (isDetected: boolean) => (isDetected ? 'detected' : 'not_detected');

type ParsedValues = Partial<Record<SensorKey, Measurement['val'] | undefined>>;

/** By the name of the list in the report. */
const parsers: Record<string, (value: string) => ParsedValues> = {
  temphumid(value) {
    const [temp, hum] = value.split(',').map(Number);
    return { temp: temp! > 0 && temp! < 50 ? temp : undefined, hum: undefinedIfZero(hum) };
  },
  temp: (value) => ({ temp: undefinedIfZero(value) }),
  humidity: (value) => ({ hum: undefinedIfZero(value) }),
  // Zero is a valid value: it ends an alarm.
  gas: (value) => ({
    gas: isNaN(Number(value)) ? undefined : detection(Number(value) > gasThreshold),
  }),
  mot: (value) => ({ mot: detection(value !== '0') }),
  lux: (value) => ({ lux: percentOfScale(value) }),
  dust: (value) => ({ dust: percentOfScale(value) }),
};

/** For these the number 0 means no measurement, but the text "0" is a value. */
const zeroMeansNoValue = ['lux', 'dust'];

/** Parses the sensor data of a report, leaving out invalid values. */
export function readSensors(sns: NonNullable<DeviceData['sns']>, ts: number): Measurements {
  const measurements: Measurements = {};
  for (const [list, parse] of Object.entries(parsers)) {
    for (const { v } of sns[list] ?? []) {
      if (v === undefined || v === '' || typeof v === 'object') continue;
      if (v === 0 && zeroMeansNoValue.includes(list)) continue;
      for (const [key, val] of Object.entries(parse(String(v))))
        if (val !== undefined) measurements[key as SensorKey] = { val, ts };
    }
  }
  return measurements;
}

/** One value for all sensors of a kind in a room; undefined without any. */
export function combineMeasurements(
  devices: readonly Measurements[],
  { key, combineAs }: SensorKind,
): Measurement['val'] | undefined {
  const values = devices.flatMap((measurements) => measurements[key] ?? []);
  if (!values.length) return undefined;
  if (combineAs === 'average')
    return values.reduce((sum, { val }) => sum + Math.trunc(+val), 0) / values.length;
  if (combineAs === 'anyDetects' && values.some(({ val }) => val === 'detected')) return 'detected';
  return values.reduce((latest, one) => (one.ts >= latest.ts ? one : latest)).val;
}

/** The capabilities also list infrared, which is no sensor. */
export const hasSensors = (capability: Record<string, boolean> = {}) =>
  Object.entries(capability).some(([sensor, has]) => has && sensor !== 'IR');
