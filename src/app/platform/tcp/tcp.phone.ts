/*
 * Offers no TCP check on phones: `canConnect` is the function that `noPlugin` returns.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { Tcp } from './tcp';

@Service()
export class PhoneTcp implements Tcp {
  canConnect = noPlugin('TCP connections are not supported');
}
