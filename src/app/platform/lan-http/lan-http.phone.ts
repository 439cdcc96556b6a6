import { Service } from '@angular/core';
import { CapacitorHttp } from '@capacitor/core';
import { LanResponse, LanHttp, LanRequest } from './lan-http';

/** Uses native requests, as the web view blocks plain HTTP on a secure page. */
@Service()
export class PhoneLanHttp implements LanHttp {
  async request({ body, timeoutMs, ...request }: LanRequest): Promise<LanResponse> {
    const response = await CapacitorHttp.request({
      ...request,
      data: body,
      responseType: 'text',
      connectTimeout: timeoutMs,
      readTimeout: timeoutMs,
    });
    // The plugin parses JSON error responses although text was requested.
    const data: unknown = response.data;
    return {
      status: response.status,
      body: typeof data === 'string' ? data : JSON.stringify(data),
    };
  }
}
