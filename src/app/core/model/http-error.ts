/** The one failure shape of every request; `status` 0 means that no answer came. */
export interface HttpErrorObject {
  status: number;
  /** The answer's body, parsed. */
  error?: unknown;
  /** The body's JSON text; absent without a body. */
  _body?: string;
  statusText?: string;
  /** Whoever asked has taken it back meanwhile. */
  aborted?: true;
  /** Says what is wrong when the application itself refuses a request. */
  message?: string;
}

export type Ok<Answer = unknown> = (answer: Answer, origin?: 'server') => void;
export type Err = (failure?: HttpErrorObject) => void;

/** For requests that fail because somebody else has deleted what they are about. */
export const onNotFound =
  (handler: () => unknown): Err =>
  (failure) =>
    void (failure?.status === 404 && handler());

/**
 * Without an answer the request may have worked all the same. The gateway says so; a page that then
 * spoke of a failure would contradict it.
 */
export const hasResponse = (failure?: HttpErrorObject): boolean => failure?.status !== 0;

/** The failure that an answer stands for, or that there was no answer. */
export function makeErrObj(answer?: {
  status: number;
  statusText?: string;
  body: string;
}): HttpErrorObject {
  if (!answer) return { status: 0, error: {} };
  const { body, ...failure } = answer;
  if (!body) return { ...failure, error: null };
  const error = jsonOrText(body);
  return { ...failure, error, _body: JSON.stringify(error) };
}

export function jsonOrText(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return body;
  }
}
