import { formatTimeOfDay, formatTime } from '../language/localized-time';

type Instant = number | Date;

export interface SwitchEvent {
  event_type: number;
  timestamp: number;
}

export const findSecsInterval = (from: Instant, to: Instant) => (Number(to) - Number(from)) / 1000;
export const findMinsInterval = (from: Instant, to: Instant) => findSecsInterval(from, to) / 60;
export const findHrsInterval = (from: Instant, to: Instant) => findSecsInterval(from, to) / 3600;

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** How long a switch was on today: hours, minutes and percentage of the day. */
export function findDuration(
  events: SwitchEvent[],
  today?: boolean,
): [hours: number, minutes: number, percent: number] {
  const now = Date.now();
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const [first] = events;
  let total = 0;
  let onSince: number | undefined;
  if (!first) total = today ? findMinsInterval(midnight, now) : 0;
  else if (first.event_type === 0) onSince = midnight;
  for (const { event_type, timestamp } of events) {
    if (event_type === 1) onSince ??= timestamp;
    else if (onSince !== undefined) {
      total += findMinsInterval(onSince, timestamp);
      onSince = undefined;
    }
  }
  if (onSince !== undefined) total += Math.floor(findMinsInterval(onSince, now));
  return [Math.floor(total / 60), Math.floor(total % 60), (total / 1440) * 100];
}

/** Formats a time of day that is given as hours × 100 + minutes. */
export function tolvanesTimeToString(hhmm: number, is24h?: boolean): string {
  const hour = Math.floor(hhmm / 100);
  const mins = hhmm - 100 * hour;
  return is24h ? toHHmm({ hour, mins }) : formatTimeOfDay(hour, mins);
}

/** Formats a time of day for time inputs: "07:05". */
export const toHHmm = ({ hour, mins }: { hour: number | string; mins: number | string }) =>
  `${twoDigits(Number(hour))}:${twoDigits(Number(mins))}`;

/** Parses a time of day such as "07:05". */
export function parseHHmm(text: string): { hour: number; mins: number } {
  const [hour, mins] = text.split(':').map(Number);
  return { hour: hour!, mins: mins! };
}

/** Formats an action's time, "09:05 AM" or "1:05 PM", and stores it in the action. */
export function timeFormatter(
  record: object,
  hourKey: string,
  minKey: string,
  outKey: string,
  newline?: boolean,
) {
  const fields = record as Record<string, unknown>;
  const hour = Number(fields[hourKey]);
  const at = new Date(2000, 0, 1, hour, Number(fields[minKey]));
  const text = formatTime(at, hour > 12 ? 'time' : 'messageTime');
  fields[outKey] = newline ? text.replace(/\s/, '\n') : text;
}

/** Converts a time to milliseconds; null if it is invalid, as date pipes would throw. */
export function toTimestamp(time: Instant | string | undefined): number | null {
  const ms = new Date(time ?? NaN).getTime();
  return Number.isNaN(ms) ? null : ms;
}

export const getDaysArray = (flags: boolean[]): number[] =>
  flags.flatMap((set, day) => (set ? day : []));
