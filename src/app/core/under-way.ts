import { Err, Ok } from './model/http-error';

export type Request<Answer> = (ok: Ok<Answer>, err: Err) => void;

/** Sends a request; `ended` follows when `done` has finished its work, or the request has failed. */
export function sendUntilDone<Answer>(
  request: Request<Answer>,
  done: (answer: Answer) => unknown,
  failed: Err,
  ended: () => void,
) {
  request(
    async (answer) => {
      try {
        await done(answer);
      } finally {
        ended();
      }
    },
    (failure) => {
      ended();
      failed(failure);
    },
  );
}
