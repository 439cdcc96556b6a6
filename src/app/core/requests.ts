import { Err, HttpErrorObject, makeErrObj, Ok } from './model/http-error';

export type Request<Answer> = (ok: Ok<Answer>, err: Err) => void;

/** Sends a request; `ended` follows when `done` has finished its work, or the request has failed. */
export function sendUntilDone<Answer>(
  request: Request<Answer>,
  onAnswer: (answer: Answer) => unknown,
  onFailure: Err,
  onEnded: () => void,
) {
  request(
    async (answer) => {
      try {
        await onAnswer(answer);
      } finally {
        onEnded();
      }
    },
    (failure) => {
      onEnded();
      onFailure(failure);
    },
  );
}

/** The answer to a request; undefined when it failed, of which the user has read. */
export const answerOf = <Answer>(
  request: (ok: (answer: Answer) => void, err: Err) => void,
): Promise<Answer | undefined> => new Promise((done) => request(done, () => done(undefined)));

/** How a request ended: with an answer, or with a failure of which the user has read. */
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

/** Why a request failed, of which the user has read; undefined when it succeeded. */
export const failureOf = async (request: Request<unknown>): Promise<HttpErrorObject | undefined> =>
  (await outcomeOf(request)).failure;

/** Whether a request succeeded; the user has read why when it did not. */
export const successOf = async (request: Request<unknown>) => !(await failureOf(request));
