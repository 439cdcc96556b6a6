/*
 * Answers every analytics call on phones with one shared function, which `noPlugin` makes from a
 * single message.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Analytics } from './analytics';

const missing = noPlugin('Usage analytics are not supported');

@Service()
export class PhoneAnalytics implements Analytics {
  start = missing;
  setUser = missing;
  setAppVersion = missing;
  addDimension = missing;
  trackView = missing;
}
