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

const isNumber = (value: unknown) =>
  value !== '' && ['number', 'string'].includes(typeof value) && Number.isFinite(Number(value));
const isRelay = (value: unknown) => typeof value === 'boolean' || isNumber(value);
const isListOf = (isOne: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.every(isOne);
const isRelays = isListOf(isRelay);
const isBoard = (value: unknown) =>
  isRecord(value) &&
  isRelays(value.relays ?? []) &&
  isNumber(value.dimmer ?? 0) &&
  isListOf(isNumber)(value.dimmers ?? []);
const isPower = (value: unknown) => isNumber(value) || isRecord(value);
const isReadings = (value: unknown) =>
  isRecord(value) && Object.values(value).every(isListOf(isRecord));
const isEvent = (value: unknown): value is DeviceEventMessage['ev'] =>
  isRecord(value) && typeof value.name === 'string';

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
  if (Array.isArray(relays) && relays.length && isRelays(relays)) known.switch = { relays };
  if (isRecord(color)) known.color = color;
  if (isPower(power)) known.power = power;
  if (isPower(p)) known.power = p;
  if (isReadings(sns)) known.sns = sns;
  if (isRecord(curt)) known.curt = curt;
  Object.assign(data, known);
  if (isEvent(ev)) return ev;
  data.other = { ...data.other, ...other };
  return undefined;
}
