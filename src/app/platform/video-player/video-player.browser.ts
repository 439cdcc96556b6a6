import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { BrowserTcp } from '../tcp/tcp.browser';
import { VideoPlayer } from './video-player';

@Service()
export class BrowserVideoPlayer implements VideoPlayer {
  private readonly surroundings = inject(Surroundings);
  private readonly tcp = inject(BrowserTcp);
  readonly present = true;

  async play(address: string) {
    const { hostname, port } = new URL(address);
    if (!(await this.tcp.accepts(hostname, Number(port)))) throw new Error('No stream');
    this.surroundings.did('video', { address });
  }
}
