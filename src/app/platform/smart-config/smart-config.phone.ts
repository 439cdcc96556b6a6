import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { SmartConfig } from './smart-config';

const missing = noPlugin('broadcast configuration');

@Service()
export class PhoneSmartConfig implements SmartConfig {
  start = missing;
  stop = missing;
}
