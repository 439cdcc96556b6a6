import { formatDate } from '@angular/common';
import { formatHour } from '../core/devices/energy';
import { percentOfScale } from '../core/devices/sensors';
import { toTimestamp } from '../core/utils/time';
import { SensorDayEntry } from '../core/rest/devices.calls';

export interface DoorEvent {
  time: string;
  closed: boolean;
}
export interface HourValue {
  time: string;
  value: number;
}

/**
 * The door's events of a day, newest first; entries that are neither opened nor closed are left
 * out.
 */
export const toDoorEvents = (entries: SensorDayEntry[]): DoorEvent[] =>
  entries
    .flatMap(({ timestamp, door }) => {
      const at = toTimestamp(timestamp);
      return at !== null && ['0', '1'].includes(String(door))
        ? { at, closed: Number(door) === 1 }
        : [];
    })
    .sort((a, b) => b.at - a.at)
    .map(({ at, closed }) => ({ time: formatDate(at, 'HH:mm:ss', 'en'), closed }));

/**
 * A sensor's hourly values, newest first and in the unit of its live value; hours without a value
 * are left out.
 */
export const toHourValues = (entries: SensorDayEntry[], sensor: string): HourValue[] =>
  entries
    .flatMap(({ _id, val }) =>
      typeof val === 'number' && typeof _id === 'number' ? { _id, val } : [],
    )
    .sort((a, b) => b._id - a._id)
    .map(({ _id, val }) => ({
      time: formatHour(_id),
      value: sensor === 'lux' ? (percentOfScale(val) ?? 0) : Math.round(100 * val) / 100,
    }));
