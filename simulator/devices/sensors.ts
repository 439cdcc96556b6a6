/*
 * Reads sensor values from a device's state, records those that changed, and lets them follow a
 * simulated daily weather. All values are kept as text in the state, with temperature and humidity
 * sharing one entry, and become numbers when read.
 */
import type { Platform } from '../platform.ts';
import type { Device } from '../world.ts';

/** A device's current sensor readings. */
export function getReadings({ state }: Device): [sensor: string, value: number][] {
  const { temphumid, ...others } = state.sns ?? {};
  // The text '26.5,48' becomes temp 26.5 and hum 48; without the entry both are left out.
  const [temp, hum] = temphumid?.[0]?.v.split(',') ?? [];
  const plainReadings = Object.entries(others).map(
    ([sensor, [first]]) => [sensor, first?.v] as const,
  );
  return [['temp', temp] as const, ['hum', hum] as const, ...plainReadings].flatMap(
    ([sensor, value]) => (value === undefined ? [] : [[sensor, Number(value)]]),
  );
}

/** Stores readings that have changed and returns them with their previous values. */
export function addNewReadings(device: Device, at: number) {
  return getReadings(device).flatMap(([sensor, value]) => {
    // A first reading has no predecessor, so it is stored and returned with before undefined.
    const before = device.readings.findLast((one) => one.sensor === sensor)?.value;
    if (before === value) return [];
    device.readings.push({ at, sensor, value });
    return { sensor, value, before };
  });
}

const weatherMs = 15 * 60_000;

/** Warmest and driest at 15:00; daylight from 6:00 to 18:00. */
function weatherAt(time: number) {
  const hour = new Date(time).getHours() + new Date(time).getMinutes() / 60;
  // A sine over 24 hours that peaks six hours after its start: 32 degrees and 40 % at 15:00, 20
  // degrees and 56 % at 3:00. The light peaks with 600 at noon, and its negative half is cut to 0.
  const wave = (from: number) => Math.sin(((hour - from) * Math.PI) / 12);
  return { temp: 26 + 6 * wave(9), hum: 48 - 8 * wave(9), lux: Math.max(0, 600 * wave(6)) };
}

/** Moves sensor values towards the simulated weather, also after a test has set them. */
export function startWeather(platform: Platform) {
  const { clock, resetListeners: whenReset } = platform;
  const approach = (value: string | undefined, goal: number, digits = 0) =>
    (Number(value) + (goal - Number(value)) / 4).toFixed(digits);

  const updateSensors = () => {
    scheduleUpdate();
    const { temp, hum, lux } = weatherAt(clock.now());
    for (const device of platform.world.devices) {
      const { temphumid: [air] = [], lux: [light] = [] } = device.state.sns ?? {};
      if (!air && !light) continue;
      const [temperature, humidity] = air?.v.split(',') ?? [];
      if (air) air.v = `${approach(temperature, temp, 1)},${approach(humidity, hum)}`;
      if (light) light.v = approach(light.v, lux);
      platform.report(device);
    }
  };
  const scheduleUpdate = () => clock.runAt(clock.now() + weatherMs, updateSensors);
  scheduleUpdate();
  whenReset.push(scheduleUpdate);
}
