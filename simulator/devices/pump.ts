import type { Platform } from '../platform.ts';
import { meter } from './energy.ts';

const minuteMs = 60_000;

/** Running pumps take now a little more, now a little less, and every tenth minute too much. */
export function startPumps(platform: Platform) {
  const { clock, resetListeners: whenReset } = platform;
  let minute = 0;

  const change = () => {
    next();
    minute++;
    const isTooMuch = minute % 10 === 0;
    for (const device of platform.world.devices) {
      const { HS, switch: board } = device.state;
      const runs = board?.relays.some(Boolean);
      if (!HS || (!runs && HS !== 3)) continue;
      meter(device, clock.now());
      device.load = isTooMuch ? 1.6 : 1 + Math.sin(minute) / 20;
      device.state.HS = runs && isTooMuch ? 3 : 2;
      platform.report(device);
    }
  };
  const next = () => clock.runAt(clock.now() + minuteMs, change);
  next();
  whenReset.push(next);
}
