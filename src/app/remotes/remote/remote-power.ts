type HasKey = (key: string) => boolean;

/** The key to send at once, or keys for the user to choose from. */
export type PowerChoice = string | { label: string; key: string }[] | undefined;

const on = (key: string) => ({ label: 'RealRemotePage.on', key });
const off = (key: string) => ({ label: 'RealRemotePage.off', key });

/** Televisions without a POWER key have one for on and one for off. */
export const televisionPowerKey = (has: HasKey): PowerChoice =>
  has('POWER') ? 'POWER' : [on('POWER ON'), off('POWER OFF')];

/** Sends a key at once if its counterpart is missing; off keys take precedence. */
export function homeAutomationPowerKey(has: HasKey): PowerChoice {
  const firstPresent = (...keys: string[]) => keys.find(has);
  const isAlone = (key: string, other: string) => has(key) && !has(other);
  if (!firstPresent('POWER ON', 'POWER OFF', 'ALL ON', 'ALL OFF')) return firstPresent('POWER');
  if (isAlone('ALL OFF', 'ALL ON') || isAlone('POWER OFF', 'POWER ON'))
    return firstPresent('ALL OFF', 'POWER OFF');
  if (isAlone('ALL ON', 'ALL OFF') || isAlone('POWER ON', 'POWER OFF'))
    return firstPresent('ALL ON', 'POWER ON');
  return [off(firstPresent('POWER OFF', 'ALL OFF')!), on(firstPresent('POWER ON', 'ALL ON')!)];
}
