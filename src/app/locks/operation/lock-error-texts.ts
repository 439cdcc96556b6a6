/*
 * Pairs each error code with the translation keys of a heading and a message;
 * LockOperationState.failure() looks the pair up by its code and translates both.
 */
import { accessLostText } from '../../core/locks/lock-refusals';

/**
 * The order matters, as failure() takes the two apart by position.
 */
type Texts = readonly [head: string, message: string];

const timeoutTexts: Texts = ['LockLockPage.tooLong', 'LockLockPage.bluetoothNearbyErr'];
const gatewayHeading = 'LockLockPage.unableToReachGateway';

/** Headings and messages of the lock screen's errors, as translation keys. */
export const lockErrorTexts = {
  ET001: timeoutTexts,
  ET002: timeoutTexts,
  ET003: timeoutTexts,
  ET004: timeoutTexts,
  ETD001: timeoutTexts,
  ETC001: ['LockLockPage.noAnswer', 'LockLockPage.resultUnknown'],
  ETTO101: ['LockLockPage.noInternet', 'LockLockPage.noInternetDesc'],
  ETTO102: ['LockLockPage.enableBluetooth', 'LockLockPage.bluetoothNearbyErr'],
  ETTO103: ['common.error', 'LockLockPage.bluetoothNearbyErr'],
  ETTO104: ['common.error', 'LockLockPage.lockNotFound'],
  ETTO105: ['common.error', 'NoPlugin.locks'],
  ETTO106: ['common.error', accessLostText],
  ETGO101: [gatewayHeading, 'LockLockPage.unableToGatewayDesc'],
  ETGO102: [gatewayHeading, 'LockLockPage.remoteUnlockError'],
} satisfies Record<string, Texts>;

/**
 * Taken from the table's keys, which satisfies leaves as literals: 'ETC001' is accepted, while a
 * code without texts does not compile.
 */
export type LockErrorCode = keyof typeof lockErrorTexts;
