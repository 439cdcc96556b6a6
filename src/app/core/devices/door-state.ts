import { toTimestamp } from '../utils/time';
import { DeviceData, DeviceMessage } from '../model/device-message';
import { LastSeen } from '../rest/devices.calls';

/** What is known of a door and its sensor. */
export interface DoorState {
  closed?: boolean | undefined;
  /** When it was opened or closed, in milliseconds. */
  at?: number | undefined;
  /** In per cent. */
  battery?: number | undefined;
}

const wholeNumber = (value: unknown) => {
  const number = parseInt(String(value), 10);
  return isNaN(number) ? undefined : number;
};
const parseClosed = (value: unknown) => {
  const number = wholeNumber(value);
  return number === 0 || number === 1 ? number === 1 : undefined;
};

export const toDoorState = ({ data = {} }: LastSeen): DoorState => ({
  closed: parseClosed(data.lastSeenValue),
  at: toTimestamp(data.lastSeen as string | undefined) ?? undefined,
  battery: wholeNumber(data.batteryValue),
});

/** The sensor repeats the door's state with each report: only a change is an event. */
export function applyDoorReport(known: DoorState, message: DeviceMessage, now?: number): DoorState {
  const { sns = {} } = (message as { data?: DeviceData }).data ?? {};
  const closed = parseClosed(sns.door?.[0]?.v);
  const battery = wholeNumber(sns.bat?.[0]?.v) ?? known.battery;
  const isEvent = closed !== undefined && closed !== known.closed;
  return { ...known, battery, ...(isEvent && { closed, at: now }) };
}

/** The cloud's answer beside what the sensor said while it was on its way: the cloud knows since when. */
export const mergeLastSeen = (told: DoorState, live: DoorState = {}): DoorState => ({
  ...(live.closed === undefined || live.closed === told.closed ? told : live),
  battery: live.battery ?? told.battery,
});
