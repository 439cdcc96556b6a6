import { InternetStatus } from '../storage/local.service';

/** How a command reaches a device. */
export type Transport = 'cloud' | 'lan';

/** Without an answer for this time, a command is also sent over the other transport. */
export const fallbackAfterMs = 3000;
/** A device on the LAN answers at once or not at all. */
export const lanTimeoutMs = 4000;

const internetDigits = { online: 1, offline: 0 };

/**
 * Three digits: internet, message broker, LAN. The first is "-1" while the internet was not tested yet.
 */
export const reachabilityCode = (
  internet: InternetStatus | null,
  isOnlineViaBroker: boolean,
  isOnlineViaLan: boolean,
): string =>
  `${internet ? internetDigits[internet] : -1}${Number(isOnlineViaBroker)}${Number(isOnlineViaLan)}`;

/** `preferLan` is the user's setting for devices that both transports reach. */
export function chooseTransport(
  code: string,
  preferLan: boolean,
): Transport | 'unreachable' | 'none' {
  if (!/^[01]{3}$/.test(code)) return 'none';
  if (code === '110' || (code === '111' && !preferLan)) return 'cloud';
  return code.endsWith('1') ? 'lan' : 'unreachable';
}

/**
 * Starts the second attempt when the first one fails, has no result after `timeoutMs` or calls
 * `startSecond`. Resolves with the first success; when both fail, rejects as the first did.
 */
export async function withFallback(
  first: (startSecond: () => void) => Promise<unknown>,
  second: (failure?: unknown) => Promise<unknown>,
  timeoutMs: number,
): Promise<void> {
  const timeout = Promise.withResolvers<'timed out'>();
  const startSecond = () => timeout.resolve('timed out');
  setTimeout(startSecond, timeoutMs);
  const firstResult = first(startSecond);
  try {
    if ((await Promise.race([firstResult, timeout.promise])) !== 'timed out') return;
  } catch (failure) {
    await second(failure).catch(() => firstResult);
    return;
  }
  await Promise.any([firstResult, second()]).catch(() => firstResult);
}
