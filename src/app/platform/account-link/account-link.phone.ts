import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { AccountLink } from './account-link';

/**
 * Never requested on phones: the native projects do not declare that the application links
 * accounts.
 */
@Service()
export class PhoneAccountLink implements AccountLink {
  isRequested = () => Promise.resolve(false);
  respond = noPlugin('No application has requested to link accounts');
}
