import { HttpErrorObject } from '../model/http-error';

/** The delay after that many failed attempts: from 1 s to 30 s. */
export const backoffMs = (failures: number) => Math.min(30_000, 1000 * 1.25 ** failures);

/** Whether the same request may succeed later: no response, or a server error. */
export const isRetryable = ({ status }: HttpErrorObject) => !status || status >= 500;
