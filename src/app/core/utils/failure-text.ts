import { HttpErrorObject } from '../model/http-error';

/** What the statuses mean that failures have, as keys of the dictionary. */
const statusTitles: Readonly<Record<number, string | undefined>> = Object.fromEntries(
  [
    [400, 401, 402, 403, 404, 405, 406, 407, 408, 409, 410, 411, 412, 413, 414, 415, 416, 417],
    [423, 424, 429, 500, 501, 502, 503, 504, 505],
  ]
    .flat()
    .map((status) => [status, `HttpStatus.${status}`]),
);

/** What the cloud says about accounts, and the keys of the dictionary for it. */
const accountTextKeys: Partial<Record<string, string>> = {
  '"Wrong email, phone or password"': 'Refusal.credentials',
  '"Wrong OTP"': 'Refusal.otp',
  '"There is an account with this email or phone already"': 'Refusal.taken',
  '"There is no account with this email or phone"': 'Refusal.unknown',
};

interface FailureTextOptions {
  /** A `head` in the answer is ignored. */
  ignoreHead?: boolean;
  /** Stands in place of the title of the status. */
  heading?: string;
  /** An `err` stands in quotes, as a `message` always does. */
  quoteErr?: boolean;
  /** For an answer that says nothing. */
  fallback?: string;
}

interface FailureBody {
  head?: unknown;
  message?: unknown;
  err?: unknown;
}

/**
 * What the user reads about a failed request: what the server says as it stands, unless the dictionary
 * has it, else the key of the text for what its status means.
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
      text: toDictionaryKey(quote(message) ?? plain ?? quote(err) ?? fallback),
    };
  } catch {
    return { heading: heading ?? 'HttpStatus.sorry', text: fallback };
  }
}

const toDictionaryKey = (text: string) => accountTextKeys[text] ?? text;
/** Records are for programs: nobody reads them. */
const nonEmptyText = (value: unknown) => (typeof value === 'string' && value ? value : undefined);
const quote = (value: unknown) => nonEmptyText(value) && JSON.stringify(value);
