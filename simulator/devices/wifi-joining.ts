import type { Platform } from '../platform.ts';
import type { Device } from '../world.ts';

/** With its new settings a device looks for the network, and comes to the broker when it has joined. */
export function joinNetwork(platform: Platform, device: Device) {
  const { clock, world } = platform;
  const usualDelayMs = 5_000 + Math.random() * 10_000;
  clock.runAt(clock.now() + (device.setup === 'late' ? 120_000 : usualDelayMs), () => {
    if (!world.devices.includes(device)) return;
    if (device.setup === 'never') device.access_point = true;
    else platform.setConnected(device, true);
  });
}

/** It leaves its network for another one, when it has said that it will. */
export function changeNetwork(platform: Platform, device: Device) {
  const { clock } = platform;
  clock.runAt(clock.now() + 1000, () => {
    platform.setConnected(device, false);
    joinNetwork(platform, device);
  });
}
