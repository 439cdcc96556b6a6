import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { AccountLink } from './account-link';

/** No other application can ask: nothing in the packages tells the phone that this one links accounts. */
@Service()
export class PhoneAccountLink implements AccountLink {
  isRequested = () => Promise.resolve(false);
  respond = noPlugin('Nobody has asked to link accounts');
}
