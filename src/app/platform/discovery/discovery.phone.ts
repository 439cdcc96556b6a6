import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Discovery } from './discovery';

@Service()
export class PhoneDiscovery implements Discovery {
  watch = noPlugin('the discovery of local services');
  close = () => Promise.resolve();
}
