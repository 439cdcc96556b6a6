const fanNames = ['FAN', ...[2, 3, 4, 5, 6, 7, 8, 9, 10].map((fan) => `FAN${fan}`)];

/** The keys of a home-automation remote by what they are for, in the order of the codeset. */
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
  return { lights, fans: fans, others: keys.filter((key) => !grouped.includes(key)) };
}

/** What stands behind "TIMER " in the names of a fan's timer keys. */
export const listTimerLabels = (keys: string[]) =>
  keys.filter((key) => key.startsWith('TIMER')).map((key) => key.slice('TIMER '.length));
