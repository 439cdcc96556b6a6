import { HttpErrorObject } from '../model/http-error';

/** How long to wait after so many attempts in vain: from 1 s to 30 s. */
export const backoffMs = (failures: number) => Math.min(30_000, 1000 * 1.25 ** failures);

/** Whether the same request may succeed later: nobody answered, or the cloud itself had failed. */
export const isRetryable = ({ status }: HttpErrorObject) => !status || status >= 500;
