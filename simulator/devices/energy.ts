import { getDeviceType } from './device-types.ts';
import type { Device } from '../world.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const calculateWatts = ({ state, switch_appliances, load = 1 }: Device) =>
  switch_appliances.reduce(
    (sum, { active_wattage }, index) =>
      sum + (state.switch?.relays[index] ? Math.round(active_wattage * load) : 0),
    0,
  );

/** Adds the energy used since the last update, by hour. */
export function updateEnergy(device: Device, now: number) {
  const watts = getDeviceType(device.device_type).reports_power ? calculateWatts(device) : 0;
  for (let at = device.metered; watts > 0 && at < now;) {
    // When clocks go back, `setMinutes` would return to the first of the two equal hours.
    const from = at - new Date(at).getMinutes() * MINUTE - (at % MINUTE);
    const until = Math.min(now, from + HOUR);
    let hour = device.energy.at(-1);
    if (hour?.from !== from) device.energy.push((hour = { from, joules: 0 }));
    hour.joules += (watts * (until - at)) / 1000;
    at = until;
  }
  device.metered = now;
}

/** Updates the power in a device's report. */
export function updatePower(device: Device) {
  if (getDeviceType(device.device_type).reports_power)
    device.state.power = { power: calculateWatts(device) };
}
