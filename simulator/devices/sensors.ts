import type { Device } from '../world.ts';

/** What a device's sensors read now. */
export function readingsOf({ state }: Device): [sensor: string, value: number][] {
  const { temphumid, ...others } = state.sns ?? {};
  const [temp, hum] = temphumid?.[0]?.v.split(',') ?? [];
  const said = Object.entries(others).map(([sensor, [first]]) => [sensor, first?.v] as const);
  return [['temp', temp] as const, ['hum', hum] as const, ...said].flatMap(([sensor, value]) =>
    value === undefined ? [] : [[sensor, Number(value)]],
  );
}

/** Writes down what a device's sensors say, where it is something new; answers that with what they said before. */
export function remember(device: Device, at: number) {
  return readingsOf(device).flatMap(([sensor, value]) => {
    const before = device.readings.findLast((one) => one.sensor === sensor)?.value;
    if (before === value) return [];
    device.readings.push({ at, sensor, value });
    return { sensor, value, before };
  });
}
