import { language } from '../core/language/localized-time';
import { EnergyPoint } from '../core/model/device';

const joulesPerKwh = 3_600_000;
const round = (value: number, decimals: number) => Number(value.toFixed(decimals));

export interface EnergyDay {
  date: number;
  /** In kWh. */
  energy_kwh: number;
}

/** A month's energy, day by day from its first. */
export interface EnergyMonth {
  /** Midnight of its first day. */
  first: Date;
  days: EnergyDay[];
}

/** From the first midnight of a month to the end of its last day, or to now when it is still running. */
export function monthRange(now: Date, monthsAgo: number) {
  const first = new Date(now.getFullYear(), now.getMonth() - monthsAgo, 1);
  const next = new Date(now.getFullYear(), now.getMonth() - monthsAgo + 1, 1);
  return { first, timefrom: first.getTime(), timeto: Math.min(now.getTime(), next.getTime() - 1) };
}

/** `timeto` leaves out what the cloud tells of days to come. */
export function toEnergyMonth(points: EnergyPoint[], first: Date, timeto: number): EnergyMonth {
  const last = new Date(timeto).getDate();
  const days = points
    .filter(({ _id }) => _id <= last)
    .sort((a, b) => a._id - b._id)
    .map(({ _id, avg_energy }) => ({
      date: _id,
      energy_kwh: round((avg_energy ?? 0) / joulesPerKwh, 3),
    }));
  return { first, days };
}

export const totalEnergy = ({ days }: EnergyMonth) =>
  round(
    days.reduce((sum, { energy_kwh }) => sum + energy_kwh, 0),
    3,
  );

/**
 * What the days of each weekday took on the average, from Sunday. Days without energy do not lower it;
 * a weekday that was not measured at all has none.
 */
export function weekdayAverages({ first, days }: EnergyMonth): (number | undefined)[] {
  const all = Array.from({ length: 7 }, (): number[] => []);
  for (const { date, energy_kwh } of days)
    all[(first.getDay() + date - 1) % 7]!.push(round(energy_kwh, 2));
  return all.map((values) => {
    const sum = values.reduce((one, other) => one + other, 0);
    const count = values.filter(Boolean).length || 1;
    return values.length ? round(sum / count, 2) : undefined;
  });
}

/** English numbers its days so; other languages write the number alone. */
export function ordinalSuffix(day: number) {
  if (language() !== 'en') return '';
  if (day > 10 && day < 14) return 'th';
  return ['th', 'st', 'nd', 'rd'][day % 10] ?? 'th';
}
