import type { Device } from '../world.ts';

/** Gives a light a colour, a white tone, a brightness or a pattern. The light itself says only how it looks. */
export function shine(device: Device, type: unknown, value: unknown, patternId?: unknown): boolean {
  const done = change(device, type, value, patternId);
  if (done && type === 'MQTT_TOPIC_KELVIN') device.kelvin = String(value);
  else if (done && type !== 'MQTT_TOPIC_BRIGHTNESS') delete device.kelvin;
  return done;
}

function change(
  { state: { color } }: Device,
  type: unknown,
  value: unknown,
  patternId?: unknown,
): boolean {
  if (!color) return false;
  const text = String(value);
  const still = { p: 0, pId: '' };
  switch (type) {
    case 'MQTT_TOPIC_COLOR_RGB':
      if (!/^#[0-9a-f]{6}$/i.test(text)) return false;
      Object.assign(color, still, { c: text, wc: 0 });
      return true;
    case 'MQTT_TOPIC_KELVIN': {
      const kelvin = Number(/^K(\d+)$/.exec(text)?.[1]);
      if (!(kelvin >= 2000 && kelvin <= 6535)) return false;
      Object.assign(color, still, { c: colourOf(kelvin), wc: 1 });
      return true;
    }
    case 'MQTT_TOPIC_BRIGHTNESS':
      if (!(Number(text) >= 0 && Number(text) <= 255)) return false;
      color.b = Math.round(Number(text));
      return true;
    case 'USE_WHITE_ONLY':
      Object.assign(color, still, { wc: 1 });
      return true;
    case 'SHOW_PATTERNS':
      if (!/^(#[0-9a-f]{6},\d+,?)+$/i.test(text)) return false;
      Object.assign(color, { p: 1, pId: typeof patternId === 'string' ? patternId : '' });
      return true;
    case 'STOP_PATTERNS':
      Object.assign(color, still, value === undefined ? {} : { c: text });
      return true;
    default:
      return false;
  }
}

/** From candle light to a cloudy sky. */
function colourOf(kelvin: number) {
  const cold = (kelvin - 2000) / 4535;
  const part = (warm: number, cool: number) =>
    Math.round(warm + (cool - warm) * cold)
      .toString(16)
      .padStart(2, '0');
  return `#${part(255, 250)}${part(137, 249)}${part(14, 255)}`;
}
