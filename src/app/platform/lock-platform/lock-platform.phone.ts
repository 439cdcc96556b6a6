/*
 * Lets the SDK objects be read on phones, while calling one of their methods rejects with an
 * error.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { GatewaySdk, LockPlatform, LockSdk } from './lock-platform';

const missing = new Proxy({}, { get: () => noPlugin('the lock platform') });

@Service()
export class PhoneLockPlatform implements LockPlatform {
  readonly lock = missing as LockSdk;
  readonly gateway = missing as GatewaySdk;
}
