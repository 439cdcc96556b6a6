/*
 * Simulates the video player: the simulator checks the stream's host and port, then the address is
 * reported, or `play` rejects if the connection is not accepted.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { BrowserTcp } from '../tcp/tcp.browser';
import { VideoPlayer } from './video-player';

@Service()
export class BrowserVideoPlayer implements VideoPlayer {
  private readonly simulator = inject(SimulatorLink);
  private readonly tcp = inject(BrowserTcp);
  readonly isAvailable = true;

  async play(address: string) {
    // With `camera:8554` as its host part, an address yields 'camera' and the text '8554', hence
    // `Number` below.
    const { hostname, port } = new URL(address);
    if (!(await this.tcp.canConnect(hostname, Number(port))))
      throw new Error('The stream is not available');
    this.simulator.report('video', { address });
  }
}
