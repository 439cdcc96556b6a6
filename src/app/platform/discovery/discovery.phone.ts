import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Discovery } from './discovery';

@Service()
export class PhoneDiscovery implements Discovery {
  watch = noPlugin('Nothing here looks around on the home network');
  close = () => Promise.resolve();
}
