/** The speed of a fan after a key was sent to it; most keys leave it as it is. */
export function speedAfter(key: string, current: number): number {
  const chosen = /^SET SPEED (\d+)$/.exec(key)?.[1];
  if (chosen) return Number(chosen);
  return current + Number(key === 'FAN UP') - Number(key === 'FAN DOWN');
}
