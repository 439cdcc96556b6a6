/*
 * Reports vibrations with their length in milliseconds to the simulator; nothing vibrates here.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Vibration } from './vibration';

@Service()
export class BrowserVibration implements Vibration {
  private readonly simulator = inject(SimulatorLink);

  vibrate(durationMs: number) {
    this.simulator.report('vibration', { durationMs });
  }
}
