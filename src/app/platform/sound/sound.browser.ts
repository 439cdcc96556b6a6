/*
 * Plays sounds as the phone class does, but reports them to the simulator first, so that a sound
 * the browser refuses to play is still reported.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { SoundName } from './sound';
import { PhoneSound } from './sound.phone';

@Service()
export class BrowserSound extends PhoneSound {
  private readonly simulator = inject(SimulatorLink);

  override play(name: SoundName) {
    this.simulator.report('sound', { name });
    return super.play(name);
  }
}
