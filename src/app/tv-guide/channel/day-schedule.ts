import { Airing } from '../../core/model/guide';

/** One day of a channel's schedule; `start` is its local midnight. */
interface DaySchedule {
  start: number;
  airings: readonly Airing[];
}

const dayCount = 4;

/** Returns the local midnight of the day that is `daysLater` after the given time. */
export function startOfDay(time: number, daysLater = 0): number {
  const date = new Date(time);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime();
}

/** Whether an airing is after the last day that is shown. */
export const isAfterLastDay = ({ starttime }: Airing, now: number) =>
  starttime >= startOfDay(now, dayCount);

/**
 * Groups airings into today and the next three days, without those that have ended. An airing that
 * started yesterday belongs to today.
 */
export function groupAiringsByDay(airings: readonly Airing[], now: number): DaySchedule[] {
  const notEnded = airings.filter(({ endtime }) => endtime > now);
  return Array.from({ length: dayCount }, (_, day) => {
    const start = startOfDay(now, day);
    const end = startOfDay(now, day + 1);
    const isOnDay = ({ starttime }: Airing) => starttime < end && (!day || starttime >= start);
    return { start, airings: notEnded.filter(isOnDay) };
  });
}
