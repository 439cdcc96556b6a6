/*
 * Forwards calls to the vendor SDK's `lock` and `gateway` parts, and offers them to `BLEService`,
 * which extends this class. Many methods pass their arguments on unchanged; the others convert
 * values that differ between the phones, unpack result objects or turn a resolved error into a
 * rejection. These calls do not use the connection, buffer or message handler of `SerialLink`: a
 * lock is addressed by the `lockData` and `lockMac` given with each call. Errors of the SDK reach
 * callers as they are, not as a `LockErrorRecord`.
 */
import { inject } from '@angular/core';
import {
  FingerprintReport,
  KeyCardReport,
  LockVendorSdk,
  ScannedLock,
} from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { macIDToDeviceId } from '../utils/devices';
import { delay } from '../delay';
import { SerialLink } from './serial-link';

/**
 * Limits the whole check in `tongTongIsReset`: preparing Bluetooth, starting the scan and waiting
 * for the lock.
 */
const connectTimeoutMs = 5000;

/**
 * Lets the forwarding fields below take their parameters and results from the SDK's own
 * declarations, so a change there shows up as a type error at the callers.
 */
type Sdk = LockVendorSdk['lock'];
type GatewaySdk = LockVendorSdk['gateway'];

/** The functions of the lock vendor's SDK, with the differences between iPhone and Android removed. */
export class LockSdkBridge extends SerialLink {
  private readonly sdk = inject(LockVendorSdk);

  tongTongPrepareBT = () => this.sdk.lock.prepareBTService();
  tongTongStopBT = () => this.sdk.lock.stopBTService();

  /** Resolves when the scan has started. Ends a previous scan. */
  async tongTongScanLocks(found: (lock: ScannedLock) => void): Promise<void> {
    const { lock } = this.sdk;
    // The stop is awaited, so the new scan with its own `found` is not requested before the old
    // one has ended.
    if (await lock.isScanning()) await lock.stopScan();
    await lock.startScan(found);
  }
  tongTongStopScanLocks = () => this.sdk.lock.stopScan();
  tongTongInitLock: Sdk['init'] = (...lock) => this.sdk.lock.init(...lock);
  tongTongResetLock: Sdk['reset'] = (...access) => this.sdk.lock.reset(...access);
  /** Whether the lock advertises that it can be set up, as after a reset. `wd_id` is its own id. */
  async tongTongIsReset(wd_id: string): Promise<boolean> {
    // Settled by whichever comes first, a matching lock or a failed scan; later calls of `resolve`
    // have no effect.
    const { promise, resolve } = Promise.withResolvers<boolean>();
    // Other locks nearby do not settle the promise. The address is converted first, because
    // `wd_id` is in the form of a device id, not of a hardware address.
    const onFound = ({ address }: ScannedLock) =>
      macIDToDeviceId(address) === wd_id && resolve(true);
    const scan = this.tongTongPrepareBT().then(() => this.tongTongScanLocks(onFound));
    // A failed preparation or scan gives false at once instead of after the full 5 seconds, and
    // leaves no unhandled rejection.
    scan.catch(() => resolve(false));
    // When nothing matches, `promise` stays pending, so the delay has to supply the false.
    const isReset = await Promise.race([promise, delay(connectTimeoutMs).then(() => false)]);
    // Awaited before returning, whether or not the lock was found. An error while stopping must
    // not replace the answer already obtained.
    await this.tongTongStopBT().catch(() => undefined);
    return isReset;
  }

  tongTongScanGateways: GatewaySdk['startScan'] = (found) => this.sdk.gateway.startScan(found);
  tongTongStopScanGateways = () => this.sdk.gateway.stopScan();
  tongTongConnectGateway: GatewaySdk['connect'] = (mac) => this.sdk.gateway.connect(mac);
  tongTongScanWifi: GatewaySdk['scanWiFi'] = (mac, report) =>
    this.sdk.gateway.scanWiFi(mac, report);
  tongTongInitGateway: GatewaySdk['init'] = (...args) => this.sdk.gateway.init(...args);

  tongTongOperateLock(lock: boolean, lockData: string, lockMac: string): Promise<void> {
    // The two phones number the same actions differently: locking sends 2 on an iPhone but 6 on
    // Android, unlocking 1 or 3. A number of the wrong phone would request something else.
    const actions = this.isIphone() ? { lock: 2, unlock: 1 } : { lock: 6, unlock: 3 };
    const action = lock ? actions.lock : actions.unlock;
    return this.sdk.lock.control(action, lockData, lockMac);
  }
  tongTongLockBattery: Sdk['getBatteryLevel'] = (...access) =>
    this.sdk.lock.getBatteryLevel(...access);

  /** The SDK resolves with an error instead of rejecting. */
  async tongTongSetAutoLockTime(seconds: number, lockData: string, lockMac: string): Promise<void> {
    const set = await this.sdk.lock.setAutomaticLockingPeriod(seconds, lockData, lockMac);
    // Without this check callers would take a refused setting for a stored one. A missing result
    // counts as success.
    if (set?.status === 'error') throw new Error(set.error);
  }
  tongTongSetPassageMode: Sdk['setPassageMode'] = (...args) =>
    this.sdk.lock.setPassageMode(...args);
  tongTongClearPassageMode: Sdk['clearPassageMode'] = (...access) =>
    this.sdk.lock.clearPassageMode(...access);
  tongTongGetLockTime: Sdk['getTime'] = (...access) => this.sdk.lock.getTime(...access);
  /**
   * The iPhone gets the time as text, Android as a number: 1700000000 is sent as '1700000000' or
   * unchanged.
   */
  tongTongSetLockTime = (time: number, lockData: string, lockMac: string) =>
    this.sdk.lock.setTime(this.isIphone() ? String(time) : time, lockData, lockMac);

  /** Whether the lock makes sounds. */
  async tongTongGetLockAudio(lockData: string, lockMac: string): Promise<boolean> {
    const { audiostate } = await this.sdk.lock.getAudioState(lockData, lockMac);
    // Android's flag has the opposite sense: true from the SDK becomes false here, so callers can
    // read true as "makes sounds" on both phones.
    return this.isIphone() ? audiostate : !audiostate;
  }
  /**
   * The counterpart of `tongTongGetLockAudio`, with the same inversion: to switch sounds on, an
   * iPhone sends '2' and Android false. Change both methods together, or a setting would read back
   * reversed.
   */
  tongTongSetLockAudio = (on: boolean, lockData: string, lockMac: string) =>
    this.sdk.lock.setAudioState(this.isIphone() ? toIphoneSwitch(on) : !on, lockData, lockMac);

  /** Whether the lock can be operated through its gateway. */
  tongTongGetRemoteUnlockState = async (lockData: string, lockMac: string): Promise<boolean> =>
    (await this.sdk.lock.getRemoteUnlockSwitchState(lockData, lockMac)).remoteunlockstate;
  /** Returns the lock's new access data, which must be sent to the cloud. */
  async tongTongSetRemoteUnlockState(lockData: string, lockMac: string, on: boolean) {
    // Unlike the sound setting, Android takes this switch as it is, without inversion.
    const state = this.isIphone() ? toIphoneSwitch(on) : on;
    const changed = await this.sdk.lock.setRemoteUnlockSwitchState(lockData, lockMac, state);
    // `LockAccess.saveRenewed` takes this value together with the access data used before the
    // change, and keeps it until the cloud has it.
    return changed.lockData;
  }

  /** The lock's log as JSON. */
  tongTongLockOperations = async (lockData: string, lockMac: string): Promise<string> =>
    (await this.sdk.lock.getOperationLog('All', lockData, lockMac)).logs;

  tongTongAddFingerprint = (
    start: number,
    end: number,
    lockData: string,
    lockMac: string,
    report: (report: FingerprintReport) => void,
  ) => this.sdk.lock.addFingerprint(start, end, lockData, lockMac, report);
  /** The numbers of all valid fingerprints. */
  tongTongGetAllFingerprints = async (lockData: string, lockMac: string): Promise<string[]> => {
    // The SDK returns the list as JSON text, not as an array.
    const { fingerprints } = await this.sdk.lock.getAllValidFingerprints(lockData, lockMac);
    return numbersIn(fingerprints, 'fingerprintNumber');
  };
  tongTongDeleteFingerprint: Sdk['deleteFingerprint'] = (...args) =>
    this.sdk.lock.deleteFingerprint(...args);
  tongTongAddPasscode: Sdk['createCustomPasscode'] = (...args) =>
    this.sdk.lock.createCustomPasscode(...args);
  /** All valid passcodes as JSON. */
  tongTongGetAllPasscodes: Sdk['getAllValidPasscodes'] = (...access) =>
    this.sdk.lock.getAllValidPasscodes(...access);
  tongTongDeletePasscode: Sdk['deletePasscode'] = (...args) =>
    this.sdk.lock.deletePasscode(...args);
  tongTongAddKeyCard = (
    start: number,
    end: number,
    lockData: string,
    lockMac: string,
    report: (report: KeyCardReport) => void,
  ) => this.sdk.lock.addICCard(start, end, lockData, lockMac, report);
  /** The numbers of all valid key cards. */
  tongTongGetAllKeyCards = async (lockData: string, lockMac: string): Promise<string[]> => {
    const { cards } = await this.sdk.lock.getAllValidICCards(lockData, lockMac);
    return numbersIn(cards, 'cardNumber');
  };
  tongTongDeleteKeyCard: Sdk['deleteICCard'] = (...args) => this.sdk.lock.deleteICCard(...args);

  /**
   * Asked anew on each call; `phone` is inherited from `SerialLink`.
   */
  private isIphone = () => this.phone.kind === 'ios';
}

/**
 * Turns `[{"cardNumber":12},{"cardNumber":"34"}]` with the field 'cardNumber' into ['12', '34'],
 * so callers can compare numbers as texts however they were sent. An empty array gives an empty
 * list; text that is not valid JSON throws and so rejects the calling method.
 */
const numbersIn = (list: string, field: string) =>
  (JSON.parse(list) as Record<string, unknown>[]).map((item) => String(item[field]));

/**
 * For the sound and remote unlock switches only. The values are texts and unrelated to the action
 * numbers 1 and 2 in `tongTongOperateLock`.
 */
const toIphoneSwitch = (on: boolean) => (on ? '2' : '1');
