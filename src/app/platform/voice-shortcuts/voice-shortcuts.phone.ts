import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { VoiceShortcuts } from './voice-shortcuts';

const missing = noPlugin('voice shortcuts');

@Service()
export class PhoneVoiceShortcuts implements VoiceShortcuts {
  onSpoken = () => undefined;
  donate = missing;
  present = missing;
  removeAll = missing;
}
