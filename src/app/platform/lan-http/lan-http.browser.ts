import { Service } from '@angular/core';
import { LanAnswer, LanHttp, LanRequest } from './lan-http';

@Service()
export class BrowserLanHttp implements LanHttp {
  async request({ url, body, timeoutMs, ...request }: LanRequest): Promise<LanAnswer> {
    const signal = AbortSignal.timeout(timeoutMs);
    const answer = await fetch(url, { ...request, body: body ?? null, signal });
    return { status: answer.status, body: await answer.text() };
  }
}
