import type { Device, SwitchAppliance } from '../world.ts';

/** Turns an output on or off; 0 means all outputs. */
export function setSwitch({ state }: Device, switchNo: number, on: boolean): boolean {
  const relays = state.switch?.relays;
  if (!relays || !Number.isInteger(switchNo) || switchNo < 0 || switchNo > relays.length)
    return false;
  relays.forEach((_, index) => {
    if (switchNo === 0 || switchNo === index + 1) relays[index] = on ? 1 : 0;
  });
  return true;
}

const findDimmerIndex = (device: Device, switchNo: number) =>
  device.switch_appliances
    .filter(({ switch_type }) => switch_type === 'regulator')
    .findIndex(({ switch_no }) => switch_no === switchNo);

/** Sets a dimmer to a level from 0 to 100. */
export function setDimmer(device: Device, switchNo: number, level: number): boolean {
  const { switch: state } = device.state;
  const index = findDimmerIndex(device, switchNo);
  if (!state || index < 0 || !(level >= 0 && level <= 100)) return false;
  // The owner uses this dimmer as a plain switch.
  if (device.features.use_dimmer_1?.data.isEnabled === true) level = 99;
  if (state.dimmers) state.dimmers[index] = level;
  else state.dimmer = level;
  return true;
}

/** Converts a dimmer's level to a step of the application's slider. */
export function getDimmerStep(device: Device, { switch_no, dimming_steps = 5 }: SwitchAppliance) {
  const { switch: state } = device.state;
  const level = state?.dimmers?.[findDimmerIndex(device, switch_no)] ?? state?.dimmer ?? 0;
  if (level >= 99) return dimming_steps;
  return Math.max(1, Math.floor(level / (100 / dimming_steps) + 1e-9));
}
