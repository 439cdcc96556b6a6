/*
 * Turns live devices into flat rows for one status, ordered by device and then by switch number.
 */
import { LiveDevice } from '../core/devices/live-device';
import { outputName } from '../core/utils/devices';

export type SwitchStatus = 'unReachable' | 'Online' | 'Offline';

/** A switch in a list of the dashboard. */
export interface SwitchRow {
  deviceName: string;
  switchName: string;
  roomName: string;
}

/** Lists the switches that the dashboard counts under this status. */
export function listSwitchesByStatus(
  devices: readonly LiveDevice[],
  status: SwitchStatus,
): SwitchRow[] {
  return devices.flatMap((device) => {
    const { name, room, switches } = device.listed();
    const states = device.switchStates();
    // Either list may be the longer one. With two states and three records the count is 3, and the
    // third switch, having no state, is 'unReachable'.
    const count = Math.max(states.length, switches.length);
    return Array.from({ length: count }, (_, index) => index).flatMap((index) => {
      const isOn = states[index];
      // Undefined has to be told apart from false first: false means reported as off, which is
      // 'Offline' here.
      const switchStatus = isOn === undefined ? 'unReachable' : isOn ? 'Online' : 'Offline';
      // Index 0 is switch 1, hence the + 1 wherever a switch number is needed.
      if (switchStatus !== status || device.hiddenSwitches().has(index + 1)) return [];
      const record = device.switchAt(index + 1).record();
      const switchName = outputName(record?.name, name, index + 1);
      return { deviceName: name, switchName, roomName: room?.name ?? '' };
    });
  });
}
