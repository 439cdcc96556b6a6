import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { SiriShortcut, VoiceShortcuts } from './voice-shortcuts';

@Service()
export class BrowserVoiceShortcuts implements VoiceShortcuts {
  private readonly surroundings = inject(SimulatorLink);

  readonly isAvailable = true;
  onSpoken = (handler: (userInfo: object) => void) => this.surroundings.on('shortcut', handler);
  donate = async (shortcut: SiriShortcut) => this.surroundings.report('donate-shortcut', shortcut);
  add = async (shortcut: SiriShortcut) => this.surroundings.report('add-shortcut', shortcut);
  removeAll = async () => this.surroundings.report('remove-shortcuts');
}
