import { Airing } from '../../core/model/guide';

/** A day of a channel's schedule, from the local midnight on which it begins. */
interface DaySchedule {
  start: number;
  airings: readonly Airing[];
}

const dayCount = 4;

/** The local midnight that begins the day so many days after that of an instant. */
export function startOfDay(time: number, daysLater = 0): number {
  const date = new Date(time);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime();
}

/** Whether a schedule that has come to this airing is past the last day that is shown. */
export const isAfterLastDay = ({ starttime }: Airing, now: number) =>
  starttime >= startOfDay(now, dayCount);

/**
 * What is on today and on the next three days, without what is over. What has run since before
 * midnight stands under today.
 */
export function groupAiringsByDay(airings: readonly Airing[], now: number): DaySchedule[] {
  const notEnded = airings.filter(({ endtime }) => endtime > now);
  return Array.from({ length: dayCount }, (_, day) => {
    const [start, end] = [startOfDay(now, day), startOfDay(now, day + 1)];
    const isOnDay = ({ starttime }: Airing) => starttime < end && (!day || starttime >= start);
    return { start, airings: notEnded.filter(isOnDay) };
  });
}
