import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Vibration } from './vibration';

@Service()
export class BrowserVibration implements Vibration {
  private readonly surroundings = inject(Surroundings);

  vibrate(durationMs: number) {
    this.surroundings.did('vibration', { durationMs });
  }
}
