/** Returns a fan's speed after a key was sent; most keys do not change it. */
export function speedAfter(key: string, current: number): number {
  const chosen = /^SET SPEED (\d+)$/.exec(key)?.[1];
  if (chosen) return Number(chosen);
  return current + Number(key === 'FAN UP') - Number(key === 'FAN DOWN');
}
