/*
 * Tests the HTTP service against a stubbed global `fetch`: where requests go, which token they
 * carry, how failures are translated and when they time out. `cloud` plays the server; before each
 * test it is reset to answer `{}` and the token `T` is stored, so a test replaces just the answer
 * it cares about.
 */
import { TestBed } from '@angular/core/testing';
import { LocalService } from '../storage/local.service';
import { HttpService } from './http.service';

describe('HttpService', () => {
  const cloud = vi.fn<(url: string, request: RequestInit) => Promise<Response>>();
  let http: HttpService;
  let local: LocalService;
  beforeEach(async () => {
    localStorage.clear();
    vi.stubGlobal('fetch', cloud);
    // A function makes a new `Response` for each call, because the body of a response can be read
    // only once.
    cloud.mockReset().mockImplementation(async () => new Response('{}'));
    http = TestBed.inject(HttpService);
    local = TestBed.inject(LocalService);
    await local.setToken('T');
  });
  afterEach(() => vi.unstubAllGlobals());

  // `googles` proves that exceptions are matched by the whole path, not by a prefix. The
  // `oauth/code/jwt` row proves that the query is cut off before the lookup, and that this path
  // leaves the versioned API but keeps its token.
  const paths: [path: string, prefix: string, authorization: string | null][] = [
    ['homes/myhomes?id=1', '/cloud/api/v1/', 'Bearer T'],
    ['user/authenticate/google', '/cloud/', null],
    ['user/authenticate/googles', '/cloud/api/v1/', 'Bearer T'],
    ['log/stack', '/cloud/', null],
    ['oauth/code/jwt?state=something', '/cloud/', 'Bearer T'],
  ];
  it.each(paths)('sends %s under %s with the token %s', async (path, prefix, authorization) => {
    await http.postMe(path, { a: 1 });
    const [url, request] = cloud.mock.lastCall!;
    expect(url).toBe(location.origin + prefix + path);
    expect(new Headers(request.headers).get('Authorization')).toBe(authorization);
    expect(request.body).toBe('{"a":1}');
  });

  const noResponse = { status: 0, error: {} };
  // The status decides what a web page means: with 403 it counts as no response, with 401 the
  // refusal is kept. `_body` is JSON text, so the plain answer `Oh` appears there with quotes.
  const failures: [what: string, respond: () => Promise<Response>, failure: object][] = [
    [
      'a JSON error',
      async () => new Response('{"message":"Gone out"}', { status: 424 }),
      { status: 424, error: { message: 'Gone out' }, _body: '{"message":"Gone out"}' },
    ],
    [
      'a plain text error',
      async () => new Response('Oh', { status: 500 }),
      { status: 500, error: 'Oh', _body: '"Oh"' },
    ],
    ['no connection', () => Promise.reject(new TypeError('Failed to fetch')), noResponse],
    ["a hotel's sign-in page", async () => new Response('<html>'), noResponse],
    [
      "a firewall's page",
      async () => new Response('\n<!DOCTYPE html>', { status: 403 }),
      noResponse,
    ],
    [
      'a refusal by a page',
      async () => new Response('<html>', { status: 401 }),
      { status: 401, error: '<html>' },
    ],
  ];
  it.each(failures)('rejects with an HttpErrorObject after %s', async (_what, respond, failure) => {
    cloud.mockImplementation(respond);
    await expect(http.getMe('users/me')).rejects.toMatchObject(failure);
    // The ping gets the same answer from `cloud`. Only a successful, parseable response raises
    // `responseCount`, so even the cloud's own 424 leaves the status offline.
    expect(await http.testInternet()).toBe('offline');
    expect(local.getInternetStatus()).toBe('offline');
  });

  it('aborts a request after 40 seconds', async () => {
    const controller = new AbortController();
    // The time limit is replaced by a controller, so the test can let it expire without waiting 40
    // seconds.
    const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(controller.signal);
    cloud.mockImplementation(
      (_url, { signal }) =>
        new Promise((_, reject) => {
          signal?.addEventListener('abort', () => reject(new Error('Aborted')));
        }),
    );
    const request = http.getMe('users/me');
    // The service reaches `fetch` before its first `await`, so the abort listener is already
    // registered here.
    controller.abort();
    await expect(request).rejects.toEqual(noResponse);
    expect(timeout).toHaveBeenCalledWith(40_000);
    timeout.mockRestore();
  });
});
