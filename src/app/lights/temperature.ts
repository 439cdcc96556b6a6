import { AppConstants } from '../core/brand/app-constants';

const { MIN, MAX } = AppConstants.COLOR_TEMP_RANGE;
/** The dial's usable arc; the gap is at its bottom. */
const arcDegrees = 270;
const warm = [255, 226, 162];
const white = [255, 255, 255];
const cool = [224, 245, 254];

/** Angles start at the top and grow clockwise; the warm end is at 225 degrees. */
const arcShareOf = (angle: number) => ((angle - 225 + 360) % 360) / arcDegrees;

/** Temperatures beyond the dial's range are at its ends. */
export function angleOf(kelvin: number): number {
  const share = (Math.min(MAX, Math.max(MIN, kelvin)) - MIN) / (MAX - MIN);
  return (share * arcDegrees - 135 + 360) % 360;
}

export const kelvinOf = (angle: number) => MIN + arcShareOf(angle) * (MAX - MIN);

export const isOutsideArc = (angle: number) => angle > 135 && angle < 225;

/** The shade of white at an angle, as "#rrggbb". */
export function tintOf(angle: number): string {
  const share = arcShareOf(angle);
  const isCool = share >= 0.5;
  const from = isCool ? white : warm;
  const to = isCool ? cool : white;
  const ratio = isCool ? 2 * (share - 0.5) : 2 * share;
  const parts = from.map((part, index) => Math.trunc(part + ratio * (to[index]! - part)));
  return '#' + parts.map((part) => part.toString(16).padStart(2, '0')).join('');
}

/** "K" and the kelvin, as lights take them. */
export const kelvinText = (kelvin: number) => `K${Math.ceil(kelvin)}`;

/** Parses "K4000"; undefined for other texts. */
export const parseKelvin = (text: unknown): number | undefined =>
  typeof text === 'string' && /^K\d{4}$/.test(text) ? Number(text.slice(1)) : undefined;
