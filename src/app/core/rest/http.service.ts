import { inject, Service } from '@angular/core';
import { ENVIRONMENT } from '../brand/environment';
import { AppMeta } from '../model/app-meta';
import { makeErrObj } from '../model/http-error';
import { InternetStatus, LocalService } from '../storage/local.service';

/** Paths outside the versioned interface; only one of them wants to know who asks. */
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

/** After how long a request has failed, and what withdraws it before. */
type RequestLimits = [limitMs?: number, withdrawn?: AbortSignal];

/** Speaks HTTP with the cloud: answers the parsed body, or fails with the one failure shape of all requests. */
@Service()
export class HttpService {
  private readonly environment = inject(ENVIRONMENT);
  private readonly local = inject(LocalService);

  readonly API_ENDPOINT = this.environment.BASE_URL;
  readonly baseUrl = `${this.API_ENDPOINT}api/v1/`;
  readonly timeout = 40_000;
  /** How many requests the cloud has answered. */
  answered = 0;

  getMe = (path: string, ...ends: RequestLimits) => this.ask('GET', path, undefined, ...ends);
  postMe = (path: string, body: unknown, ...ends: RequestLimits) =>
    this.ask('POST', path, body, ...ends);
  putMe = (path: string, body: unknown, ...ends: RequestLimits) =>
    this.ask('PUT', path, body, ...ends);

  /** The URL prefix of a path and the headers of a request that starts now. */
  getTokens(path: string): { prefix: string; headers: Record<string, string> } {
    const resource = path.split('?')[0]!;
    const excepted = exceptUrl.has(resource);
    const anonymous = excepted && resource !== 'oauth/code/jwt';
    return {
      prefix: excepted ? this.API_ENDPOINT : this.baseUrl,
      headers: {
        'Content-Type': 'application/json',
        ...(!anonymous && { Authorization: `Bearer ${this.local.getToken()}` }),
      },
    };
  }

  getExceptUrl = (): ReadonlySet<string> => exceptUrl;

  /** Whether the cloud answers; the answer is remembered as the internet status. */
  async testInternet(timeoutMs = this.timeout): Promise<InternetStatus> {
    const status = (await this.reachesCloud(timeoutMs)) ? 'online' : 'offline';
    this.local.setInternetStatus(status);
    return status;
  }

  /** Also true when only another request was answered meanwhile. */
  async reachesCloud(timeoutMs = this.timeout): Promise<boolean> {
    const before = this.answered;
    await this.fetch(`${this.API_ENDPOINT}ping`, {}, timeoutMs).catch(() => undefined);
    return this.answered > before;
  }

  getMeta(): Promise<AppMeta> {
    const partner = encodeURIComponent(this.environment.partner_meta?.partner_id ?? '');
    return this.fetch(`${this.API_ENDPOINT}ping/meta?partner=${partner}`) as Promise<AppMeta>;
  }

  private ask(
    method: string,
    path: string,
    body: unknown,
    ...ends: RequestLimits
  ): Promise<unknown> {
    const { prefix, headers } = this.getTokens(path);
    const content = body === undefined || body === null ? null : JSON.stringify(body);
    return this.fetch(prefix + path, { method, headers, body: content }, ...ends);
  }

  private async fetch(
    url: string,
    request: RequestInit = {},
    timeoutMs = this.timeout,
    withdrawn?: AbortSignal,
  ): Promise<unknown> {
    const limit = AbortSignal.timeout(timeoutMs);
    const signal = withdrawn ? AbortSignal.any([limit, withdrawn]) : limit;
    let answer, body;
    try {
      // With its cache, the browser holds a request back while the same one before it hangs.
      const cache = 'no-store';
      answer = await fetch(url, { ...request, cache, signal });
      body = await answer.text();
      if (answer.ok) {
        const content = body ? (JSON.parse(body) as unknown) : null;
        this.answered++;
        return content;
      }
    } catch {
      // What answers anything but JSON is not the cloud but, say, a hotel's sign-in page.
      throw makeErrObj();
    }
    throw makeErrObj({ status: answer.status, statusText: answer.statusText, body });
  }
}
