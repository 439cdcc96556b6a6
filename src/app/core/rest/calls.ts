import { Err, Ok } from '../model/http-error';
import { Schema } from './schema';
import { Write } from './write';

/** How a request behaves toward the user, the connection status and other requests. */
export interface CallOptions {
  /** Shows the loading overlay until the request has ended. */
  loader?: boolean;
  /** Leaves error messages to the caller. */
  quiet?: boolean;
  /** A missing response says nothing about the connection status. */
  silent?: boolean;
  /** Haptic feedback for the tap. */
  vibrate?: boolean;
  /** Called as soon as a ping fails after a missing response; `err` follows later. */
  onCloudUnreachable?: () => void;
  /** Time limit of a single attempt; 40 s unless set. */
  timeoutMs?: number;
  /** What the response must contain. */
  schema?: Schema;
  /** Changes something, so that it is sent only once; reads may be repeated. */
  isWrite?: boolean;
  /**
   * What a write changes: the id of a record, or a part of a device. Writes about the same thing are sent one after
   * another.
   */
  about?: readonly string[];
  /** For commands to devices: counted from the tap, also while the phone sleeps. */
  lifetimeMs?: number;
  /** The write that the request is sent for, if the caller needs to know more of it. */
  write?: Write;
}

/** A request to the cloud with its callbacks. */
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
  options?: CallOptions,
): Call => ({
  verb: 'get',
  path,
  ok,
  err,
  loader: true,
  ...options,
});

export const post = <Answer>(
  path: string,
  body: unknown,
  ok: Ok<Answer>,
  err: Err,
  options?: CallOptions,
): Call => ({ verb: 'post', path, body, ok, err, loader: true, isWrite: true, ...options });

export const put = <Answer>(
  path: string,
  body: unknown,
  ok: Ok<Answer>,
  err: Err,
  options?: CallOptions,
): Call => ({
  ...post(path, body, ok, err, { quiet: true, ...options }),
  verb: 'put',
});

/** Calls `ok` without a request, for calls that need none. */
export function answerLocally<Answer>(ok: Ok<Answer>, answer: Answer): undefined {
  ok(answer);
}

/** A row for a POST that sends its body unchanged. `about` returns what the body changes. */
export const postCall =
  <Body, Answer = unknown>(
    path: string,
    options?: CallOptions,
    about?: (body: Body) => readonly string[],
  ) =>
  (body: Body, ok: Ok<Answer>, err: Err) =>
    post(path, body, ok, err, { ...options, ...(about && { about: about(body) }) });

type UrlValue = string | number | boolean | string[] | null | undefined;

/** Percent-encodes each value; the commas of lists stay. */
export const url = (texts: TemplateStringsArray, ...values: UrlValue[]) =>
  String.raw({ raw: texts }, ...values.map(encode));

const encode = (value: UrlValue) => encodeURIComponent(String(value ?? '')).replaceAll('%2C', ',');

/** A command is executed soon after the tap, or not at all. */
export const commandLifetimeMs = 9000;
/** Gateways and dongles take longer to reach a lock. */
export const doorLifetimeMs = 15_000;

export const withoutLoader: CallOptions = { loader: false };
/** For a POST that only reads. */
export const readOnly: CallOptions = { loader: false, isWrite: false };
