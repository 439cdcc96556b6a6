import { Service } from '@angular/core';
import { CapacitorHttp } from '@capacitor/core';
import { LanAnswer, LanHttp, LanRequest } from './lan-http';

/** Past the web view, which refuses plain HTTP on a secure page. */
@Service()
export class PhoneLanHttp implements LanHttp {
  async request({ body, timeoutMs, ...request }: LanRequest): Promise<LanAnswer> {
    const answer = await CapacitorHttp.request({
      ...request,
      data: body,
      responseType: 'text',
      connectTimeout: timeoutMs,
      readTimeout: timeoutMs,
    });
    // Failures that say they are JSON come parsed all the same.
    const data: unknown = answer.data;
    return {
      status: answer.status,
      body: typeof data === 'string' ? data : JSON.stringify(data),
    };
  }
}
