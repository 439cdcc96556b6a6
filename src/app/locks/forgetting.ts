import { inject } from '@angular/core';
import { delay } from '../core/help/time';
import { BLEService } from '../core/locks/ble.service';
import { PlatformLock } from '../core/locks/lock-finder';
import { CredentialKind } from './credential';

/** How long a lock may say nothing at all. */
export const silenceMs = 40_000;
/** The lock's word for what it does not know. */
const unknown = '0x1a';

const deletions = {
  fingerprint: 'tongTongDeleteFingerprint',
  passcode: 'tongTongDeletePasscode',
  keycard: 'tongTongDeleteKeyCard',
} as const;

/**
 * Has a lock forget what opens it, by its number there; answers whether the lock still knew it, and
 * rejects with the lock's word when it may still open.
 */
export function forgetting() {
  const ble = inject(BLEService);
  return async (kind: CredentialKind, number: string, { lockData, lockMac }: PlatformLock) => {
    const silence = delay(silenceMs).then(() => Promise.reject(new Error()));
    const deletion = ble[deletions[kind]](number, lockData, lockMac);
    return Promise.race([deletion, silence]).then(
      () => true,
      (refusal: Error) => {
        if (refusal.message !== unknown) throw refusal;
        return false;
      },
    );
  };
}
