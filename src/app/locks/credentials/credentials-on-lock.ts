import { inject, Service } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { jsonOrText } from '../../core/model/http-error';
import { isLockRefusal, isTimeout, withTimeout } from '../frame/lock-timeout';
import { CredentialKind, TouchCredentialKind } from './credential';

/** The lock's error code for an unknown credential. */
const notFoundCode = '0x1a';

const deleteMethods = {
  fingerprint: 'tongTongDeleteFingerprint',
  passcode: 'tongTongDeletePasscode',
  keycard: 'tongTongDeleteKeyCard',
} as const;

/** Reads and deletes the credentials that a lock itself has stored, by their numbers. */
@Service()
export class CredentialsOnLock {
  private readonly ble = inject(BLEService);

  readNumbers = (
    kind: TouchCredentialKind,
    { lockData, lockMac }: LockAccessData,
  ): Promise<string[]> =>
    withTimeout(
      kind === 'fingerprint'
        ? this.ble.tongTongGetAllFingerprints(lockData, lockMac)
        : this.ble.tongTongGetAllKeyCards(lockData, lockMac),
    );

  /** Undefined if the lock does not respond. */
  async has(
    kind: CredentialKind,
    number: string,
    access: LockAccessData,
  ): Promise<boolean | undefined> {
    try {
      if (kind !== 'passcode') return (await this.readNumbers(kind, access)).includes(number);
      const { lockData, lockMac } = access;
      const { passcodes } = await withTimeout(this.ble.tongTongGetAllPasscodes(lockData, lockMac));
      return containsPasscode(passcodes, number);
    } catch {
      return undefined;
    }
  }

  /** Resolves to whether the lock had it; rejects with the lock's error if it may still be valid. */
  async remove(kind: CredentialKind, number: string, access: LockAccessData): Promise<boolean> {
    const { lockData, lockMac } = access;
    try {
      await withTimeout(this.ble[deleteMethods[kind]](number, lockData, lockMac));
      return true;
    } catch (error) {
      if ((error as Error).message === notFoundCode) return false;
      // Only the response may have been lost.
      const mayBeDeleted = !isLockRefusal(error) && !isTimeout(error);
      if (mayBeDeleted && (await this.has(kind, number, access)) === false) return true;
      throw error;
    }
  }
}

/** Searches the lock's passcodes. Their field names are unknown, so all values are compared. */
function containsPasscode(passcodes: string, code: string): boolean | undefined {
  const parsed = jsonOrText(passcodes);
  return Array.isArray(parsed)
    ? parsed.some((record) =>
        Object.values(Object(record) as object).some((value) => String(value) === code),
      )
    : undefined;
}
