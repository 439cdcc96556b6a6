import { InternetStatus } from '../storage/local.service';

/** A road that is silent for so long is followed by the other one. */
export const fallbackAfterMs = 3000;

export type Transport = 'cloud' | 'local' | 'unreachable' | 'none';

/** Three digits: internet, message broker, home network; "-1" stands for an internet that nobody tested yet. */
export const reachabilityCode = (
  internet: InternetStatus | null,
  heard: boolean,
  answers: boolean,
): string => `${internet ? digits[internet] : -1}${Number(heard)}${Number(answers)}`;

const digits = { online: 1, offline: 0 };

/**
 * Does the second as well when the first has failed or is silent for that long, or says itself
 * that its road has gone. Whichever succeeds counts; when neither does, it fails as the first did.
 */
export async function withFallback(
  first: (isClosed: () => void) => Promise<unknown>,
  second: (failure?: unknown) => Promise<unknown>,
  timeoutMs: number,
): Promise<void> {
  const { promise: silent, resolve } = Promise.withResolvers<string>();
  const isClosed = () => resolve('silent');
  setTimeout(isClosed, timeoutMs);
  const answer = first(isClosed);
  try {
    if ((await Promise.race([answer, silent])) !== 'silent') return;
    await Promise.any([answer, second()]);
  } catch (failure) {
    await (failure instanceof AggregateError ? answer : second(failure).catch(() => answer));
  }
}

/** By which road a command goes; `preferLocal` is the user's choice where all roads are open. */
export function chooseTransport(code: string, preferLocal: boolean): Transport {
  if (!/^[01]{3}$/.test(code)) return 'none';
  if (code === '110' || (code === '111' && !preferLocal)) return 'cloud';
  return code.endsWith('1') ? 'local' : 'unreachable';
}
