import type { Platform } from '../platform.ts';
import type { Device, SceneAction } from '../world.ts';
import { draw } from './curtain.ts';
import { blast } from './infrared.ts';
import { shine } from './light.ts';
import { dim, turn } from './switch.ts';

/** A switch command as the application sends it: on or off, or a dimmer's level. */
export function obey(device: Device, command: Record<string, unknown>): boolean {
  const no = Number(command['switch_no']);
  if (command['act_type'] === 'regulate') return dim(device, no, Number(command['dimm_value']));
  const state = command['switch_state'];
  return (state === 0 || state === 1) && turn(device, no, state === 1);
}

const works: Record<string, (device: Device, action: SceneAction) => boolean> = {
  switchAction: obey,
  colorAction: (device, { color_value }) => shine(device, 'MQTT_TOPIC_COLOR_RGB', color_value),
  tempAction: (device, { kelvin_value }) => shine(device, 'MQTT_TOPIC_KELVIN', kelvin_value),
  brightnessAction: (device, { brightness_value = NaN }) =>
    shine(device, 'MQTT_TOPIC_BRIGHTNESS', brightness_value * 2.55),
  curtainAction: (device, { curtain_action }) => draw(device, curtain_action),
  irAction: blast,
};

/** Carries out one action of a scene, a routine or a schedule; false when the device did not. */
export function perform(platform: Platform, action: SceneAction, username: string): boolean {
  const device = platform.world.devices.find(({ _id }) => _id === action.UDid);
  const work = works[action.actionType];
  if (!device || !work || !platform.hears(device)) return false;
  return platform.act(device, username, () => work(device, action));
}
