import { parseHHmm, timeFormatter } from '../core/utils/time';

/** Formats "09:05" and "13:05" as "09:05 AM" and "1:05 PM". */
export function formatStartTime(time: string): string {
  const shown = { ...parseHHmm(time), text: '' };
  timeFormatter(shown, 'hour', 'mins', 'text');
  return shown.text;
}
