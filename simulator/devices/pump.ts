/*
 * Gives running pumps a new load every simulated minute and reports them, with one timer that
 * renews itself and is started again after a reset.
 */
import type { Platform } from '../platform.ts';
import { updateEnergy } from './energy.ts';

const minuteMs = 60_000;

/** Varies the load of running pumps every minute; every tenth minute is an overload. */
export function startPumps(platform: Platform) {
  const { clock, resetListeners: whenReset } = platform;
  let minute = 0;

  const updatePumps = () => {
    scheduleUpdate();
    minute++;
    const isOverload = minute % 10 === 0;
    for (const device of platform.world.devices) {
      const { HS, switch: switchState } = device.state;
      const isRunning = switchState?.relays.some(Boolean);
      // A stopped pump whose HS is still 3 is handled once more, which brings it back to 2.
      if (!HS || (!isRunning && HS !== 3)) continue;
      updateEnergy(device, clock.now());
      // Normally between 0.95 and 1.05.
      device.load = isOverload ? 1.6 : 1 + Math.sin(minute) / 20;
      device.state.HS = isRunning && isOverload ? 3 : 2;
      platform.report(device);
    }
  };
  const scheduleUpdate = () => clock.runAt(clock.now() + minuteMs, updatePumps);
  scheduleUpdate();
  whenReset.push(scheduleUpdate);
}
