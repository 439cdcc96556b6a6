/*
 * Sends LAN requests with the browser's fetch, except those to a new device's access point, which
 * the simulator answers. One abort signal limits the time of both.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { LanResponse, LanHttp, LanRequest } from './lan-http';

/** Address of new devices on their own access point. */
const accessPoint = 'http://192.168.4.1';

@Service()
export class BrowserLanHttp implements LanHttp {
  private readonly simulator = inject(SimulatorLink);

  async request({ url, body, timeoutMs, ...request }: LanRequest): Promise<LanResponse> {
    const signal = AbortSignal.timeout(timeoutMs);
    if (url.startsWith(accessPoint)) {
      const path = url.slice(accessPoint.length);
      // The simulator's request takes no signal, so the race only ends the wait; the request
      // itself goes on.
      const timeout = new Promise<never>((_, fail) => {
        signal.onabort = () => fail(new Error('Timeout'));
      });
      const { method } = request;
      return Promise.race([
        this.simulator.request<LanResponse>('accessPoint', { method, path, body }),
        timeout,
      ]);
    }
    // The signal also covers reading the text below.
    const response = await fetch(url, { ...request, body: body ?? null, signal });
    return { status: response.status, body: await response.text() };
  }
}
