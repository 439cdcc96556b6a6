import { parseHHmm, timeFormatter } from '../core/utils/time';

/** "09:05 AM" or "1:05 PM" for "09:05" and "13:05". */
export function formatStartTime(time: string): string {
  const shown = { ...parseHHmm(time), text: '' };
  timeFormatter(shown, 'hour', 'mins', 'text');
  return shown.text;
}
