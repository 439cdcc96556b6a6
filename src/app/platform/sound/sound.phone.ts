/*
 * Plays sound effects through audio elements, keeping one per sound name so that later plays reuse
 * it.
 */
import { Service } from '@angular/core';
import { Sound, SoundName, SOUNDS } from './sound';

@Service()
export class PhoneSound implements Sound {
  private readonly loaded = new Map<SoundName, HTMLAudioElement>();

  load(name: SoundName) {
    const audio = new Audio(SOUNDS[name]);
    audio.preload = 'auto';
    // Loading a name again replaces its element, but does not stop the old one if it is playing.
    this.loaded.set(name, audio);
    return audio;
  }

  play(name: SoundName): Promise<void> {
    const audio = this.loaded.get(name) ?? this.load(name);
    // Restart a sound that is still playing.
    audio.currentTime = 0;
    return audio.play();
  }
}
