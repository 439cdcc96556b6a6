import { AppConstants } from '../core/brand/app-constants';

const { MIN, MAX } = AppConstants.COLOR_TEMP_RANGE;
/** Degrees of the dial that are in use; the rest lies at its bottom. */
const arcDegrees = 270;
const [warm, white, cool] = [
  [255, 226, 162],
  [255, 255, 255],
  [224, 245, 254],
] as const;

/** The dial's angles begin at its top and grow clockwise; the warm end is at the lower left. */
const arcShareOf = (angle: number) => ((angle - 225 + 360) % 360) / arcDegrees;

export const angleOf = (kelvin: number) =>
  (((kelvin - MIN) / (MAX - MIN)) * arcDegrees - 135 + 360) % 360;

export const kelvinOf = (angle: number) => MIN + arcShareOf(angle) * (MAX - MIN);

export const isOutsideArc = (angle: number) => angle > 135 && angle < 225;

/** The shade of white at an angle, as "#rrggbb". */
export function tintOf(angle: number): string {
  const share = arcShareOf(angle);
  const [from, to, way] =
    share >= 0.5 ? [white, cool, 2 * (share - 0.5)] : [warm, white, 2 * share];
  const parts = from.map((part, at) => Math.trunc(part + way * (to[at]! - part)));
  return '#' + parts.map((part) => part.toString(16).padStart(2, '0')).join('');
}

/** "K" and the kelvin, as lights take them. */
export const kelvinText = (kelvin: number) => `K${Math.ceil(kelvin)}`;

/** The kelvin of such a text; undefined of any other. */
export const parseKelvin = (text: unknown): number | undefined =>
  typeof text === 'string' && /^K\d{4}$/.test(text) ? Number(text.slice(1)) : undefined;
