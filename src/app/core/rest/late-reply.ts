import { HttpErrorObject, makeErrObj } from '../model/http-error';
import { commandLifetimeMs } from './calls';

/** By then, commands tapped while this one was pending have expired too. */
const listenMs = 2 * commandLifetimeMs;

/** Resolves to why the cloud refused a write, or to undefined when it was accepted. */
export type FinalResult = Promise<HttpErrorObject | undefined>;

/**
 * Sends a write. `reply` is rejected after `timeoutMs` or by `signal`; `result` waits longer, since the cloud may
 * still execute the write.
 */
export function sendAndListen(
  send: (signal: AbortSignal) => Promise<unknown>,
  timeoutMs: number,
  signal?: AbortSignal,
): { reply: Promise<unknown>; result: FinalResult } {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), listenMs);
  const request = send(controller.signal).finally(() => clearTimeout(timer));
  const limits = [AbortSignal.timeout(timeoutMs), ...(signal ? [signal] : [])];
  const timeLimit = new Promise<never>((_, reject) =>
    AbortSignal.any(limits).addEventListener('abort', () => reject(makeErrObj())),
  );
  return {
    reply: Promise.race([request, timeLimit]),
    result: request.then(
      () => undefined,
      (failure: HttpErrorObject) => failure,
    ),
  };
}
