import { language } from '../core/language/localized-time';
import { EnergyPoint } from '../core/model/device';

const joulesPerKwh = 3_600_000;
const round = (value: number, decimals: number) => Number(value.toFixed(decimals));

export interface EnergyDay {
  date: number;
  energy_kwh: number;
}

/** A month's energy by day. */
export interface EnergyMonth {
  /** Midnight of the first day. */
  first: Date;
  days: EnergyDay[];
}

/** From the start of a month to its end, or to now for the current month. */
export function monthRange(now: Date, monthsAgo: number) {
  const first = new Date(now.getFullYear(), now.getMonth() - monthsAgo, 1);
  const next = new Date(now.getFullYear(), now.getMonth() - monthsAgo + 1, 1);
  return { first, timefrom: first.getTime(), timeto: Math.min(now.getTime(), next.getTime() - 1) };
}

/** Leaves out days after `timeto`, for which the cloud also sends values. */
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
 * Average energy by weekday, from Sunday. Days without energy do not lower it; a weekday without
 * data is undefined.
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

/** Only English dates have an ordinal suffix. */
export function ordinalSuffix(day: number) {
  if (language() !== 'en') return '';
  if (day > 10 && day < 14) return 'th';
  return ['th', 'st', 'nd', 'rd'][day % 10] ?? 'th';
}
