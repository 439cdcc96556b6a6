/** The common format of all request failures. `status` is 0 if there was no response. */
export interface HttpErrorObject {
  status: number;
  /** The parsed response body. */
  error?: unknown;
  /** The response body as JSON; missing if it was empty. */
  _body?: string;
  statusText?: string;
  /** The caller cancelled the request. */
  aborted?: true;
  /** The reason why the application did not send the request. */
  message?: string;
}

export type Ok<Answer = unknown> = (answer: Answer, origin?: 'server') => void;
export type Err = (failure?: HttpErrorObject) => void;

/** Handles failures of requests whose subject was deleted by somebody else. */
export const onNotFound =
  (handler: () => unknown): Err =>
  (failure) =>
    void (failure?.status === 404 && handler());

/**
 * Without a response the request may have succeeded. The user has been told so, and pages must not
 * report a failure.
 */
export const hasResponse = (failure?: HttpErrorObject): boolean => failure?.status !== 0;

/**
 * Whether the request may have succeeded all the same, which is worth finding out. An aborted one is
 * nobody's concern any more: another user may have signed in.
 */
export const isResponseLost = (failure?: HttpErrorObject): boolean =>
  failure?.status === 0 && !failure.aborted;

/** Creates the failure for a response, or for a missing one. */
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

/** Whether a body is a web page, such as the sign-in page of a public network. */
export const isWebPage = (body: string) => /^\s*</.test(body);

export function jsonOrText(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return body;
  }
}
