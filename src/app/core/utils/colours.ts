const rgbChannels = (hex: string) =>
  [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(', ');

/** "rgb(r, g, b)" of a colour "#rrggbb". */
export const hexToRGB = (hex: string) => `rgb(${rgbChannels(hex)})`;

export const hexToRGBA = (hex: string, alpha: number | string) =>
  `rgb(${rgbChannels(hex)}, ${alpha})`;

/** The text itself when it is a colour "#rgb" or "#rrggbb". */
export const isHex = (text: string): string | false =>
  /^#([\da-f]{3}){1,2}$/i.test(text) ? text : false;

/** "rgba(r,g,b,alpha)" of "#rgb" or "#rrggbb", nothing of any other text. */
export function hexToRgbA(hex: string, alpha: number | string): string {
  if (!isHex(hex)) return '';
  const full = hex.length === 4 ? hex.replace(/[^#]/g, '$&$&') : hex;
  return `rgba(${rgbChannels(full).replaceAll(' ', '')},${alpha})`;
}

/** The full colour "#rrggbb" of a hue in degrees, mixed with white below a saturation of 1. */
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

/** Hue in degrees and saturation from 0 to 1 of "#rgb" or "#rrggbb"; white of any other text. */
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

/** The hue in degrees at which each name ends; the dictionary has them. */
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

/** What people call the colour of a light; "#rrggbb". */
export function colourName(hex: string) {
  const { hue, saturation } = hexToHue(hex);
  if (saturation < 0.15) return 'Colour.white';
  return hueNames.find(([end]) => hue < end)?.[1] ?? 'Colour.red';
}

/** Per cent as lights take them: 0 to 255 with two decimals. */
export const percentToLevel = (percent: number) => (percent * 2.55).toFixed(2);

/** A light's level of 0 to 255 in per cent; undefined when none was chosen. */
export const levelToPercent = (value?: number | string | null) =>
  value === null || value === undefined ? undefined : Math.round((100 * Number(value)) / 255);
