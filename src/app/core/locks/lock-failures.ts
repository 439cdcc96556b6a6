/**
 * Gives each error code a heading and a message, both as dictionary keys. `SerialLink.failure`
 * looks a code up, translates the two keys and returns them with the code in a `LockErrorRecord`.
 * Codes may share a pair, such as E101 to E103, so only `code` tells these failures apart.
 */
type Texts = readonly [head: string, message: string];

const away: Texts = ['BLEService.unableToConnectToLock', 'BLEService.makeSureLockIsNearby'];
const refused: Texts = ['BLEService.unableToCommunicate', 'BLEService.checkYourBluetooth'];
const unclear: Texts = ['BLEService.unableToCommunicate', 'BLEService.unknownErrorTryAgain'];
const error: Texts = ['common.error', 'BLEService.unknownErrorTryAgain'];
const dongleAway: Texts = ['BLEService.dongleNotConnected', 'BLEService.someErrorOccurred'];
/**
 * ED103 and ED104 share this pair, so a changed key here alters what users read for both codes.
 */
const silent: Texts = ['BLEService.notResponding', 'BLEService.notRespondingText'];

/** Dictionary keys for each error code. */
export const lockFailures = {
  // Connection
  E101: away,
  E102: away,
  E103: away,
  E104: ['BLEService.unableToConnectToLock', 'BLEService.pleaseTryAgain'],
  E105: ['BLEService.couldNotEnableBluetooth', 'BLEService.goToSettingsEnableBluetooth'],
  E106: ['BLEService.sessionTimeout', 'BLEService.sessionTimeoutTryAgain'],
  // Session
  E201: error,
  E202: error,
  E203: refused,
  E204: unclear,
  E205: unclear,
  E206: ['BLEService.configurationMode', 'BLEService.configureOrRestart'],
  E301: refused,
  E303: error,
  E401: unclear,
  E402: error,
  E501: refused,
  E503: error,
  EP203: refused,
  EP205: unclear,
  EP401: unclear,
  // Commands
  EA001: ['BLEService.sessionTimeout', 'BLEService.sessionTimeoutTryAgain'],
  EA002: refused,
  EA003: error,
  E901: error,
  E904: unclear,
  // Reported by dongles
  ED100: ['BLEService.dongleNotConnected', 'BLEService.dongleNearby'],
  ED101: ['BLEService.couldNotOperate', 'BLEService.makeSurePaired'],
  ED102: dongleAway,
  ED103: silent,
  ED104: silent,
  ED105: dongleAway,
  ED106: ['BLEService.notPaired', 'BLEService.pleasePair'],
  ED107: ['common.unknownError', 'BLEService.someErrorOccurred'],
  ED110: ['BLEService.configurationMode', 'BLEService.configureLock'],
  ED200: ['common.unknownError', 'BLEService.pleaseTryAgain'],
} satisfies Record<string, Texts>;

/**
 * Derived from the table, so a new row is enough to make its code valid, and a misspelt code
 * passed to `failure` does not compile. This relies on `satisfies`: a `Record<string, Texts>`
 * annotation would widen the keys to any string.
 */
export type LockFailureCode = keyof typeof lockFailures;
