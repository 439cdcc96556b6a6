/*
 * Marks shortcuts as unavailable on phones; donating, adding and removing share one `noPlugin`
 * function.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { VoiceShortcuts } from './voice-shortcuts';

const missing = noPlugin('NoPlugin.shortcuts');

@Service()
export class PhoneVoiceShortcuts implements VoiceShortcuts {
  readonly isAvailable = false;
  /**
   * Ignores the handler instead of using `missing`, so callers can register without checking
   * `isAvailable`.
   */
  onSpoken = () => undefined;
  donate = missing;
  add = missing;
  removeAll = missing;
}
