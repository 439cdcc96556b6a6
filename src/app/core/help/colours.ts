const channels = (hex: string) =>
  [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(', ');

/** "rgb(r, g, b)" of a colour "#rrggbb". */
export const hexToRGB = (hex: string) => `rgb(${channels(hex)})`;

export const hexToRGBA = (hex: string, alpha: number | string) => `rgb(${channels(hex)}, ${alpha})`;

/** The text itself when it is a colour "#rgb" or "#rrggbb". */
export const isHex = (text: string): string | false =>
  /^#([\da-f]{3}){1,2}$/i.test(text) ? text : false;

/** "rgba(r,g,b,alpha)" of "#rgb" or "#rrggbb", nothing of any other text. */
export function hexToRgbA(hex: string, alpha: number | string): string {
  if (!isHex(hex)) return '';
  const full = hex.length === 4 ? hex.replace(/[^#]/g, '$&$&') : hex;
  return `rgba(${channels(full).replaceAll(' ', '')},${alpha})`;
}

/** A light's level of 0 to 255 in per cent; undefined when none was chosen. */
export const whitePercent = (value?: number | string | null) =>
  value === null || value === undefined ? undefined : Math.round((100 * Number(value)) / 255);
