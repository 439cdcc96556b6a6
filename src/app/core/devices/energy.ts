import { EnergyPoint } from '../model/device';

const joulesOfAUnit = 3_600_000;
const units = (joules: number) => Math.round((100 * joules) / joulesOfAUnit) / 100;

/** Today's energy as the energy card shows it. */
export interface TodaysEnergy {
  /** Undefined when nothing was used or measured. */
  total: number | undefined;
  values: number[];
  /** The hours, "12AM" to "11PM". */
  labels: string[];
}

export const noEnergy: TodaysEnergy = { total: undefined, values: [], labels: [] };

const hourText = (hour: number) => `${hour % 12 || 12}${hour < 12 ? 'AM' : 'PM'}`;

export function todaysEnergy(points: EnergyPoint[]): TodaysEnergy {
  const sorted = points.toSorted((a, b) => a._id - b._id);
  const sum = sorted.reduce((all, { avg_energy = 0 }) => all + avg_energy, 0);
  return {
    total: sum ? units(sum) : undefined,
    values: sorted.map(({ avg_energy = 0 }) => units(avg_energy)),
    labels: sorted.map(({ _id }) => hourText(_id)),
  };
}

/** What `postGetEnergyData` asks for the hours since midnight. */
export const todayOf = (devices: string[], home: string) => ({
  device_id: devices,
  timeto: Date.now(),
  timefrom: new Date().setHours(0, 0, 0, 0),
  interval: 'today',
  hone_id: home,
});
