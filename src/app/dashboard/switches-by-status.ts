import { LiveDevice } from '../core/devices/live-device';
import { outputName } from '../core/utils/devices';

export type OutputKind = 'unReachable' | 'Online' | 'Offline';

/** One output in a list of the dashboard. */
export interface OutputRow {
  deviceName: string;
  switchName: string;
  roomName: string;
}

/** Names the outputs that the dashboard counts as one kind. */
export function outputRows(devices: readonly LiveDevice[], kind: OutputKind): OutputRow[] {
  return devices.flatMap((device) => {
    const { name, room, switches } = device.about();
    const states = device.switchStates();
    const count = Math.max(states.length, switches.length);
    return Array.from({ length: count }, (_, at) => at).flatMap((at) => {
      const on = states[at];
      const is = on === undefined ? 'unReachable' : on ? 'Online' : 'Offline';
      if (is !== kind || device.hiddenSwitches().has(at + 1)) return [];
      const record = device.switchAt(at + 1).record();
      const switchName = outputName(record?.name, name, at + 1);
      return { deviceName: name, switchName, roomName: room?.name ?? '' };
    });
  });
}
