import { Err, Ok } from '../model/http-error';
import { Schema } from './schema';

/** How a request behaves toward the user and the internet status. */
export interface CallOptions {
  /** Shows the loading overlay meanwhile. */
  overlay?: boolean;
  /** Leaves the wording of a failure to the caller. */
  quiet?: boolean;
  /** A missing answer says nothing about the internet status. */
  silent?: boolean;
  /** The phone acknowledges the tap. */
  vibrate?: boolean;
  /** Hears at once that neither an answer came nor the cloud is there; `err` follows when that is sure. */
  cloudGone?: () => void;
  /** After that long without an answer it has failed; 40 s unless set. */
  timeoutMs?: number;
  /** What cannot be missing in the answer to a question. */
  schema?: Schema;
  /** When it aborts, nothing of the request leaves any more, and nobody is told how it ended. */
  signal?: AbortSignal;
  /** It does something, and must do it once; all other requests may be repeated. */
  isWrite?: boolean;
}

/** One request to the cloud and whom to answer. */
export interface Call extends CallOptions {
  verb: 'get' | 'post' | 'put';
  path: string;
  body?: unknown;
  ok: Ok<never>;
  err: Err;
}

export const get = <Answer>(
  path: string,
  ok: Ok<Answer>,
  err: Err,
  manner?: CallOptions,
): Call => ({
  verb: 'get',
  path,
  ok,
  err,
  overlay: true,
  ...manner,
});

export const post = <Answer>(
  path: string,
  body: unknown,
  ok: Ok<Answer>,
  err: Err,
  manner?: CallOptions,
): Call => ({ verb: 'post', path, body, ok, err, overlay: true, isWrite: true, ...manner });

export const put = <Answer>(path: string, body: unknown, ok: Ok<Answer>, err: Err): Call => ({
  ...post(path, body, ok, err, { quiet: true }),
  verb: 'put',
});

/** For requests that would ask nothing: the caller has its answer at once. */
export function answered<Answer>(ok: Ok<Answer>, answer: Answer): undefined {
  ok(answer);
}

/** The most frequent row: the body goes out as it is. */
export const posting =
  <Body, Answer = unknown>(path: string, manner?: CallOptions) =>
  (body: Body, ok: Ok<Answer>, err: Err) =>
    post(path, body, ok, err, manner);

type UrlValue = string | number | boolean | string[] | null | undefined;

/** Percent-encodes each value; the commas of lists stay. */
export const url = (texts: TemplateStringsArray, ...values: UrlValue[]) =>
  String.raw({ raw: texts }, ...values.map(encode));

const encode = (value: UrlValue) => encodeURIComponent(String(value ?? '')).replaceAll('%2C', ',');

export const withoutOverlay: CallOptions = { overlay: false };
/** For a POST that only asks. */
export const readOnly: CallOptions = { overlay: false, isWrite: false };
