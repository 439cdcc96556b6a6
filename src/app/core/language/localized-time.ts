import { formatDate } from '@angular/common';
import { computed, Pipe, PipeTransform, signal } from '@angular/core';

/** Code of the current language. Templates that read it update when it changes. */
export const language = signal('en');
/**
 * Locale for dates and times, with the calendar and digits that the other numbers on the screens
 * have.
 */
export const locale = computed(() => `${language()}-u-ca-gregory-nu-latn`);

type DateInput = Date | number | string | null | undefined;
interface Style {
  /** A format for `formatDate`. */
  english: string;
  others: Intl.DateTimeFormatOptions;
}

const timeOptions = { hour: 'numeric', minute: '2-digit' } as const;
const dateOptions = { day: 'numeric', month: 'short', year: 'numeric' } as const;
const styles = {
  /** "6:30 AM" */
  time: { english: 'h:mm a', others: timeOptions },
  /** "Jan 2, 2027" */
  date: { english: 'mediumDate', others: dateOptions },
  /** "Jan 2 2027, 6:30 AM" */
  dateAndTime: { english: 'MMM d y, h:mm a', others: { ...dateOptions, ...timeOptions } },
  /** "Sat Jan 02 2027, 6:30 AM" */
  dayAndTime: {
    english: 'EEE MMM dd y, h:mm a',
    others: { weekday: 'short', ...dateOptions, ...timeOptions },
  },
  /** "06:30 AM" */
  messageTime: { english: 'hh:mm a', others: timeOptions },
  /** "02-01-2027 06:30 AM" */
  messageDate: { english: 'dd-MM-y hh:mm a', others: { ...dateOptions, ...timeOptions } },
  /** "Sat,02 Jan" */
  weekday: {
    english: 'EEE,dd MMM',
    others: { weekday: 'short', day: 'numeric', month: 'short' },
  },
  /** "Sat Jan 02 2027" */
  day: { english: 'EEE MMM dd y', others: { weekday: 'short', ...dateOptions } },
  /** "January" */
  month: { english: 'LLLL', others: { month: 'long' } },
  /** "6AM" */
  hour: { english: 'ha', others: { hour: 'numeric' } },
  /** "02 Jan, 2027 06:30 AM" */
  cameraAlert: { english: 'dd MMM, yyyy hh:mm a', others: { ...dateOptions, ...timeOptions } },
  /** "02-Jan-2027" */
  warrantyDate: { english: 'dd-MMM-y', others: dateOptions },
  /** "Jan 02, 2027 06:30 AM" */
  credentialBound: { english: 'MMM dd, y hh:mm a', others: { ...dateOptions, ...timeOptions } },
  /** "Jan 02 2027, 06:30 AM" */
  lockClock: { english: 'MMM dd y, hh:mm a', others: { ...dateOptions, ...timeOptions } },
} satisfies Record<string, Style>;
export type TimeStyle = keyof typeof styles;

/** Cached by language and style, as creating them is slow. */
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterFor(style: TimeStyle) {
  const name = `${locale()} ${style}`;
  const format = formatters.get(name) ?? new Intl.DateTimeFormat(locale(), styles[style].others);
  formatters.set(name, format);
  return format;
}

/** Formats a time in the current language; empty for an invalid time. */
export function formatTime(time: DateInput, style: TimeStyle): string {
  const date = new Date(time ?? NaN);
  if (Number.isNaN(+date)) return '';
  return language() === 'en'
    ? formatDate(date, styles[style].english, 'en-US')
    : formatterFor(style).format(date);
}

/** Separates the digits of a time of day from the text before and after them. */
export function splitTimeOfDay(text: string) {
  const [before = '', digits = '', after = ''] = text.split(/(\d+\D\d+)/);
  return { before: before.trim(), digits, after: after.trim() };
}

const englishDays = ['Su', 'M', 'T', 'W', 'Th', 'F', 'Sa'];

/** The weekdays from Sunday on, with a short and a full name. */
export const weekDays = computed(() => {
  const nameOf = (day: number, weekday: 'narrow' | 'long') =>
    new Intl.DateTimeFormat(language(), { weekday }).format(new Date(2027, 0, 3 + day));
  return englishDays.map((english, day) => ({
    day,
    letters: language() === 'en' ? english : nameOf(day, 'narrow'),
    name: nameOf(day, 'long'),
  }));
});

/** Formats a time of day: "6:30 AM". */
export const formatTimeOfDay = (hour: number | string, mins: number | string = 0): string =>
  formatTime(new Date(2000, 0, 1, Number(hour), Number(mins)), 'time');

/** Formats the time of a message, with its date if it is not from today. */
export const formatMessageTime = (time: DateInput): string =>
  formatTime(
    time,
    +new Date(time ?? NaN) < new Date().setHours(0, 0, 0, 0) ? 'messageDate' : 'messageTime',
  );

@Pipe({ name: 'time', pure: false })
export class TimePipe implements PipeTransform {
  readonly transform = formatTime;
}
