import { inject } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { OutsideLock } from '../../core/locks/lock-access';
import { CredentialKind } from './credential';
import { withTimeout } from '../frame/lock-answers';

/** The lock's word for what it does not know. */
const unknown = '0x1a';

const deletions = {
  fingerprint: 'tongTongDeleteFingerprint',
  passcode: 'tongTongDeletePasscode',
  keycard: 'tongTongDeleteKeyCard',
} as const;

/**
 * Deletes from a lock what opens it, by its number there; answers whether the lock still knew it, and
 * rejects with the lock's word when it may still open.
 */
export function credentialRemoval() {
  const ble = inject(BLEService);
  return (kind: CredentialKind, number: string, { lockData, lockMac }: OutsideLock) =>
    withTimeout(ble[deletions[kind]](number, lockData, lockMac)).then(
      () => true,
      (refusal: Error) => {
        if (refusal.message !== unknown) throw refusal;
        return false;
      },
    );
}
