import { Programme } from '../../core/model/guide';

/** A day of a channel's schedule, from the local midnight on which it begins. */
interface DaySlot {
  start: number;
  airings: readonly Programme[];
}

const days = 4;

/** The local midnight that begins the day so many days after that of an instant. */
export function startOfDay(instant: number, after = 0): number {
  const date = new Date(instant);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + after).getTime();
}

/** Whether a schedule that has come to this airing is past the last day that is shown. */
export const isBeyondSlots = ({ starttime }: Programme, now: number) =>
  starttime >= startOfDay(now, days);

/**
 * What is on today and on the next three days, without what is over. What has run since before
 * midnight stands under today.
 */
export function daySlots(airings: readonly Programme[], now: number): DaySlot[] {
  const coming = airings.filter(({ endtime }) => endtime > now);
  return Array.from({ length: days }, (_, day) => {
    const [start, end] = [startOfDay(now, day), startOfDay(now, day + 1)];
    const isIn = ({ starttime }: Programme) => starttime < end && (!day || starttime >= start);
    return { start, airings: coming.filter(isIn) };
  });
}
