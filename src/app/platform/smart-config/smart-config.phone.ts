/*
 * Marks smart config as unavailable on phones; starting and stopping share the one function that
 * `noPlugin` returns.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { SmartConfig } from './smart-config';

const missing = noPlugin('Smart config is not supported');

@Service()
export class PhoneSmartConfig implements SmartConfig {
  readonly isAvailable = false;
  start = missing;
  stop = missing;
}
