const fanNames = ['FAN', ...[2, 3, 4, 5, 6, 7, 8, 9, 10].map((fan) => `FAN${fan}`)];

/** Groups the keys of a home-automation remote by purpose, in the codeset's order. */
export function groupKeys(keys: string[]) {
  const lights = keys.filter((key) => key.includes('LIGHT '));
  const keyIfPresent = (key: string) => (keys.includes(key) ? key : undefined);
  const fans = fanNames
    .map((fan) => ({
      up: keyIfPresent(`${fan} UP`),
      power: keyIfPresent(`${fan} POWER`),
      down: keyIfPresent(`${fan} DOWN`),
    }))
    .filter(({ up, power, down }) => up ?? power ?? down);
  const grouped: unknown[] = [
    ...lights,
    ...fans.flatMap((fan) => Object.values(fan)),
    'POWER ON',
    'POWER OFF',
  ];
  return { lights, fans, others: keys.filter((key) => !grouped.includes(key)) };
}

/** Returns the part of the timer keys' names after "TIMER ". */
export const listTimerLabels = (keys: string[]) =>
  keys.filter((key) => key.startsWith('TIMER')).map((key) => key.slice('TIMER '.length));
