import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { SoundName } from './sound';
import { PhoneSound } from './sound.phone';

@Service()
export class BrowserSound extends PhoneSound {
  private readonly surroundings = inject(Surroundings);

  override play(name: SoundName) {
    this.surroundings.did('sound', { name });
    return super.play(name);
  }
}
