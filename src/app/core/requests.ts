import { Err, HttpErrorObject, makeErrObj, Ok } from './model/http-error';

export type Request<Answer> = (ok: Ok<Answer>, err: Err) => void;

/** Sends a request. `onEnded` runs after `onAnswer` has completed or the request has failed. */
export function sendUntilDone<Answer>(
  request: Request<Answer>,
  onAnswer: (answer: Answer) => unknown,
  onFailure: Err,
  onEnded: () => void,
) {
  const fail: Err = (failure) => {
    onEnded();
    onFailure(failure);
  };
  const send = async () =>
    request(async (answer) => {
      try {
        await onAnswer(answer);
      } finally {
        onEnded();
      }
    }, fail);
  // An error in the request must not leave the screen busy.
  send().catch((error: unknown) => {
    fail();
    reportError(error);
  });
}

/**
 * The answer to a request, or undefined after a failure that the user has already been told about.
 */
export const answerOf = <Answer>(
  request: (ok: (answer: Answer) => void, err: Err) => void,
): Promise<Answer | undefined> => new Promise((done) => request(done, () => done(undefined)));

/** The answer to a request, or the failure that the user has already been told about. */
export const outcomeOf = <Answer>(
  request: Request<Answer>,
): Promise<
  { answer: Answer; failure?: undefined } | { answer?: undefined; failure: HttpErrorObject }
> =>
  new Promise((done) =>
    request(
      (answer) => done({ answer }),
      (failure = makeErrObj()) => done({ failure }),
    ),
  );

/** Why a request failed, or undefined if it succeeded. The user has already been told. */
export const failureOf = async (request: Request<unknown>): Promise<HttpErrorObject | undefined> =>
  (await outcomeOf(request)).failure;

/** Whether a request succeeded. The user has already been told about a failure. */
export const successOf = async (request: Request<unknown>) => !(await failureOf(request));
