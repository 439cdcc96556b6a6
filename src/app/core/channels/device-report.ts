import { DeviceData, DeviceEventMessage } from '../model/device-message';
import { jsonOrText } from '../model/http-error';

export type WireRecord = Record<string, unknown>;

export const isRecord = (value: unknown): value is WireRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The record in a text from outside; nothing for any other text. */
export function readRecord(text: string): WireRecord | undefined {
  const value = jsonOrText(text);
  if (isRecord(value)) return value;
  console.warn('A broker message is no record:', text.slice(0, 80));
  return undefined;
}

const isFilledList = (value: unknown) => Array.isArray(value) && value.length > 0;
const isBoard = (value: unknown) =>
  isRecord(value) && (value.relays === undefined || Array.isArray(value.relays));
const isPower = (value: unknown) => typeof value === 'number' || isRecord(value);
const isReadings = (value: unknown) =>
  isRecord(value) &&
  Object.values(value).every((readings) => Array.isArray(readings) && readings.every(isRecord));

/**
 * Takes a device's report into what it said before and gives back the event that it carries.
 * Fields of the wrong shape are passed over.
 */
export function mergeReport(
  data: DeviceData,
  { switch: board, relays, color, power, p, sns, curt, ev, ...other }: WireRecord,
): DeviceEventMessage['ev'] | undefined {
  const known: WireRecord = {};
  if (isBoard(board)) known.switch = board;
  if (isFilledList(relays)) known.switch = { relays };
  if (isRecord(color)) known.color = color;
  if (isPower(power)) known.power = power;
  if (isPower(p)) known.power = p;
  if (isReadings(sns)) known.sns = sns;
  if (isRecord(curt)) known.curt = curt;
  Object.assign(data, known);
  if (isRecord(ev)) return ev as DeviceEventMessage['ev'];
  data.other = { ...data.other, ...other };
  return undefined;
}
