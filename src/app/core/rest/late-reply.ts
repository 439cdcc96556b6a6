import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { commandLifetimeMs } from './calls';

/** Commands that were tapped while this one was awaited have reached the end of their own lifetime. */
const listenMs = 2 * commandLifetimeMs;

/** Resolves to why the cloud refused a write, or to undefined when it was accepted. */
export type FinalResult = Promise<HttpErrorObject | undefined>;

/**
 * Sends a write whose caller waits until `timeoutMs` or `signal`. `result` also tells of a reply that
 * comes later, since the cloud may still execute what nobody waits for.
 */
export function sendAndListen(
  send: (signal: AbortSignal) => Promise<unknown>,
  timeoutMs: number,
  signal?: AbortSignal,
): { reply: Promise<unknown>; result: FinalResult } {
  const end = new AbortController();
  const timer = setTimeout(() => end.abort(), listenMs);
  const request = send(end.signal).finally(() => clearTimeout(timer));
  const limits = [AbortSignal.timeout(timeoutMs), ...(signal ? [signal] : [])];
  const givenUp = new Promise<never>((_, reject) =>
    AbortSignal.any(limits).addEventListener('abort', () => reject(makeErrObj())),
  );
  return {
    reply: Promise.race([request, givenUp]),
    result: request.then(
      () => undefined,
      (failure: HttpErrorObject) => failure,
    ),
  };
}
