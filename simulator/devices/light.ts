/*
 * Checks and applies commands to a light's colour state. The exported function hands a command to
 * a helper, which changes the state only if it accepts the command, and then uses the result to
 * set, keep or drop the stored colour temperature.
 */
import type { Device } from '../world.ts';

/**
 * Sets a light's colour, white tone, brightness or pattern. The colour temperature is stored apart,
 * because lights do not report it.
 */
export function setLight(
  device: Device,
  type: unknown,
  value: unknown,
  patternId?: unknown,
): boolean {
  const isChanged = applyLightCommand(device, type, value, patternId);
  // Brightness leaves the tone alone, so it keeps the temperature; any other accepted command
  // makes it out of date.
  if (isChanged && type === 'MQTT_TOPIC_KELVIN') device.kelvin = String(value);
  else if (isChanged && type !== 'MQTT_TOPIC_BRIGHTNESS') delete device.kelvin;
  return isChanged;
}

function applyLightCommand(
  { state: { color } }: Device,
  type: unknown,
  value: unknown,
  patternId?: unknown,
): boolean {
  if (!color) return false;
  const text = String(value);
  const noPattern = { p: 0, pId: '' };
  switch (type) {
    case 'MQTT_TOPIC_COLOR_RGB':
      if (!/^#[0-9a-f]{6}$/i.test(text)) return false;
      Object.assign(color, noPattern, { c: text, wc: 0 });
      return true;
    case 'MQTT_TOPIC_KELVIN': {
      const kelvin = Number(/^K(\d+)$/.exec(text)?.[1]);
      // Text that lacks the form K2700 gives NaN, which this negated test refuses as well.
      if (!(kelvin >= 2000 && kelvin <= 6535)) return false;
      Object.assign(color, noPattern, { c: kelvinToHex(kelvin), wc: 1 });
      return true;
    }
    case 'MQTT_TOPIC_BRIGHTNESS':
      if (!(Number(text) >= 0 && Number(text) <= 255)) return false;
      color.b = Math.round(Number(text));
      return true;
    case 'USE_WHITE_ONLY':
      Object.assign(color, noPattern, { wc: 1 });
      return true;
    case 'SHOW_PATTERNS':
      if (!/^(#[0-9a-f]{6},\d+,?)+$/i.test(text)) return false;
      Object.assign(color, { p: 1, pId: typeof patternId === 'string' ? patternId : '' });
      return true;
    case 'STOP_PATTERNS':
      Object.assign(color, noPattern, value === undefined ? {} : { c: text });
      return true;
    default:
      return false;
  }
}

/** An approximate colour from 2000 K, warm, to 6535 K, cold. */
function kelvinToHex(kelvin: number) {
  // 4535 is 6535 - 2000, so the result runs from 0 to 1.
  const coldness = (kelvin - 2000) / 4535;
  const toHexPart = (warmValue: number, coldValue: number) =>
    Math.round(warmValue + (coldValue - warmValue) * coldness)
      .toString(16)
      .padStart(2, '0');
  // 2000 K gives #ff890e, whose last part needs the padding, and 6535 K gives #faf9ff.
  return `#${toHexPart(255, 250)}${toHexPart(137, 249)}${toHexPart(14, 255)}`;
}
