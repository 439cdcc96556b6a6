import type { Platform } from '../platform.ts';
import type { Device, SceneAction, World } from '../world.ts';
import { moveCurtain } from './curtain.ts';
import { sendSignals, readActionSignals } from './infrared.ts';
import { setLight } from './light.ts';
import { setDimmer, setSwitch } from './switch.ts';

/** Runs a switch command: on or off, or a dimmer level. */
export function runSwitchCommand(device: Device, command: Record<string, unknown>): boolean {
  const switchNo = Number(command.switch_no);
  if (command.act_type === 'regulate')
    return setDimmer(device, switchNo, Number(command.dimm_value));
  const state = command.switch_state;
  return (state === 0 || state === 1) && setSwitch(device, switchNo, state === 1);
}

/**
 * Sets a light's colour or brightness and, if the action contains a switch state, turns it on or
 * off.
 */
const createLightAction =
  (type: string, readValue: (action: SceneAction) => unknown) =>
  (device: Device, action: SceneAction) =>
    setLight(device, type, readValue(action)) &&
    (typeof action.switch_state !== 'number' ||
      runSwitchCommand(device, { ...action, act_type: 'switch' }));

const actionHandlers: Record<
  string,
  (device: Device, action: SceneAction, world: World) => boolean
> = {
  switchAction: runSwitchCommand,
  colorAction: createLightAction('MQTT_TOPIC_COLOR_RGB', ({ color_value }) => color_value),
  tempAction: createLightAction('MQTT_TOPIC_KELVIN', ({ kelvin_value }) => kelvin_value),
  brightnessAction: createLightAction(
    'MQTT_TOPIC_BRIGHTNESS',
    ({ brightness_value = NaN }) => brightness_value * 2.55,
  ),
  curtainAction: (device, { curtain_action }) => moveCurtain(device, curtain_action),
  irAction: (device, action, world) => sendSignals(world, device, readActionSignals(world, action)),
};

/**
 * Runs an action of a scene, schedule or workflow; false if the device is offline or cannot do it.
 */
export function runAction(
  platform: Platform,
  home: string,
  action: SceneAction,
  username: string,
): boolean {
  const device = platform.world.devices.find((one) => one._id === action.UDid && one.home === home);
  const handler = actionHandlers[action.actionType];
  if (!device || !handler || !platform.isConnected(device)) return false;
  return platform.runCommand(device, username, () => handler(device, action, platform.world));
}
