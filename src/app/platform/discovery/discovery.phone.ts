/*
 * Offers no service discovery on phones; closing still succeeds, so callers can clean up
 * regardless.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Discovery } from './discovery';

@Service()
export class PhoneDiscovery implements Discovery {
  watch = noPlugin('Service discovery is not supported');
  close = () => Promise.resolve();
}
