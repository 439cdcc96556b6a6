import { formatTime } from '../language/localized-time';
import { EnergyPoint } from '../model/device';

const joulesPerKwh = 3_600_000;
const toKwh = (joules: number) => Math.round((100 * joules) / joulesPerKwh) / 100;

/** Today's energy as the energy card shows it. */
export interface TodaysEnergy {
  /** The midnight that it counts from. */
  day: number;
  /** Undefined when nothing was used or measured. */
  total: number | undefined;
  values: number[];
  /** The hours, "12AM" to "11PM". */
  labels: string[];
}

export const noEnergy: TodaysEnergy = { day: 0, total: undefined, values: [], labels: [] };

export const formatHour = (hour: number) => formatTime(new Date(2000, 0, 1, hour), 'hour');

/** Today's energy after an answer of the cloud; one without values changes nothing on the same day. */
export function updateEnergy(
  points: EnergyPoint[],
  day: number,
  before: TodaysEnergy,
): TodaysEnergy {
  const known = before.day === day ? before : { ...noEnergy, day };
  if (!points.length) return known;
  const sorted = points.toSorted((a, b) => a._id - b._id);
  const sum = sorted.reduce((all, { avg_energy = 0 }) => all + avg_energy, 0);
  return {
    day,
    total: sum ? toKwh(sum) : known.total,
    values: sorted.map(({ avg_energy = 0 }) => toKwh(avg_energy)),
    labels: sorted.map(({ _id }) => formatHour(_id)),
  };
}

export const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** What `postGetEnergyData` asks for the hours since midnight. */
export const todaysEnergyQuery = (devices: string[], home: string) => ({
  device_id: devices,
  timeto: Date.now(),
  timefrom: startOfToday(),
  interval: 'today',
  hone_id: home,
});
