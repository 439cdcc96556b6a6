import { inject } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { CredentialKind } from './credential';
import { withTimeout } from '../frame/lock-timeout';

/** The lock's error code for an unknown credential. */
const notFoundCode = '0x1a';

const deleteMethods = {
  fingerprint: 'tongTongDeleteFingerprint',
  passcode: 'tongTongDeletePasscode',
  keycard: 'tongTongDeleteKeyCard',
} as const;

/**
 * Deletes credentials from locks by number. Resolves to whether the lock had it; rejects with the
 * lock's error if it may still be valid.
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
