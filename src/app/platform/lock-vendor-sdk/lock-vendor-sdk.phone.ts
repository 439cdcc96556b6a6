/*
 * Marks the lock SDK as unavailable on phones; calling one of its methods still rejects, with
 * "NoPlugin.locks" as the message.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { GatewaySdk, LockVendorSdk, LockSdk } from './lock-vendor-sdk';

const missing = new Proxy({}, { get: () => noPlugin('NoPlugin.locks') });

@Service()
export class PhoneLockVendorSdk implements LockVendorSdk {
  readonly isAvailable = false;
  readonly lock = missing as LockSdk;
  readonly gateway = missing as GatewaySdk;
}
