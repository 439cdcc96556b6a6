const fans = ['FAN', ...[2, 3, 4, 5, 6, 7, 8, 9, 10].map((fan) => `FAN${fan}`)];

/** The keys of a home-automation remote by what they are for, in the order of the codeset. */
export function keyGroups(keys: string[]) {
  const lights = keys.filter((key) => key.includes('LIGHT '));
  const found = (key: string) => (keys.includes(key) ? key : undefined);
  const groups = fans
    .map((fan) => ({
      up: found(`${fan} UP`),
      power: found(`${fan} POWER`),
      down: found(`${fan} DOWN`),
    }))
    .filter(({ up, power, down }) => up ?? power ?? down);
  const listed: unknown[] = [
    ...lights,
    ...groups.flatMap((fan) => Object.values(fan)),
    'POWER ON',
    'POWER OFF',
  ];
  return { lights, fans: groups, others: keys.filter((key) => !listed.includes(key)) };
}

/** What stands behind "TIMER " in the names of a fan's timer keys. */
export const timerLabels = (keys: string[]) =>
  keys.filter((key) => key.startsWith('TIMER')).map((key) => key.slice('TIMER '.length));
