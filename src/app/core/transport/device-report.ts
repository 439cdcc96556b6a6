/*
 * Checks untyped JSON and merges what passes into a device's known state, in place. Small
 * predicates judge each known field of a report, and the accepted ones are collected first and
 * then assigned together. Fields without a predicate end up in `other`, unless the report carries
 * an event.
 */
import { DeviceData, DeviceEventMessage } from '../model/device-message';
import { jsonOrText } from '../model/http-error';

export type JsonRecord = Record<string, unknown>;

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Parses a JSON object; undefined for any other text. */
export function parseRecord(text: string): JsonRecord | undefined {
  const value = jsonOrText(text);
  if (isRecord(value)) return value;
  console.warn('Ignored an invalid message from the broker:', text.slice(0, 80));
  return undefined;
}

/**
 * Number('') and Number(null) are 0, so the empty string and other types are excluded first; '12'
 * passes and 'on' does not.
 */
const isNumber = (value: unknown) =>
  value !== '' && ['number', 'string'].includes(typeof value) && Number.isFinite(Number(value));
const isRelay = (value: unknown) => typeof value === 'boolean' || isNumber(value);
const isListOf = (isItem: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.every(isItem);
const areRelays = isListOf(isRelay);
/**
 * Missing parts get a valid default, so a partial board passes, but one bad item rejects the whole
 * board.
 */
const isSwitchReport = (value: unknown) =>
  isRecord(value) &&
  areRelays(value.relays ?? []) &&
  isNumber(value.dimmer ?? 0) &&
  isListOf(isNumber)(value.dimmers ?? []);
const isPower = (value: unknown) => isNumber(value) || isRecord(value);
const areSensorReadings = (value: unknown) =>
  isRecord(value) && Object.values(value).every(isListOf(isRecord));
const isEvent = (value: unknown): value is DeviceEventMessage['ev'] =>
  isRecord(value) && typeof value.name === 'string';

/**
 * Merges a device's report into its known state and returns the event that it contains, if any.
 * Invalid fields are ignored.
 */
export function mergeReport(
  data: DeviceData,
  { switch: switchReport, relays, color, power, p, sns, curt, ev, ...other }: JsonRecord,
): DeviceEventMessage['ev'] | undefined {
  const changes: JsonRecord = {};
  if (isSwitchReport(switchReport)) changes.switch = switchReport;
  // Has to follow the check of `switch`, so that bare relays win. An empty list would pass
  // `areRelays` and wipe the known board, hence the length check.
  if (Array.isArray(relays) && relays.length && areRelays(relays)) changes.switch = { relays };
  if (isRecord(color)) changes.color = color;
  if (isPower(power)) changes.power = power;
  if (isPower(p)) changes.power = p;
  if (areSensorReadings(sns)) changes.sns = sns;
  if (isRecord(curt)) changes.curt = curt;
  // Runs before the event is returned, so a report with both still updates the state.
  Object.assign(data, changes);
  if (isEvent(ev)) return ev;
  data.other = { ...data.other, ...other };
  return undefined;
}
