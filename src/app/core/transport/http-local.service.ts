import { inject, Service } from '@angular/core';
import { catchError, defer, Observable, of, switchMap, throwError } from 'rxjs';
import { LanHttp } from '../../platform/lan-http/lan-http';
import { jsonOrText, makeErrObj } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { sign, Signature } from './signature';

const defaultTimeoutMs = 15_000;

interface LanCall {
  /** Where the device is; nothing when nobody knows. */
  base: string | undefined;
  path: string;
  deviceId?: string | undefined;
  query?: Record<string, string> | undefined;
  body?: string;
  unsigned?: boolean | undefined;
  timeoutMs?: number | undefined;
}

/** Signed requests to devices on the home network. Each stream brings one answer or one failure. */
@Service()
export class HttpLocalService {
  private readonly lan = inject(LanHttp);
  private readonly local = inject(LocalService);

  getMe<Answer>(name: string, path: string, query?: Record<string, string>, deviceId?: string) {
    return this.send<Answer>({ base: this.baseOf(name), path, query, deviceId });
  }

  ping<Answer>(url: string, deviceId?: string, unsigned?: boolean, timeoutMs?: number) {
    return this.send<Answer>({ base: '', path: url, deviceId, unsigned, timeoutMs });
  }

  /** `absolute`: the first argument is an address with its scheme and not a device's name. */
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

  /** Whether anything answers there. */
  async getMePlain(url: string, timeoutMs = defaultTimeoutMs): Promise<true> {
    const headers = { 'Access-Control-Allow-Origin': '*' };
    await this.lan.request({ method: 'GET', url, headers, timeoutMs: timeoutMs });
    return true;
  }

  /** The signature to append to a URL; nothing for a URL without an apikey. */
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
    return defer(() => {
      if (base === undefined) throw new Error('Nobody knows the address');
      const url = base + path;
      const queryText = new URLSearchParams(query).toString();
      const signature = unsigned ? '' : this.attachMeta(url, deviceId);
      return this.lan.request({
        method: body === undefined ? 'GET' : 'POST',
        url: url + signature + (queryText && (url.includes('?') ? '&' : '?') + queryText),
        headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
        body,
        timeoutMs: timeoutMs,
      });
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
