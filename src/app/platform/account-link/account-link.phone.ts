import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { AccountLink } from './account-link';

@Service()
export class PhoneAccountLink implements AccountLink {
  isRequested = noPlugin('requests to link accounts');
}
