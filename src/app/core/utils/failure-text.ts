import { HttpErrorObject } from '../model/http-error';

/** Dictionary keys of the titles for HTTP statuses. */
const statusTitles: Readonly<Record<number, string | undefined>> = Object.fromEntries(
  [
    [400, 401, 402, 403, 404, 405, 406, 407, 408, 409, 410, 411, 412, 413, 414, 415, 416, 417],
    [423, 424, 429, 500, 501, 502, 503, 504, 505],
  ]
    .flat()
    .map((status) => [status, `HttpStatus.${status}`]),
);

/** Error messages of the cloud with their dictionary keys. */
const accountTextKeys: Partial<Record<string, string>> = {
  '"Wrong email, phone or password"': 'Refusal.credentials',
  '"Wrong OTP"': 'Refusal.otp',
  '"There is an account with this email or phone already"': 'Refusal.taken',
  '"There is no account with this email or phone"': 'Refusal.unknown',
};

/** Texts for records that were deleted in the meantime, by what the cloud calls them. */
const goneTextKeys: Partial<Record<string, string>> = {
  camera: 'Gone.camera',
  device: 'Gone.device',
  group: 'Gone.group',
  remote: 'Gone.remote',
  request: 'Gone.request',
  room: 'Gone.room',
  routine: 'Gone.scene',
  scene: 'Gone.scene',
  schedule: 'Gone.schedule',
  switch: 'Gone.device',
  trigger: 'Gone.trigger',
  user: 'Gone.member',
  workflow: 'Gone.workflow',
};

interface FailureTextOptions {
  /** Ignores the `head` in the response. */
  ignoreHead?: boolean;
  /** Replaces the title of the status. */
  heading?: string;
  /** Puts `err` in quotes, like `message`. */
  quoteErr?: boolean;
  /** Shown if the response has no message. */
  fallback?: string;
}

interface FailureBody {
  head?: unknown;
  message?: unknown;
  err?: unknown;
}

/**
 * Title and text of the message for a failed request. The text comes from the server if possible;
 * otherwise it is a dictionary key.
 */
export function failureText(
  failure: HttpErrorObject,
  { ignoreHead, heading, quoteErr, fallback = 'HttpStatus.unknown' }: FailureTextOptions = {},
): { heading: string; text: string } {
  try {
    const body = (failure._body ? JSON.parse(failure._body) : failure.error) as FailureBody;
    const { head, message, err } = body;
    const title = heading ?? statusTitles[failure.status] ?? 'HttpStatus.sorry';
    const plain = quoteErr ? undefined : nonEmptyText(err);
    return {
      heading: (!ignoreHead && quote(head)) || title,
      text:
        goneTextKey(failure.status, message) ??
        toDictionaryKey(quote(message) ?? plain ?? quote(err) ?? fallback),
    };
  } catch {
    return { heading: heading ?? 'HttpStatus.sorry', text: fallback };
  }
}

function goneTextKey(status: number, message: unknown) {
  const name = status === 404 && /^There is no such (\w+)$/.exec(String(message))?.[1];
  return name ? (goneTextKeys[name] ?? 'Gone.other') : undefined;
}
const toDictionaryKey = (text: string) => accountTextKeys[text] ?? text;
/** Skips objects, which are no readable messages. */
const nonEmptyText = (value: unknown) => (typeof value === 'string' && value ? value : undefined);
const quote = (value: unknown) => nonEmptyText(value) && JSON.stringify(value);
