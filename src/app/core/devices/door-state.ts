import { toTimestamp } from '../utils/time';
import { DeviceData, DeviceMessage } from '../model/device-message';
import { LastSeen } from '../rest/devices.calls';

/** A door and its sensor; undefined values are unknown. */
export interface DoorState {
  closed?: boolean | undefined;
  /** Timestamp of the last opening or closing. */
  at?: number | undefined;
  /** In per cent. */
  battery?: number | undefined;
}

const parseInteger = (value: unknown) => {
  const number = parseInt(String(value), 10);
  return isNaN(number) ? undefined : number;
};
const parseClosed = (value: unknown) => {
  const number = parseInteger(value);
  return number === 0 || number === 1 ? number === 1 : undefined;
};

export const toDoorState = ({ data = {} }: LastSeen): DoorState => ({
  closed: parseClosed(data.lastSeenValue),
  at: toTimestamp(data.lastSeen as string | undefined) ?? undefined,
  battery: parseInteger(data.batteryValue),
});

/** Sensors repeat the door's state in each report: the time changes only with the state. */
export function applyDoorReport(
  before: DoorState,
  message: DeviceMessage,
  now?: number,
): DoorState {
  const { sns = {} } = (message as { data?: DeviceData }).data ?? {};
  const closed = parseClosed(sns.door?.[0]?.v);
  const battery = parseInteger(sns.bat?.[0]?.v) ?? before.battery;
  const isChanged = closed !== undefined && closed !== before.closed;
  return { ...before, battery, ...(isChanged && { closed, at: now }) };
}

/** The sensor's reports are newer than the cloud's response, which alone knows when the door moved. */
export const mergeLastSeen = (lastSeen: DoorState, live: DoorState = {}): DoorState => ({
  ...(live.closed === undefined || live.closed === lastSeen.closed ? lastSeen : live),
  battery: live.battery ?? lastSeen.battery,
});
