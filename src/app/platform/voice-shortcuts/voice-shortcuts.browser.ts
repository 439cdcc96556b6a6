import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { SiriShortcut, VoiceShortcuts } from './voice-shortcuts';

@Service()
export class BrowserVoiceShortcuts implements VoiceShortcuts {
  private readonly surroundings = inject(Surroundings);

  readonly present = true;
  onSpoken = (handler: (userInfo: object) => void) => this.surroundings.on('shortcut', handler);
  donate = async (shortcut: SiriShortcut) => this.surroundings.did('donate-shortcut', shortcut);
  add = async (shortcut: SiriShortcut) => this.surroundings.did('add-shortcut', shortcut);
  removeAll = async () => this.surroundings.did('remove-shortcuts');
}
