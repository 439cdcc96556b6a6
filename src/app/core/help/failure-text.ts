import { HttpErrorObject } from '../model/http-error';

const phrases = (first: number, texts: string) =>
  texts.split(', ').map((text, at) => [first + at, text] as const);

export const HttpStatusTitles: Readonly<Record<number, string | undefined>> = Object.fromEntries([
  ...phrases(100, 'Continue, Switching Protocols'),
  ...phrases(200, 'OK, Created, Accepted, Non-Authoritative Information, No Content'),
  ...phrases(205, 'Reset Content, Partial Content'),
  ...phrases(300, 'Multiple Choices, Moved Permanently, Found, See Other, Not Modified, Use Proxy'),
  ...phrases(307, 'Temporary Redirect'),
  ...phrases(400, 'Bad Request, Unauthorized, Payment Required, Forbidden, Not Found'),
  ...phrases(405, 'Method Not Allowed, Not Acceptable, Proxy Authentication Required'),
  ...phrases(408, 'Request Timeout, Conflict, Gone, Length Required, Precondition Failed'),
  ...phrases(413, 'Request Entity Too Large, Request-URI Too Long, Unsupported Media Type'),
  ...phrases(416, 'Requested Range Not Satisfiable, Expectation Failed'),
  ...phrases(423, 'Device Locked, Device Unreachable'),
  ...phrases(429, 'Unknown Error'),
  ...phrases(500, 'Internal Server Error, Not Implemented, Bad Gateway, Service Unavailable'),
  ...phrases(504, 'Gateway Timeout, HTTP Version Not Supported'),
]);

interface Wording {
  /** A `head` in the answer is ignored. */
  withoutHead?: boolean;
  /** Stands in place of the title of the status. */
  heading?: string;
  /** An `err` is written as JSON text too, as a `message` always is. */
  errAsJson?: boolean;
  /** For an answer that says nothing. */
  unknown?: string;
}

interface FailureBody {
  head?: unknown;
  message?: unknown;
  err?: unknown;
}

/** What the user reads about a failed request: what the server says, else what its status means. */
export function failureText(
  failure: HttpErrorObject,
  { withoutHead, heading, errAsJson, unknown = 'Unknown Error Occured' }: Wording = {},
): { heading: string; text: string } {
  try {
    const body = (failure._body ? JSON.parse(failure._body) : failure.error) as FailureBody;
    const { head, message, err } = body;
    const said = message ?? (errAsJson ? err : undefined);
    return {
      heading:
        head && !withoutHead
          ? JSON.stringify(head)
          : (heading ?? HttpStatusTitles[failure.status] ?? 'Sorry!'),
      text: said ? JSON.stringify(said) : err ? inWords(err) : unknown,
    };
  } catch {
    return { heading: heading ?? 'Sorry!', text: unknown };
  }
}

const inWords = (err: unknown) => (typeof err === 'string' ? err : JSON.stringify(err));
