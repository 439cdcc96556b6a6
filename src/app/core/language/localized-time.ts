import { formatDate } from '@angular/common';
import { computed, Pipe, PipeTransform, signal } from '@angular/core';

/** The language in use. What is written by it follows a change. */
export const language = signal('en');
/** For calendars and clocks: days and digits are those of all other numbers on the screens. */
export const locale = computed(() => `${language()}-u-ca-gregory-nu-latn`);

type DateInput = Date | number | string | null | undefined;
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
  /** "Sat Jan 02 2027" */
  day: { english: 'EEE MMM dd y', others: { weekday: 'short', ...date } },
  /** "January" */
  month: { english: 'LLLL', others: { month: 'long' } },
  /** "6AM" */
  hour: { english: 'ha', others: { hour: 'numeric' } },
  /** "02 Jan, 2027 06:30 AM" */
  cameraAlert: { english: 'dd MMM, yyyy hh:mm a', others: { ...date, ...clock } },
  /** "02-Jan-2027" */
  warrantyDate: { english: 'dd-MMM-y', others: date },
  /** "Jan 02, 2027 06:30 AM" */
  credentialBound: { english: 'MMM dd, y hh:mm a', others: { ...date, ...clock } },
  /** "Jan 02 2027, 06:30 AM" */
  lockClock: { english: 'MMM dd y, hh:mm a', others: { ...date, ...clock } },
} satisfies Record<string, Style>;
export type TimeStyle = keyof typeof styles;

/** By language and style; they take long to make. */
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterFor(style: TimeStyle) {
  const name = `${locale()} ${style}`;
  const format = formatters.get(name) ?? new Intl.DateTimeFormat(locale(), styles[style].others);
  formatters.set(name, format);
  return format;
}

/** A point in time as people of the language in use write it; nothing for what is none. */
export function formatTime(time: DateInput, style: TimeStyle): string {
  const date = new Date(time ?? NaN);
  if (Number.isNaN(+date)) return '';
  return language() === 'en'
    ? formatDate(date, styles[style].english, 'en-US')
    : formatterFor(style).format(date);
}

/** Cuts the text of a time of day: its digits can be drawn differently from what stands on either side. */
export function splitTimeOfDay(text: string) {
  const [before = '', digits = '', after = ''] = text.split(/(\d+\D\d+)/);
  return { before: before.trim(), digits, after: after.trim() };
}

const englishDays = ['Su', 'M', 'T', 'W', 'Th', 'F', 'Sa'];

/** The days of the week from Sunday on: a letter or two, and the whole name. */
export const weekDays = computed(() => {
  const nameOf = (day: number, weekday: 'narrow' | 'long') =>
    new Intl.DateTimeFormat(language(), { weekday }).format(new Date(2027, 0, 3 + day));
  return englishDays.map((english, day) => ({
    day,
    letters: language() === 'en' ? english : nameOf(day, 'narrow'),
    name: nameOf(day, 'long'),
  }));
});

/** A time of day in the same way: "6:30 AM". */
export const formatTimeOfDay = (hour: number | string, mins: number | string = 0): string =>
  formatTime(new Date(2000, 0, 1, Number(hour), Number(mins)), 'time');

/** When a message was written: earlier days carry their date. */
export const formatMessageTime = (time: DateInput): string =>
  formatTime(
    time,
    +new Date(time ?? NaN) < new Date().setHours(0, 0, 0, 0) ? 'messageDate' : 'messageTime',
  );

@Pipe({ name: 'time', pure: false })
export class TimePipe implements PipeTransform {
  readonly transform = formatTime;
}
