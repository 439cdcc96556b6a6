const rgbChannels = (hex: string) =>
  [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(', ');

/** Converts "#rrggbb" to "rgb(r, g, b)". */
export const hexToRGB = (hex: string) => `rgb(${rgbChannels(hex)})`;

export const hexToRGBA = (hex: string, alpha: number | string) =>
  `rgb(${rgbChannels(hex)}, ${alpha})`;

/** Returns the text if it is a colour "#rgb" or "#rrggbb". */
export const isHex = (text: string): string | false =>
  /^#([\da-f]{3}){1,2}$/i.test(text) ? text : false;

/** Converts "#rgb" or "#rrggbb" to "rgba(r,g,b,alpha)"; empty for any other text. */
export function hexToRgbA(hex: string, alpha: number | string): string {
  if (!isHex(hex)) return '';
  const full = hex.length === 4 ? hex.replace(/[^#]/g, '$&$&') : hex;
  return `rgba(${rgbChannels(full).replaceAll(' ', '')},${alpha})`;
}

/**
 * The brightest colour of a hue in degrees, mixed with white according to the saturation from 0 to
 * 1.
 */
export function hueToHex(hue: number, saturation: number): string {
  const part = (offset: number) => {
    const at = (offset + hue / 60) % 6;
    const light = 1 - saturation * Math.max(0, Math.min(at, 4 - at, 1));
    return Math.round(255 * light)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${part(5)}${part(3)}${part(1)}`;
}

/** Hue in degrees and saturation from 0 to 1. Invalid colours count as white. */
export function hexToHue(hex: string): { hue: number; saturation: number } {
  const full = hex.length === 4 ? hex.replace(/[^#]/g, '$&$&') : hex;
  const [red = 0, green = 0, blue = 0] = isHex(full)
    ? [1, 3, 5].map((at) => Number.parseInt(full.slice(at, at + 2), 16))
    : [];
  const max = Math.max(red, green, blue);
  const range = max - Math.min(red, green, blue);
  if (!range) return { hue: 0, saturation: 0 };
  const sextant =
    max === red
      ? (green - blue) / range
      : max === green
        ? 2 + (blue - red) / range
        : 4 + (red - green) / range;
  return { hue: (60 * sextant + 360) % 360, saturation: range / max };
}

/** Upper limit of the hue in degrees, and dictionary key of the colour's name. */
const hueNames = [
  [15, 'Colour.red'],
  [45, 'Colour.orange'],
  [70, 'Colour.yellow'],
  [165, 'Colour.green'],
  [200, 'Colour.turquoise'],
  [255, 'Colour.blue'],
  [290, 'Colour.purple'],
  [345, 'Colour.pink'],
  [360, 'Colour.red'],
] as const;

/** Dictionary key for the name of a colour "#rrggbb". */
export function colourName(hex: string) {
  const { hue, saturation } = hexToHue(hex);
  if (saturation < 0.15) return 'Colour.white';
  return hueNames.find(([end]) => hue < end)?.[1] ?? 'Colour.red';
}

/** Converts percent to the level of a light: 0 to 255 with two decimals. */
export const percentToLevel = (percent: number) => (percent * 2.55).toFixed(2);

/** Converts a light's level to percent; undefined if it has none. */
export const levelToPercent = (value?: number | string | null) =>
  value === null || value === undefined ? undefined : Math.round((100 * Number(value)) / 255);
