/*
 * Pins the exact texts that times and weekdays get in several languages. The language is a signal
 * shared by the whole module, so a test sets it before formatting and it is put back to English
 * afterwards.
 */
import {
  splitTimeOfDay,
  formatTimeOfDay,
  language,
  formatMessageTime,
  formatTime,
  TimeStyle,
  weekDays,
} from './localized-time';

describe('localized times', () => {
  // Saturday, 2 January 2027: months count from 0.
  const evening = new Date(2027, 0, 2, 18, 5);
  afterEach(() => language.set('en'));

  it.each<[string, TimeStyle, string]>([
    ['en', 'time', '6:05 PM'],
    ['en', 'date', 'Jan 2, 2027'],
    ['en', 'dateAndTime', 'Jan 2 2027, 6:05 PM'],
    ['en', 'dayAndTime', 'Sat Jan 02 2027, 6:05 PM'],
    ['en', 'weekday', 'Sat,02 Jan'],
    ['en', 'hour', '6PM'],
    ['en', 'month', 'January'],
    ['en', 'lockClock', 'Jan 02 2027, 06:05 PM'],
    ['hi', 'date', '2 जन॰ 2027'],
    ['te', 'month', 'జనవరి'],
    // With the same digits as other numbers.
    ['ar', 'date', '2 يناير 2027'],
  ])('in %s, formats a time as %s: %s', (code, style, text) => {
    language.set(code);
    expect(formatTime(evening, style)).toBe(text);
  });

  it('adds the date to messages of other days', () => {
    // A number in milliseconds, so five minutes after it is 12:05 AM of today, whatever the day.
    const midnight = new Date().setHours(0, 0, 0, 0);
    const texts = [midnight + 5 * 60_000, new Date(2026, 8, 12, 23, 59), 'nonsense'].map(
      formatMessageTime,
    );
    expect(texts).toEqual(['12:05 AM', '12-09-2026 11:59 PM', '']);
  });

  it('formats a time of day, and returns an empty text for an invalid one', () => {
    // A NaN hour makes an invalid date, which formats as an empty text.
    expect([formatTimeOfDay(0, 7), formatTimeOfDay('12', '30'), formatTimeOfDay(NaN)]).toEqual([
      '12:07 AM',
      '12:30 PM',
      '',
    ]);
    expect([null, undefined, 'soon'].map((none) => formatTime(none, 'time'))).toEqual(['', '', '']);
  });

  // The English letters are the module's own list; the other languages use the narrow names of
  // Intl.
  it.each([
    ['en', ['', '6:05', 'PM'], 'Su M T W Th F Sa'],
    ['ar', ['', '6:05', 'م'], 'ح ن ث ر خ ج س'],
    ['ta', ['', '6:05', 'PM'], 'ஞா தி செ பு வி வெ ச'],
  ])('splits a time of day and names the weekdays in %s', (code, pieces, days) => {
    language.set(code);
    expect(Object.values(splitTimeOfDay(formatTimeOfDay(18, 5)))).toEqual(pieces);
    // A marker before the digits lands in the first piece.
    expect(splitTimeOfDay('PM 6:05').before).toBe('PM');
    expect(
      weekDays()
        .map(({ letters }) => letters)
        .join(' '),
    ).toBe(days);
  });
});
