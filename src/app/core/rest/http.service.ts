import { inject, Service } from '@angular/core';
import { ENVIRONMENT } from '../brand/environment';
import { AppMeta } from '../model/app-meta';
import { isWebPage, makeErrObj } from '../model/http-error';
import { InternetStatus, LocalService } from '../storage/local.service';

/** Paths outside the versioned API; only one of them needs a token. */
const exceptUrl = new Set([
  'user/authenticate',
  'user/authenticate/forgot_password',
  'user/authenticate/reset_password',
  'user/authenticate/register',
  'user/authenticate/request_registration',
  'user/authenticate/google',
  'user/authenticate/forgot_otp',
  'user/authenticate/resend_otp',
  'oauth/code/jwt',
  'log/stack',
]);

/** Firewalls and servers under deployment answer with these statuses and a web page: no refusal by the cloud. */
const pageStatuses = [400, 403, 404];

type RequestLimits = [timeoutMs?: number, signal?: AbortSignal];

/** HTTP requests to the cloud: resolve to the parsed body, or reject with an `HttpErrorObject`. */
@Service()
export class HttpService {
  private readonly environment = inject(ENVIRONMENT);
  private readonly local = inject(LocalService);

  readonly API_ENDPOINT = this.environment.BASE_URL;
  readonly baseUrl = `${this.API_ENDPOINT}api/v1/`;
  readonly timeout = 40_000;
  /** Counts the responses of the cloud. */
  responseCount = 0;

  getMe = (path: string, ...limits: RequestLimits) => this.send('GET', path, undefined, ...limits);
  postMe = (path: string, body: unknown, ...limits: RequestLimits) =>
    this.send('POST', path, body, ...limits);
  putMe = (path: string, body: unknown, ...limits: RequestLimits) =>
    this.send('PUT', path, body, ...limits);

  /** The URL prefix and headers for a path, with the current token. */
  getTokens(path: string): { prefix: string; headers: Record<string, string> } {
    const resource = path.split('?')[0]!;
    const isUnversioned = exceptUrl.has(resource);
    const isAnonymous = isUnversioned && resource !== 'oauth/code/jwt';
    return {
      prefix: isUnversioned ? this.API_ENDPOINT : this.baseUrl,
      headers: {
        'Content-Type': 'application/json',
        ...(!isAnonymous && { Authorization: `Bearer ${this.local.getToken()}` }),
      },
    };
  }

  getExceptUrl = (): ReadonlySet<string> => exceptUrl;

  /** Pings the cloud and stores the result as the internet status. */
  async testInternet(timeoutMs = this.timeout): Promise<InternetStatus> {
    const status = (await this.reachesCloud(timeoutMs)) ? 'online' : 'offline';
    this.local.setInternetStatus(status);
    return status;
  }

  /** Also true when any other request got a response meanwhile. */
  async reachesCloud(timeoutMs = this.timeout): Promise<boolean> {
    const before = this.responseCount;
    await this.fetch(`${this.API_ENDPOINT}ping`, {}, timeoutMs).catch(() => undefined);
    return this.responseCount > before;
  }

  getMeta(): Promise<AppMeta> {
    const partner = encodeURIComponent(this.environment.partner_meta?.partner_id ?? '');
    return this.fetch(`${this.API_ENDPOINT}ping/meta?partner=${partner}`) as Promise<AppMeta>;
  }

  private send(
    method: string,
    path: string,
    body: unknown,
    ...limits: RequestLimits
  ): Promise<unknown> {
    const { prefix, headers } = this.getTokens(path);
    const json = body === undefined || body === null ? null : JSON.stringify(body);
    return this.fetch(prefix + path, { method, headers, body: json }, ...limits);
  }

  private async fetch(
    url: string,
    request: RequestInit = {},
    timeoutMs = this.timeout,
    signal?: AbortSignal,
  ): Promise<unknown> {
    const signals = [AbortSignal.timeout(timeoutMs), ...(signal ? [signal] : [])];
    let response, body;
    try {
      // With its cache, the browser delays a request while an identical one hangs.
      const cache = 'no-store';
      response = await fetch(url, { ...request, cache, signal: AbortSignal.any(signals) });
      body = await response.text();
      if (response.ok) {
        const parsed = body ? (JSON.parse(body) as unknown) : null;
        this.responseCount++;
        return parsed;
      }
    } catch {
      // A response without JSON is not the cloud's but, for example, a hotel's sign-in page.
      throw makeErrObj();
    }
    if (pageStatuses.includes(response.status) && isWebPage(body)) throw makeErrObj();
    throw makeErrObj({ status: response.status, statusText: response.statusText, body });
  }
}
