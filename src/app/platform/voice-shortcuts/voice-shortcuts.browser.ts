/*
 * Simulates Siri shortcuts: donating, adding and removing are reported to the simulator, whose
 * `shortcut` events count as spoken phrases.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { SiriShortcut, VoiceShortcuts } from './voice-shortcuts';

@Service()
export class BrowserVoiceShortcuts implements VoiceShortcuts {
  private readonly simulator = inject(SimulatorLink);

  readonly isAvailable = true;
  onSpoken = (handler: (userInfo: object) => void) => this.simulator.on('shortcut', handler);
  /**
   * Being `async`, this and the next two resolve without waiting for an answer from the simulator.
   */
  donate = async (shortcut: SiriShortcut) => this.simulator.report('donate-shortcut', shortcut);
  add = async (shortcut: SiriShortcut) => this.simulator.report('add-shortcut', shortcut);
  removeAll = async () => this.simulator.report('remove-shortcuts');
}
