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
    cloud.mockReset().mockImplementation(async () => new Response('{}'));
    http = TestBed.inject(HttpService);
    local = TestBed.inject(LocalService);
    await local.setToken('T');
  });
  afterEach(() => vi.unstubAllGlobals());

  const paths: [path: string, under: string, authorization: string | null][] = [
    ['homes/myhomes?id=1', '/cloud/api/v1/', 'Bearer T'],
    ['user/authenticate/google', '/cloud/', null],
    ['user/authenticate/googles', '/cloud/api/v1/', 'Bearer T'],
    ['log/stack', '/cloud/', null],
    ['oauth/code/jwt?state=something', '/cloud/', 'Bearer T'],
  ];
  it.each(paths)('sends %s under %s with the token %s', async (path, under, authorization) => {
    await http.postMe(path, { a: 1 });
    const [url, request] = cloud.mock.lastCall!;
    expect(url).toBe(location.origin + under + path);
    expect(new Headers(request.headers).get('Authorization')).toBe(authorization);
    expect(request.body).toBe('{"a":1}');
  });

  const silence = { status: 0, error: {} };
  const failures: [what: string, answer: () => Promise<Response>, failure: object][] = [
    [
      'a record',
      async () => new Response('{"message":"Gone out"}', { status: 424 }),
      { status: 424, error: { message: 'Gone out' }, _body: '{"message":"Gone out"}' },
    ],
    [
      'text',
      async () => new Response('Oh', { status: 500 }),
      { status: 500, error: 'Oh', _body: '"Oh"' },
    ],
    ['no connection', () => Promise.reject(new TypeError('Failed to fetch')), silence],
    ["a hotel's sign-in page", async () => new Response('<html>'), silence],
  ];
  it.each(failures)('makes one kind of failure of %s', async (_what, answer, failure) => {
    cloud.mockImplementation(answer);
    await expect(http.getMe('users/me')).rejects.toMatchObject(failure);
    expect(await http.testInternet()).toBe('offline');
    expect(local.getInternetStatus()).toBe('offline');
  });

  it('gives a request up after 40 seconds', async () => {
    const limit = new AbortController();
    const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(limit.signal);
    cloud.mockImplementation(
      (_url, { signal }) =>
        new Promise((_, reject) => {
          signal?.addEventListener('abort', () => reject(new Error('Aborted')));
        }),
    );
    const asked = http.getMe('users/me');
    limit.abort();
    await expect(asked).rejects.toEqual(silence);
    expect(timeout).toHaveBeenCalledWith(40_000);
    timeout.mockRestore();
  });
});
