type Texts = readonly [head: string, message: string];

const late: Texts = ['LockLockPage.tooLong', 'LockLockPage.bluetoothNearbyErr'];
const gateway = 'LockLockPage.unableToReachGateway';

/** What the lock's screen itself has to say of failures, by their codes: keys of the dictionary. */
export const lockScreenFaults = {
  ET001: late,
  ET002: late,
  ET003: late,
  ET004: late,
  ETD001: late,
  ETTO101: ['LockLockPage.noInternet', 'LockLockPage.noInternetDesc'],
  ETTO102: ['LockLockPage.enableBluetooth', 'LockLockPage.bluetoothNearbyErr'],
  ETTO103: ['common.error', 'LockLockPage.bluetoothNearbyErr'],
  ETTO104: ['common.error', 'LockLockPage.lockNotFound'],
  ETTO105: ['common.error', 'NoPlugin.locks'],
  ETGO101: [gateway, 'LockLockPage.unableToGatewayDesc'],
  ETGO102: [gateway, 'LockLockPage.remoteUnlockError'],
} satisfies Record<string, Texts>;

export type LockFault = keyof typeof lockScreenFaults;
