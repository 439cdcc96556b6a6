type Has = (key: string) => boolean;

/** What one power key does: it sends a key, or asks first which of two is meant. */
export type PowerChoice = string | { label: string; key: string }[] | undefined;

const on = (key: string) => ({ label: 'RealRemotePage.on', key });
const off = (key: string) => ({ label: 'RealRemotePage.off', key });

/** Televisions without a single power key have two. */
export const televisionPowerKey = (has: Has): PowerChoice =>
  has('POWER') ? 'POWER' : [on('POWER ON'), off('POWER OFF')];

/** One of a pair that stands alone is sent at once; what turns off goes before what turns on. */
export function homeAutomationPowerKey(has: Has): PowerChoice {
  const first = (...keys: string[]) => keys.find(has);
  const alone = (key: string, other: string) => has(key) && !has(other);
  if (!first('POWER ON', 'POWER OFF', 'ALL ON', 'ALL OFF')) return first('POWER');
  if (alone('ALL OFF', 'ALL ON') || alone('POWER OFF', 'POWER ON'))
    return first('ALL OFF', 'POWER OFF');
  if (alone('ALL ON', 'ALL OFF') || alone('POWER ON', 'POWER OFF'))
    return first('ALL ON', 'POWER ON');
  return [off(first('POWER OFF', 'ALL OFF')!), on(first('POWER ON', 'ALL ON')!)];
}
