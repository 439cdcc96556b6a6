import type { Platform } from '../platform.ts';
import type { Device } from '../world.ts';

/** Lets a device join its Wi-Fi with the new settings and then connect to the broker. */
export function joinNetwork(platform: Platform, device: Device) {
  const { clock, world } = platform;
  const usualDelayMs = 5_000 + Math.random() * 10_000;
  clock.runAt(clock.now() + (device.setup === 'late' ? 120_000 : usualDelayMs), () => {
    if (!world.devices.includes(device)) return;
    if (device.setup === 'never') device.access_point = true;
    else platform.setConnected(device, true);
  });
}

/** Moves a device to another network, after it has sent its confirmation. */
export function changeNetwork(platform: Platform, device: Device) {
  const { clock } = platform;
  clock.runAt(clock.now() + 1000, () => {
    platform.setConnected(device, false);
    joinNetwork(platform, device);
  });
}
