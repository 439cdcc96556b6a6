import { inject } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { CredentialKind } from './credential';
import { withTimeout } from '../frame/lock-timeout';

/** The lock's word for what it does not know. */
const notFoundCode = '0x1a';

const deleteMethods = {
  fingerprint: 'tongTongDeleteFingerprint',
  passcode: 'tongTongDeletePasscode',
  keycard: 'tongTongDeleteKeyCard',
} as const;

/**
 * Deletes from a lock what opens it, by its number there; answers whether the lock still knew it, and
 * rejects with the lock's word when it may still open.
 */
export function credentialRemover() {
  const ble = inject(BLEService);
  return (kind: CredentialKind, number: string, { lockData, lockMac }: LockAccessData) =>
    withTimeout(ble[deleteMethods[kind]](number, lockData, lockMac)).then(
      () => true,
      (refusal: Error) => {
        if (refusal.message !== notFoundCode) throw refusal;
        return false;
      },
    );
}
