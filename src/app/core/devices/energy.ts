import { formatTime } from '../language/localized-time';
import { EnergyPoint } from '../model/device';

const joulesPerKwh = 3_600_000;
const toKwh = (joules: number) => Math.round((100 * joules) / joulesPerKwh) / 100;

/** Today's energy consumption in kWh. */
export interface TodaysEnergy {
  /** Timestamp of today's midnight. */
  day: number;
  /** Undefined when there is no consumption or no data. */
  total: number | undefined;
  values: number[];
  /** One hour for each value, such as "12AM". */
  labels: string[];
}

export const noEnergy: TodaysEnergy = { day: 0, total: undefined, values: [], labels: [] };

export const formatHour = (hour: number) => formatTime(new Date(2000, 0, 1, hour), 'hour');

/** An empty response keeps the values that are known of the same day. */
export function updateEnergy(
  points: EnergyPoint[],
  day: number,
  before: TodaysEnergy,
): TodaysEnergy {
  const current = before.day === day ? before : { ...noEnergy, day };
  if (!points.length) return current;
  const sorted = points.toSorted((a, b) => a._id - b._id);
  const sum = sorted.reduce((total, { avg_energy = 0 }) => total + avg_energy, 0);
  return {
    day,
    total: sum ? toKwh(sum) : current.total,
    values: sorted.map(({ avg_energy = 0 }) => toKwh(avg_energy)),
    labels: sorted.map(({ _id }) => formatHour(_id)),
  };
}

const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** The body of `postGetEnergyData` for the hours since midnight. */
export const todaysEnergyQuery = (devices: string[], home: string) => ({
  device_id: devices,
  timeto: Date.now(),
  timefrom: startOfToday(),
  interval: 'today',
  hone_id: home,
});
