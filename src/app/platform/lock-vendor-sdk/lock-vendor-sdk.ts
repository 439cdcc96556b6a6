/** Opens the lock over Bluetooth. `lockData` is a secret: never show, store or log it. */
export type LockAccessArgs = [lockData: string, lockMac: string];

/** On iOS the SDK takes "1" for off and "2" for on. */
export type SdkSwitch = boolean | '1' | '2';

/** A lock that was found by a scan. It can be reported several times. */
export interface ScannedLock {
  /** Hardware address with colons. */
  address: string;
  name: string;
  version: string;
}

export type FingerprintReport =
  | { status: 'add'; totalCount: number }
  | { status: 'collected'; currentCount: number }
  | { status: 'finished'; currentCount: number; fingerprintNumber: string }
  | { status: 'error'; error: string };
export type KeyCardReport =
  | { status: 'entered' }
  | { status: 'collected'; cardNum: string }
  | { status: 'error'; error: string };

export interface LockSdk {
  prepareBTService(): Promise<void>;
  stopBTService(): Promise<void>;
  isScanning(): Promise<boolean>;
  /** Resolves when the scan has started. Finds only locks in pairing mode. */
  startScan(found: (lock: ScannedLock) => void): Promise<void>;
  stopScan(): Promise<void>;
  init(address: string, name: string, version: string): Promise<{ lockData: string }>;
  reset(...access: LockAccessArgs): Promise<void>;
  /** `action`: on iOS 2 locks and 1 unlocks, elsewhere 6 and 3. */
  control(action: number, ...access: LockAccessArgs): Promise<void>;
  getBatteryLevel(...access: LockAccessArgs): Promise<{ battery_level: number }>;
  setAutomaticLockingPeriod(
    seconds: number,
    ...access: LockAccessArgs
  ): Promise<{ status?: string; error?: string } | undefined>;
  /** `start` and `end` in minutes of the day; weekdays from 1, Monday, to 7, Sunday. */
  setPassageMode(
    start: number,
    end: number,
    weekDays: number[],
    ...access: LockAccessArgs
  ): Promise<void>;
  clearPassageMode(...access: LockAccessArgs): Promise<void>;
  getTime(...access: LockAccessArgs): Promise<{ timestamp?: number }>;
  /** In milliseconds; as a string on iOS. */
  setTime(time: number | string, ...access: LockAccessArgs): Promise<void>;
  /** iOS returns whether sounds are on, other platforms whether they are off. */
  getAudioState(...access: LockAccessArgs): Promise<{ audiostate: boolean }>;
  setAudioState(state: SdkSwitch, ...access: LockAccessArgs): Promise<void>;
  getRemoteUnlockSwitchState(...access: LockAccessArgs): Promise<{ remoteunlockstate: boolean }>;
  /** Returns the lock's new access data. */
  setRemoteUnlockSwitchState(
    ...change: [...LockAccessArgs, SdkSwitch]
  ): Promise<{ lockData: string }>;
  /** The log is the JSON text of a list. */
  getOperationLog(type: string, ...access: LockAccessArgs): Promise<{ logs: string }>;
  /** `start` and `end` in milliseconds; both 0 for a fingerprint without time limits. */
  addFingerprint(
    ...enrolment: [
      start: number,
      end: number,
      ...LockAccessArgs,
      report: (report: FingerprintReport) => void,
    ]
  ): Promise<void>;
  /** This and the other lists of credentials are JSON texts. */
  getAllValidFingerprints(...access: LockAccessArgs): Promise<{ fingerprints: string }>;
  deleteFingerprint(fingerprintNumber: string, ...access: LockAccessArgs): Promise<void>;
  createCustomPasscode(
    passcode: string,
    start: number,
    end: number,
    ...access: LockAccessArgs
  ): Promise<void>;
  getAllValidPasscodes(...access: LockAccessArgs): Promise<{ passcodes: string }>;
  deletePasscode(passcode: string, ...access: LockAccessArgs): Promise<void>;
  addICCard(
    ...enrolment: [
      start: number,
      end: number,
      ...LockAccessArgs,
      report: (report: KeyCardReport) => void,
    ]
  ): Promise<void>;
  getAllValidICCards(...access: LockAccessArgs): Promise<{ cards: string }>;
  deleteICCard(cardNumber: string, ...access: LockAccessArgs): Promise<void>;
}

export interface ScannedGateway {
  mAddress: string;
  name: string;
}
/** iOS uses upper-case names. */
export type GatewayNetwork = { ssid: string; rssi: unknown } | { SSID: string; RSSI: unknown };

export interface GatewaySdk {
  /** Reports an object on iOS, its JSON text elsewhere. */
  startScan(found: (gateway: ScannedGateway | string) => void): Promise<void>;
  stopScan(): Promise<void>;
  connect(mac: string): Promise<void>;
  /** Reports the Wi-Fi networks in several lists, then "OK". */
  scanWiFi(mac: string, report: (networks: GatewayNetwork[] | 'OK') => void): Promise<void>;
  /**
   * Registers the gateway with the home's account, `uid` and `pass`, and connects it to the Wi-Fi.
   */
  init(
    mac: string,
    uid: number,
    pass: string,
    ssid: string,
    password: string | undefined,
  ): Promise<{ modelNum: string; hardwareRevision: string; firmwareRevision: string }>;
}

/**
 * The vendor's SDK for locks and their gateways. Calls reject with the lock's error code as
 * message, such as "0x1a"; enrolments fail with a report instead.
 */
export abstract class LockVendorSdk {
  abstract readonly isAvailable: boolean;
  abstract readonly lock: LockSdk;
  abstract readonly gateway: GatewaySdk;
}
