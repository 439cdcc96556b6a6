/*
 * Answers questions that a phone would put to the SDKs of outside platforms, by changing or
 * reading the simulated devices directly; a device that is unknown or refuses causes an error.
 */
import { jsonIn } from '../platform.ts';
import type { Platform } from '../platform.ts';
import { macOf } from './config.ts';

/** What the phone's SDKs of the outside platforms do with their devices, by the question's name. */
export const platformAnswers: Record<
  string,
  (platform: Platform, question: Record<string, unknown>) => unknown
> = {
  'lock-reset': ({ world }, { lockData, lockMac }) => {
    const lock = world.devices.find((device) => macOf(device) === lockMac);
    // A lock that is already reset refuses too, so a second reset fails.
    const opens = lock?.device_config.lockData === lockData && !lock?.access_point;
    if (!lock || !opens) throw new Error('The lock refuses');
    lock.access_point = true;
  },
  'camera-data': (platform, { devId }) => {
    // Everything in the settings except these two counts as dps, which is also where camera-change
    // merges its values.
    const { ip, timezoneId, ...dps } = cameraOf(platform, devId).device_config;
    return JSON.stringify({ devId, ip, timezoneId, dps });
  },
  'camera-change': (platform, { devId, dps }) =>
    void Object.assign(cameraOf(platform, devId).device_config, jsonIn(String(dps))),
};

function cameraOf({ world }: Platform, devId: unknown) {
  const camera = world.devices.find(({ meta }) => meta?.ty_dev_id === devId);
  if (!camera) throw new Error('The platform does not know this device');
  return camera;
}
