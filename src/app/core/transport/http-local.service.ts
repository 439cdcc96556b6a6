import { inject, Service } from '@angular/core';
import { catchError, defer, Observable, of, switchMap, throwError } from 'rxjs';
import { LanHttp } from '../../platform/lan-http/lan-http';
import { isWebPage, jsonOrText, makeErrObj } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { LanAccess } from './lan-access';
import { sign, Signature } from './signature';

const defaultTimeoutMs = 15_000;

interface LanCall {
  /** Undefined if the device's address is unknown. */
  base: string | undefined;
  path: string;
  deviceId?: string | undefined;
  query?: Record<string, string> | undefined;
  body?: string;
  unsigned?: boolean | undefined;
  timeoutMs?: number | undefined;
}

/**
 * Signed requests to devices on the LAN. Each observable emits one response or one error.
 */
@Service()
export class HttpLocalService {
  private readonly access = inject(LanAccess);
  private readonly lan = inject(LanHttp);
  private readonly local = inject(LocalService);

  getMe<Answer>(name: string, path: string, query?: Record<string, string>, deviceId?: string) {
    return this.send<Answer>({ base: this.baseOf(name), path, query, deviceId });
  }

  ping<Answer>(url: string, deviceId?: string, unsigned?: boolean, timeoutMs?: number) {
    return this.send<Answer>({ base: '', path: url, deviceId, unsigned, timeoutMs });
  }

  /** `absolute`: `name` is a URL with its scheme instead of a device's name. */
  postMe<Answer>(
    name: string,
    path: string,
    body: string,
    deviceId?: string,
    absolute = false,
    timeoutMs?: number,
  ) {
    const base = absolute ? name : this.baseOf(name);
    return this.send<Answer>({ base, path, body, deviceId, timeoutMs });
  }

  /** Resolves if there is any response. */
  async getMePlain(url: string, timeoutMs = defaultTimeoutMs): Promise<true> {
    await this.access.ensure();
    const headers = { 'Access-Control-Allow-Origin': '*' };
    await this.lan.request({ method: 'GET', url, headers, timeoutMs });
    return true;
  }

  /** The query parameters that sign a URL; empty for a URL without an apikey. */
  attachMeta(url: string, deviceId?: string): string {
    const apikey = /.*apikey=([^&]*)/s.exec(url)?.[1];
    if (!apikey) return '';
    const { meta, meta1 } = this.offlineQueryMeta(apikey, deviceId);
    return `&meta=${meta}&meta1=${meta1}`;
  }

  offlineQueryMeta(apikey: string, deviceId?: string): Signature {
    const secret = deviceId && this.local.getSecret(deviceId);
    return secret ? sign(secret, apikey, Date.now()) : { meta: -1, meta1: -1 };
  }

  private baseOf(name: string) {
    const address = this.local.getLocalIp(name);
    return address && `http://${address}`;
  }

  private send<Answer>({
    base,
    path,
    deviceId,
    query,
    body,
    unsigned,
    timeoutMs = defaultTimeoutMs,
  }: LanCall): Observable<Answer> {
    return defer(async () => {
      if (base === undefined) throw new Error('The address is unknown');
      const startMs = performance.now();
      await this.access.ensure();
      // The user may have answered the phone's question long after tapping a switch.
      if (body !== undefined && performance.now() - startMs > timeoutMs)
        throw new Error('The permission came too late for this command');
      const url = base + path;
      const queryText = new URLSearchParams(query).toString();
      const signature = unsigned ? '' : this.attachMeta(url, deviceId);
      const response = await this.lan.request({
        method: body === undefined ? 'GET' : 'POST',
        url: url + signature + (queryText && (url.includes('?') ? '&' : '?') + queryText),
        headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
        body,
        timeoutMs,
      });
      // Public networks respond to any address with their sign-in page.
      if (response.status < 300 && isWebPage(response.body))
        throw new Error('A web page instead of a response of the device');
      return response;
    }).pipe(
      catchError(() => throwError(() => makeErrObj())),
      switchMap((response) =>
        response.status >= 200 && response.status < 300
          ? of(jsonOrText(response.body) as Answer)
          : throwError(() => makeErrObj(response)),
      ),
    );
  }
}
