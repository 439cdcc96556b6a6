/** What opens a lock over Bluetooth. The first part is for nobody to see, keep or log. */
type LockAccessArgs = [lockData: string, lockMac: string];

/** On an iPhone the SDK takes the texts "1" and "2" for off and on. */
export type SdkSwitch = boolean | '1' | '2';

/** A lock that was heard; the same one may be reported many times. */
export interface ScannedLock {
  /** Its hardware address, with colons. */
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
  /** Resolves as soon as the scan has begun, which finds only locks that wait to be set up. */
  startScan(found: (lock: ScannedLock) => void): Promise<void>;
  stopScan(): Promise<void>;
  init(address: string, name: string, version: string): Promise<{ lockData: string }>;
  reset(...access: LockAccessArgs): Promise<void>;
  /** `action`: on an iPhone 2 locks and 1 unlocks, elsewhere 6 and 3. */
  control(action: number, ...access: LockAccessArgs): Promise<void>;
  getBatteryLevel(...access: LockAccessArgs): Promise<{ battery_level: number }>;
  setAutomaticLockingPeriod(
    seconds: number,
    ...access: LockAccessArgs
  ): Promise<{ status?: string; error?: string } | undefined>;
  /** Minutes of the day, and the days from Monday, 1, to Sunday, 7. */
  setPassageMode(
    start: number,
    end: number,
    weekDays: number[],
    ...access: LockAccessArgs
  ): Promise<void>;
  clearPassageMode(...access: LockAccessArgs): Promise<void>;
  getTime(...access: LockAccessArgs): Promise<{ timestamp?: number }>;
  /** Milliseconds; an iPhone takes them as text. */
  setTime(time: number | string, ...access: LockAccessArgs): Promise<void>;
  /** An iPhone tells whether the lock makes sounds, others whether it is silent. */
  getAudioState(...access: LockAccessArgs): Promise<{ audiostate: boolean }>;
  setAudioState(state: SdkSwitch, ...access: LockAccessArgs): Promise<void>;
  getRemoteUnlockSwitchState(...access: LockAccessArgs): Promise<{ remoteunlockstate: boolean }>;
  /** The lock has other access data afterwards. */
  setRemoteUnlockSwitchState(
    ...change: [...LockAccessArgs, SdkSwitch]
  ): Promise<{ lockData: string }>;
  /** The log comes as the JSON text of a list. */
  getOperationLog(type: string, ...access: LockAccessArgs): Promise<{ logs: string }>;
  /** 0 and 0 for a credential that is always valid, otherwise milliseconds. */
  addFingerprint(
    ...enrolment: [
      start: number,
      end: number,
      ...LockAccessArgs,
      report: (report: FingerprintReport) => void,
    ]
  ): Promise<void>;
  /** All lists of what opens the lock come as the JSON text of their records. */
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
/** An iPhone names them in capital letters. */
export type GatewayNetwork = { ssid: string; rssi: unknown } | { SSID: string; RSSI: unknown };

export interface GatewaySdk {
  /** An iPhone reports a record, others its JSON text. */
  startScan(found: (gateway: ScannedGateway | string) => void): Promise<void>;
  stopScan(): Promise<void>;
  connect(mac: string): Promise<void>;
  /** The networks that the gateway sees, in several lists, and "OK" at the end. */
  scanWiFi(mac: string, report: (networks: GatewayNetwork[] | 'OK') => void): Promise<void>;
  /** Registers it with the home's account, `uid` and `pass`, and puts it on the Wi-Fi. */
  init(
    mac: string,
    uid: number,
    pass: string,
    ssid: string,
    password: string | undefined,
  ): Promise<{ modelNum: string; hardwareRevision: string; firmwareRevision: string }>;
}

/**
 * The phone SDK of the outside platform for locks and their gateways, with which it speaks over
 * Bluetooth. What fails, rejects with an error whose message is the lock's own word for it, such as
 * "0x1a"; an enrolment fails by its last report.
 */
export abstract class LockVendorSdk {
  abstract readonly isAvailable: boolean;
  abstract readonly lock: LockSdk;
  abstract readonly gateway: GatewaySdk;
}
