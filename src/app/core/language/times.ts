import { formatDate } from '@angular/common';
import { Pipe, PipeTransform, signal } from '@angular/core';

/** The language in use. What is written by it follows a change. */
export const language = signal('en');

type Moment = Date | number | string | null | undefined;
interface Style {
  /** As `formatDate` takes it. */
  english: string;
  others: Intl.DateTimeFormatOptions;
}

const clock = { hour: 'numeric', minute: '2-digit' } as const;
const date = { day: 'numeric', month: 'short', year: 'numeric' } as const;
const styles = {
  /** "6:30 AM" */
  time: { english: 'h:mm a', others: clock },
  /** "Jan 2, 2027" */
  date: { english: 'mediumDate', others: date },
  /** "Jan 2 2027, 6:30 AM" */
  dateAndTime: { english: 'MMM d y, h:mm a', others: { ...date, ...clock } },
  /** "Sat Jan 02 2027, 6:30 AM" */
  dayAndTime: {
    english: 'EEE MMM dd y, h:mm a',
    others: { weekday: 'short', ...date, ...clock },
  },
  /** "06:30 AM" */
  messageTime: { english: 'hh:mm a', others: clock },
  /** "02-01-2027 06:30 AM" */
  messageDate: { english: 'dd-MM-y hh:mm a', others: { ...date, ...clock } },
  /** "Sat,02 Jan" */
  weekday: {
    english: 'EEE,dd MMM',
    others: { weekday: 'short', day: 'numeric', month: 'short' },
  },
  /** "6AM" */
  hour: { english: 'ha', others: { hour: 'numeric' } },
} satisfies Record<string, Style>;
export type TimeStyle = keyof typeof styles;

/** A point in time as people of the language in use write it; nothing for what is none. */
export function timeText(moment: Moment, style: TimeStyle): string {
  const at = new Date(moment ?? NaN);
  if (Number.isNaN(+at)) return '';
  const { english, others } = styles[style];
  if (language() === 'en') return formatDate(at, english, 'en-US');
  // All other numbers on the screens have these digits.
  return new Intl.DateTimeFormat(`${language()}-u-nu-latn`, others).format(at);
}

/** A time of day in the same way: "6:30 AM". */
export const clockTimeText = (hour: number | string, mins: number | string = 0): string =>
  timeText(new Date(2000, 0, 1, Number(hour), Number(mins)), 'time');

/** When a message was written: earlier days carry their date. */
export const messageTimeText = (moment: Moment): string =>
  timeText(
    moment,
    +new Date(moment ?? NaN) < new Date().setHours(0, 0, 0, 0) ? 'messageDate' : 'messageTime',
  );

@Pipe({ name: 'time', pure: false })
export class TimePipe implements PipeTransform {
  readonly transform = timeText;
}
