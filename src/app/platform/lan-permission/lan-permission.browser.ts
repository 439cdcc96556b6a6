/*
 * Reports access as granted and resolves the other calls at once without doing anything.
 */
import { Service } from '@angular/core';
import { LanPermission } from './lan-permission';

/** Browsers ask by themselves. */
@Service()
export class BrowserLanPermission implements LanPermission {
  state = () => Promise.resolve('granted' as const);
  request = () => Promise.resolve();
  openSettings = () => Promise.resolve();
}
