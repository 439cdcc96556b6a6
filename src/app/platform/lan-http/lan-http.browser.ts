import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { LanAnswer, LanHttp, LanRequest } from './lan-http';

/** Where every new device answers on its own access point. */
const accessPoint = 'http://192.168.4.1';

@Service()
export class BrowserLanHttp implements LanHttp {
  private readonly surroundings = inject(Surroundings);

  async request({ url, body, timeoutMs, ...request }: LanRequest): Promise<LanAnswer> {
    const signal = AbortSignal.timeout(timeoutMs);
    if (url.startsWith(accessPoint)) {
      const path = url.slice(accessPoint.length);
      const silence = new Promise<never>((_, fail) => {
        signal.onabort = () => fail(new Error('No answer'));
      });
      const { method } = request;
      return Promise.race([
        this.surroundings.ask<LanAnswer>('accessPoint', { method, path, body }),
        silence,
      ]);
    }
    const answer = await fetch(url, { ...request, body: body ?? null, signal });
    return { status: answer.status, body: await answer.text() };
  }
}
