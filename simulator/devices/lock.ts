import type { Platform } from '../platform.ts';
import type { Device, LockCredential, LockTrouble } from '../world.ts';
import { getFactoryState } from './device-types.ts';

/** A door lock, whether it is controlled by Bluetooth, the vendor's SDK, a dongle or a gateway. */
export type Lock = Device & Required<Pick<Device, 'inside'>>;

export const isLock = (device: Device | undefined): device is Lock => !!device?.inside;

/** Resets a lock to its factory state. */
export const resetLock = (lock: Lock) =>
  void Object.assign(lock, getFactoryState(lock.device_type), {
    access_point: true,
    offline_keys: {},
  });

export const getLockTime = ({ clock }: Platform, { inside }: Lock) =>
  clock.now() + inside.clock_ahead_ms;

const logOperation = (platform: Platform, lock: Lock, recordType: number) =>
  lock.inside.log.push({ recordType, operateDate: getLockTime(platform, lock) });

/** Locks or unlocks, and starts the auto-lock timer after unlocking. */
export function setLocked(platform: Platform, lock: Lock, locked: boolean, isByGateway = false) {
  const newState = { locked };
  lock.state.lock = newState;
  logOperation(platform, lock, locked ? 26 : isByGateway ? 28 : 1);
  if (locked || !lock.inside.auto_lock) return;
  platform.clock.runAt(platform.clock.now() + lock.inside.auto_lock * 1000, () => {
    // If it was used meanwhile, a newer timer is running.
    const isUnchanged = lock.state.lock === newState;
    if (isUnchanged && !isInPassageMode(platform, lock)) setLocked(platform, lock, true);
  });
}

function isInPassageMode(platform: Platform, lock: Lock) {
  const { passage } = lock.inside;
  if (!passage) return false;
  const now = new Date(getLockTime(platform, lock));
  const minute = now.getHours() * 60 + now.getMinutes();
  const isAllDay = passage.start === 0 && passage.end === 0;
  const isDay = passage.weekDays.includes(now.getDay() || 7);
  return isDay && (isAllDay || (passage.start <= minute && minute < passage.end));
}

const recordTypes = {
  fingerprint: { added: 20, removed: 21 },
  passcode: { added: 2, removed: 6 },
  card: { added: 15, removed: 18 },
};
const isSame = (one: LockCredential, { kind, number }: Pick<LockCredential, 'kind' | 'number'>) =>
  one.kind === kind && one.number === number;

export function addCredential(platform: Platform, lock: Lock, added: LockCredential) {
  const others = lock.inside.credentials.filter((one) => !isSame(one, added));
  lock.inside.credentials = [...others, added];
  logOperation(platform, lock, recordTypes[added.kind].added);
}

/** False if the lock does not have this credential. */
export function removeCredential(
  platform: Platform,
  lock: Lock,
  kind: LockCredential['kind'],
  number: string,
) {
  const removed = lock.inside.credentials.find((one) => isSame(one, { kind, number }));
  if (!removed) return false;
  lock.inside.credentials = lock.inside.credentials.filter((one) => one !== removed);
  logOperation(platform, lock, recordTypes[kind].removed);
  return true;
}

const hasTrouble = ({ lock_trouble = 'none' }: Device, ...troubles: LockTrouble[]) =>
  troubles.includes(lock_trouble);

export const isMute = (device: Device) => hasTrouble(device, 'mute');

/** A lock that waits for its set-up is always in configuration mode. */
export const isConfiguring = (lock: Lock) => lock.access_point || hasTrouble(lock, 'configuring');

/** The error code with which a lock or gateway fails now; undefined if it works. */
export function getErrorCode(device: Device): string | undefined {
  const { bluetooth, lock_trouble = 'none' } = device;
  if (bluetooth !== true) return '0x400';
  if (lock_trouble === 'none' || lock_trouble === 'mute') return undefined;
  if (lock_trouble.startsWith('0x')) return lock_trouble;
  // A dropped connection has no error code.
  return hasTrouble(device, 'refuses', 'configuring') ? '0x1' : '';
}

const dongleErrorCodes: Partial<Record<LockTrouble, number>> = {
  none: 0,
  mute: 0,
  ends: 101,
  silent: 103,
  expires: 104,
  drops: 105,
};

/** The dongle's error code for using a lock with this key; 0 means success. */
export function getDongleErrorCode(
  dongle: Device,
  lock: Lock,
  key = dongle.offline_keys?.[lock.wd_id],
) {
  if (!key) return 106;
  if (lock.bluetooth !== true) return 100;
  if (isConfiguring(lock)) return 110;
  if (lock.offline_keys?.[dongle.wd_id] !== key) return 106;
  return dongleErrorCodes[lock.lock_trouble ?? 'none'] ?? 107;
}
