/**
 * The name of the account's time zone, "Dubai", while clocks there differ from the phone's. Undefined
 * while they are equal, and without a valid zone.
 */
export function findOtherAccountZone(
  timezone: string | undefined,
  at = new Date(),
): string | undefined {
  try {
    // Zones with different names may have the same time, and offsets change in the course of a year.
    const isSameTime = at.toLocaleString('en', { timeZone: timezone }) === at.toLocaleString('en');
    return isSameTime || !timezone ? undefined : toReadableName(timezone);
  } catch {
    return undefined;
  }
}

/** The name of the phone's time zone, while clocks there differ from those in the account's zone. */
export const findOtherPhoneZone = (accountZone: string | undefined, at = new Date()) =>
  findOtherAccountZone(accountZone, at) &&
  toReadableName(Intl.DateTimeFormat().resolvedOptions().timeZone);

/** What clocks in the account's time zone show at a time, "07:05"; without a valid zone those of the phone. */
export function clockTimeIn(timezone: string | undefined, at: Date): string {
  const style = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;
  try {
    return at.toLocaleTimeString('en', { ...style, timeZone: timezone });
  } catch {
    return at.toLocaleTimeString('en', style);
  }
}

/** Browsers still report the zone of India by its former name. */
const toReadableName = (zone: string) =>
  zone.split('/').at(-1)!.replace('Calcutta', 'Kolkata').replaceAll('_', ' ');
