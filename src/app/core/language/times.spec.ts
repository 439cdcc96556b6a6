/*
 * Pins the texts written for points in time, times of day and messages. The shared language signal
 * is reset to English after each test.
 */
import { clockTimeText, language, messageTimeText, timeText, TimeStyle } from './times';

describe('times', () => {
  const evening = new Date(2027, 0, 2, 18, 5);
  afterEach(() => language.set('en'));

  it.each<[string, TimeStyle, string]>([
    ['en', 'time', '6:05 PM'],
    ['en', 'date', 'Jan 2, 2027'],
    ['en', 'dateAndTime', 'Jan 2 2027, 6:05 PM'],
    ['en', 'dayAndTime', 'Sat Jan 02 2027, 6:05 PM'],
    ['en', 'weekday', 'Sat,02 Jan'],
    ['en', 'hour', '6PM'],
    ['hi', 'date', '2 जन॰ 2027'],
    // Its digits are those of the numbers around it.
    ['ar', 'date', '2 يناير 2027'],
  ])('writes in %s as %s: %s', (code, style, text) => {
    language.set(code);
    expect(timeText(evening, style)).toBe(text);
  });

  it('dates a message of another day only', () => {
    // Taken from the current day, so the first message is from today whenever the test runs.
    const midnight = new Date().setHours(0, 0, 0, 0);
    // 'nonsense' compares as not earlier than today, and ends as an empty text.
    const texts = [midnight + 5 * 60_000, new Date(2026, 8, 12, 23, 59), 'nonsense'].map(
      messageTimeText,
    );
    expect(texts).toEqual(['12:05 AM', '12-09-2026 11:59 PM', '']);
  });

  it('writes a time of day, and nothing for what is no time', () => {
    // Texts are converted to numbers, so '12' and '30' work.
    expect([clockTimeText(0, 7), clockTimeText('12', '30'), clockTimeText(NaN)]).toEqual([
      '12:07 AM',
      '12:30 PM',
      '',
    ]);
    expect([null, undefined, 'soon'].map((none) => timeText(none, 'time'))).toEqual(['', '', '']);
  });
});
