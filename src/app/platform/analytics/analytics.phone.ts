import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Analytics } from './analytics';

const missing = noPlugin('Nothing here collects usage');

@Service()
export class PhoneAnalytics implements Analytics {
  start = missing;
  setUser = missing;
  setAppVersion = missing;
  addDimension = missing;
  trackView = missing;
}
