import type { Platform } from '../platform.ts';
import type { Device, SceneAction, World } from '../world.ts';
import { draw } from './curtain.ts';
import { blast, signalsOfAction } from './infrared.ts';
import { shine } from './light.ts';
import { dim, turn } from './switch.ts';

/** A switch command as the application sends it: on or off, or a dimmer's level. */
export function obey(device: Device, command: Record<string, unknown>): boolean {
  const no = Number(command.switch_no);
  if (command.act_type === 'regulate') return dim(device, no, Number(command.dimm_value));
  const state = command.switch_state;
  return (state === 0 || state === 1) && turn(device, no, state === 1);
}

/** Changes a light's look and, where the action says so, turns it on or off. */
const light =
  (type: string, valueOf: (action: SceneAction) => unknown) =>
  (device: Device, action: SceneAction) =>
    shine(device, type, valueOf(action)) &&
    (typeof action.switch_state !== 'number' || obey(device, { ...action, act_type: 'switch' }));

const works: Record<string, (device: Device, action: SceneAction, world: World) => boolean> = {
  switchAction: obey,
  colorAction: light('MQTT_TOPIC_COLOR_RGB', ({ color_value }) => color_value),
  tempAction: light('MQTT_TOPIC_KELVIN', ({ kelvin_value }) => kelvin_value),
  brightnessAction: light(
    'MQTT_TOPIC_BRIGHTNESS',
    ({ brightness_value = NaN }) => brightness_value * 2.55,
  ),
  curtainAction: (device, { curtain_action }) => draw(device, curtain_action),
  irAction: (device, action, world) => blast(world, device, signalsOfAction(world, action)),
};

/** Carries out an action that a home has planned, with a device of its own; false when the device did not do it. */
export function perform(
  platform: Platform,
  home: string,
  action: SceneAction,
  username: string,
): boolean {
  const device = platform.world.devices.find((one) => one._id === action.UDid && one.home === home);
  const work = works[action.actionType];
  if (!device || !work || !platform.isConnected(device)) return false;
  return platform.runCommand(device, username, () => work(device, action, platform.world));
}
