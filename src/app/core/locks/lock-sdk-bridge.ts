import { inject } from '@angular/core';
import {
  FingerprintReport,
  KeyCardReport,
  LockVendorSdk,
  ScannedLock,
} from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { macIDToDeviceId } from '../utils/devices';
import { delay } from '../utils/time';
import { SerialLink } from './serial-link';

/** How long a lock may take to be heard that was spoken to just now. */
const connectTimeoutMs = 5000;

type Sdk = LockVendorSdk['lock'];
type GatewaySdk = LockVendorSdk['gateway'];

/** What the outside lock platform does for the phone, under the names that the screens know. */
export class LockSdkBridge extends SerialLink {
  private readonly platform = inject(LockVendorSdk);

  tongTongPrepareBT = () => this.platform.lock.prepareBTService();
  tongTongStopBT = () => this.platform.lock.stopBTService();

  /** Resolves as soon as the scan has begun; one that runs already ends. */
  async tongTongScanLocks(found: (lock: ScannedLock) => void): Promise<void> {
    const { lock } = this.platform;
    if (await lock.isScanning()) await lock.stopScan();
    await lock.startScan(found);
  }
  tongTongStopScanLocks = () => this.platform.lock.stopScan();
  tongTongInitLock: Sdk['init'] = (...lock) => this.platform.lock.init(...lock);
  tongTongResetLock: Sdk['reset'] = (...access) => this.platform.lock.reset(...access);
  /** Whether a lock nearby waits to be set up, as it does once it has been reset; `wd_id` is its own id. */
  async tongTongIsReset(wd_id: string): Promise<boolean> {
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const hear = ({ address }: ScannedLock) => macIDToDeviceId(address) === wd_id && resolve(true);
    const scan = this.tongTongPrepareBT().then(() => this.tongTongScanLocks(hear));
    scan.catch(() => resolve(false));
    const isReset = await Promise.race([promise, delay(connectTimeoutMs).then(() => false)]);
    await this.tongTongStopBT().catch(() => undefined);
    return isReset;
  }

  tongTongScanGateways: GatewaySdk['startScan'] = (found) => this.platform.gateway.startScan(found);
  tongTongStopScanGateways = () => this.platform.gateway.stopScan();
  tongTongConnectGateway: GatewaySdk['connect'] = (mac) => this.platform.gateway.connect(mac);
  tongTongScanWifi: GatewaySdk['scanWiFi'] = (mac, report) =>
    this.platform.gateway.scanWiFi(mac, report);
  tongTongInitGateway: GatewaySdk['init'] = (...all) => this.platform.gateway.init(...all);

  tongTongOperateLock(lock: boolean, lockData: string, lockMac: string): Promise<void> {
    const [locking, unlocking] = this.isIphone() ? [2, 1] : [6, 3];
    return this.platform.lock.control(lock ? locking : unlocking, lockData, lockMac);
  }
  tongTongLockBattery: Sdk['getBatteryLevel'] = (...access) =>
    this.platform.lock.getBatteryLevel(...access);

  /** The SDK reports a refusal as if it were an answer. */
  async tongTongSetAutoLockTime(seconds: number, lockData: string, lockMac: string): Promise<void> {
    const set = await this.platform.lock.setAutomaticLockingPeriod(seconds, lockData, lockMac);
    if (set?.status === 'error') throw new Error(set.error);
  }
  tongTongSetPassageMode: Sdk['setPassageMode'] = (...all) =>
    this.platform.lock.setPassageMode(...all);
  tongTongClearPassageMode: Sdk['clearPassageMode'] = (...access) =>
    this.platform.lock.clearPassageMode(...access);
  tongTongGetLockTime: Sdk['getTime'] = (...access) => this.platform.lock.getTime(...access);
  tongTongSetLockTime = (time: number, lockData: string, lockMac: string) =>
    this.platform.lock.setTime(this.isIphone() ? String(time) : time, lockData, lockMac);

  /** Whether the lock makes sounds. */
  async tongTongGetLockAudio(lockData: string, lockMac: string): Promise<boolean> {
    const { audiostate } = await this.platform.lock.getAudioState(lockData, lockMac);
    return this.isIphone() ? audiostate : !audiostate;
  }
  tongTongSetLockAudio = (on: boolean, lockData: string, lockMac: string) =>
    this.platform.lock.setAudioState(this.isIphone() ? onIphone(on) : !on, lockData, lockMac);

  /** Whether the lock obeys its gateway. */
  tongTongGetRemoteUnlockState = async (lockData: string, lockMac: string): Promise<boolean> =>
    (await this.platform.lock.getRemoteUnlockSwitchState(lockData, lockMac)).remoteunlockstate;
  /** Answers the lock's new access data, which the cloud has to know. */
  async tongTongSetRemoteUnlockState(lockData: string, lockMac: string, on: boolean) {
    const state = this.isIphone() ? onIphone(on) : on;
    const changed = await this.platform.lock.setRemoteUnlockSwitchState(lockData, lockMac, state);
    return changed.lockData;
  }

  /** The JSON text of all that the lock has noted. */
  tongTongLockOperations = async (lockData: string, lockMac: string): Promise<string> =>
    (await this.platform.lock.getOperationLog('All', lockData, lockMac)).logs;

  tongTongAddFingerprint = (
    start: number,
    end: number,
    lockData: string,
    lockMac: string,
    report: (report: FingerprintReport) => void,
  ) => this.platform.lock.addFingerprint(start, end, lockData, lockMac, report);
  /** The numbers of all fingers that open the lock. */
  tongTongGetAllFingerprints = async (lockData: string, lockMac: string): Promise<string[]> => {
    const { fingerprints } = await this.platform.lock.getAllValidFingerprints(lockData, lockMac);
    return numbersIn(fingerprints, 'fingerprintNumber');
  };
  tongTongDeleteFingerprint: Sdk['deleteFingerprint'] = (...all) =>
    this.platform.lock.deleteFingerprint(...all);
  tongTongAddPasscode: Sdk['createCustomPasscode'] = (...all) =>
    this.platform.lock.createCustomPasscode(...all);
  /** The JSON text of all passcodes that open the lock. */
  tongTongGetAllPasscodes: Sdk['getAllValidPasscodes'] = (...access) =>
    this.platform.lock.getAllValidPasscodes(...access);
  tongTongDeletePasscode: Sdk['deletePasscode'] = (...all) =>
    this.platform.lock.deletePasscode(...all);
  tongTongAddKeyCard = (
    start: number,
    end: number,
    lockData: string,
    lockMac: string,
    report: (report: KeyCardReport) => void,
  ) => this.platform.lock.addICCard(start, end, lockData, lockMac, report);
  /** The numbers of all cards that open the lock. */
  tongTongGetAllKeyCards = async (lockData: string, lockMac: string): Promise<string[]> => {
    const { cards } = await this.platform.lock.getAllValidICCards(lockData, lockMac);
    return numbersIn(cards, 'cardNumber');
  };
  tongTongDeleteKeyCard: Sdk['deleteICCard'] = (...all) => this.platform.lock.deleteICCard(...all);

  private isIphone = () => this.phone.kind === 'ios';
}

const numbersIn = (list: string, field: string) =>
  (JSON.parse(list) as Record<string, unknown>[]).map((one) => String(one[field]));

const onIphone = (on: boolean) => (on ? '2' : '1');
