import { normaliseVals } from '../help/values';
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
}

/** The kinds of sensors in the order of their tiles. */
export const sensorKinds: SensorKind[] = [
  { name: 'Sensor.temperature', key: 'temp' },
  { name: 'Sensor.humidity', key: 'hum', units: '%' },
  { name: 'Sensor.motion', key: 'mot', stats: false },
  { name: 'Sensor.light', key: 'lux' },
  { name: 'Sensor.gas', key: 'gas' },
  { name: 'Sensor.dust', key: 'dust', stats: false },
];

const gasLimit = 350;
const fullScale = 1024;

/** Zero is what a sensor says that has not measured yet. */
const measured = (value: unknown) => (Math.trunc(Number(value)) ? Number(value) : undefined);
/** Light and dust in per cent of what their sensors can tell. */
export const share = (value: string | number) =>
  isNaN(Number(value)) ? undefined : normaliseVals(value, 1, fullScale);
const found = (is: boolean) => (is ? 'detected' : 'not_detected');

type Found = Partial<Record<SensorKey, Measurement['val'] | undefined>>;

const rules: Record<string, (value: string) => Found> = {
  temphumid(value) {
    const [temp, hum] = value.split(',').map(Number);
    return { temp: temp! > 0 && temp! < 50 ? temp : undefined, hum: measured(hum) };
  },
  temp: (value) => ({ temp: measured(value) }),
  humidity: (value) => ({ hum: measured(value) }),
  // Here zero counts: an alarm must end when the gas is gone.
  gas: (value) => ({ gas: isNaN(Number(value)) ? undefined : found(Number(value) > gasLimit) }),
  mot: (value) => ({ mot: found(value !== '0') }),
  lux: (value) => ({ lux: share(value) }),
  dust: (value) => ({ dust: share(value) }),
};

/** Their number 0 says that nothing was measured, the text "0" that there was nothing. */
const silentAtZero = ['lux', 'dust'];

/** The sensor values in a device's report; what cannot be used is left out. */
export function readSensors(sns: NonNullable<DeviceData['sns']>, ts: number): Measurements {
  const readings: Measurements = {};
  for (const [list, rule] of Object.entries(rules)) {
    for (const { v } of sns[list] ?? []) {
      if (v === undefined || v === '' || typeof v === 'object') continue;
      if (v === 0 && silentAtZero.includes(list)) continue;
      for (const [key, val] of Object.entries(rule(String(v))))
        if (val !== undefined) readings[key as SensorKey] = { val, ts };
    }
  }
  return readings;
}

/** The average of the whole degrees or per cents of those that measure them; undefined when nobody does. */
export function averageOf(all: Measurements[], key: 'temp' | 'hum'): number | undefined {
  const values = all.flatMap((readings) => readings[key]?.val ?? []).map((val) => Math.trunc(+val));
  return values.length ? values.reduce((sum, value) => sum + value) / values.length : undefined;
}

/** Infrared stands among the capabilities, but is none of the sensors. */
export const sensesSomething = (capability: Record<string, boolean> = {}) =>
  Object.entries(capability).some(([sensor, has]) => has && sensor !== 'IR');
