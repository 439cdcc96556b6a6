/*
 * Plays the lock vendor's Bluetooth SDK for simulated phones. runSdkOperation turns a phone's
 * message into a request and picks a handler by part and name: gateway operations, operations
 * without access data, or lock operations. The last go through runLockOperation, which finds the
 * lock by its address, compares the lockData and then lets the handler change the lock's inside
 * state. Device failures are thrown with the code as the message, while enrolments report theirs.
 * A new lock needs init before lock operations accept it, and a gateway needs connect before
 * scanWiFi and its own init.
 */
import { randomBytes, randomInt } from 'node:crypto';
import type { PhoneRequestHandler } from '../phones.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device, LockCredential, World } from '../world.ts';
import { getMacAddress } from './settings.ts';
import {
  addCredential,
  resetLock,
  isLock,
  isMute,
  getLockTime,
  removeCredential,
  setLocked,
  getErrorCode,
} from './lock.ts';
import type { Lock } from './lock.ts';
import { canJoinWifi, visibleNetworks } from './wifi-setup.ts';
import { getDeviceType } from './device-types.ts';

/** A call of the vendor's SDK on a phone; `report` sends intermediate results. */
interface SdkRequest {
  platform: Platform;
  phone: string;
  /** Identifies a scan: each phone can scan for locks and for gateways at the same time. */
  scan: string;
  /**
   * Identifies the call itself. A scan compares it to notice that it was stopped or replaced, and
   * its reports carry it back to the phone.
   */
  run: string;
  isIphone: boolean;
  report: (what: unknown) => void;
}
type GeneralOperation = (request: SdkRequest, ...args: unknown[]) => unknown;
type LockOperation = (request: SdkRequest, lock: Lock, ...args: unknown[]) => unknown;

const wakeUpMs = 100;
const touchMs = 400;
const joinWifiMs = 1000;
/** The vendor's error codes. */
const errorCodes = { unknown: '0x1a', wrongData: '0x10', wrongValue: '0x2', notConnected: '0x400' };
function fail(message: string): never {
  throw new Error(message);
}

/** Waits for a device to respond; throws its error code, or never ends if it is silent. */
async function wakeDevice({ clock }: Platform, device: Device, isQuery = false) {
  await clock.wait(wakeUpMs);
  // A device with bluetooth 'hang' still shows up in scans, because any truthy value passes there,
  // but a call that wakes it never settles.
  if (device.bluetooth === 'hang' || device.lock_trouble === 'silent')
    await new Promise<never>(() => undefined);
  // The code can be an empty string, as for a dropped connection, so the check must be against
  // undefined and not for truthiness. A query still gets an answer from a lock that refuses.
  const errorCode = getErrorCode(device);
  if (errorCode !== undefined && !(isQuery && device.lock_trouble === 'refuses')) fail(errorCode);
}

/**
 * Matches locks and gateways alike, so callers that need a lock must also check isLock.
 */
const findVendorDevice = ({ devices }: World, mac: unknown) =>
  devices.find(
    (device) =>
      getMacAddress(device) === mac &&
      getDeviceType(device.device_type).third_party_device_type === 1,
  );

/** The call that started each running scan. */
const runningScans = new WeakMap<Platform, Map<string, string>>();
const getRunningScans = (platform: Platform) => {
  const scans = runningScans.get(platform) ?? new Map<string, string>();
  runningScans.set(platform, scans);
  return scans;
};

/** Reports matching new devices every second until the scan stops. */
function startScan(
  request: SdkRequest,
  isWanted: (device: Device) => boolean,
  describe: (one: Device) => unknown,
) {
  const { platform, scan, run, report } = request;
  const { clock } = platform;
  const scans = getRunningScans(platform);
  const reportFound = () => {
    // Comparing the run, not just whether a scan exists, matters when a scan is stopped and
    // restarted within a second: the old timer is still queued and would otherwise go on beside
    // the new one.
    if (scans.get(scan) !== run) return;
    for (const one of platform.world.devices)
      if (one.access_point && one.bluetooth && isWanted(one)) report(describe(one));
    clock.runAt(clock.now() + 1000, reportFound);
  };
  // Registered before the first search, so isScanning is true at once although nothing is reported
  // for 100 ms.
  scans.set(scan, run);
  clock.runAt(clock.now() + wakeUpMs, reportFound);
}
/**
 * The key contains the part, so stopping the search for locks leaves the same phone's search for
 * gateways running.
 */
const stopScan = ({ platform, scan }: SdkRequest) => void getRunningScans(platform).delete(scan);

const isVendorLock = (device: Device) =>
  isLock(device) && getDeviceType(device.device_type).third_party_device_type === 1;
/**
 * What init expects to get back: a wd_id that ends in a1b2c3 gives the name LOCK_A1B2C3.
 */
const describeLock = (lock: Device) => ({
  address: getMacAddress(lock),
  name: `LOCK_${lock.wd_id.slice(-6).toUpperCase()}`,
  version: '{"protocolVersion":3,"scene":2}',
});

/** On iPhones the SDK takes '1' and '2' instead of false and true. */
function readSwitchValue({ isIphone }: SdkRequest, value: unknown) {
  // The index doubles as the boolean: 0 is off, 1 is on, and -1 is a value of the wrong type, such
  // as true from an iPhone.
  const index = (isIphone ? ['1', '2'] : [false, true]).indexOf(value as never);
  return index < 0 ? fail(errorCodes.wrongValue) : index === 1;
}
/** On iPhones the SDK returns whether sound is on, on Android whether it is off. */
const convertAudioState = ({ isIphone }: SdkRequest, isOn: boolean) => isOn === isIphone;

const createLockData = () => randomBytes(24).toString('base64');

/** Operations that need no access data. */
const generalOperations: Record<string, GeneralOperation> = {
  prepareBTService: () => undefined,
  stopBTService: stopScan,
  isScanning: ({ platform, scan }) => getRunningScans(platform).has(scan),
  startScan(request) {
    // A second scan for locks is refused, whereas a second scan for gateways takes the place of
    // the first.
    if (getRunningScans(request.platform).has(request.scan)) fail('A scan is running');
    startScan(request, isVendorLock, describeLock);
  },
  stopScan,
  async init({ platform }, address, name, version) {
    const lock = findVendorDevice(platform.world, address);
    if (!isLock(lock) || !lock.access_point) return fail(errorCodes.notConnected);
    const expected = describeLock(lock);
    if (expected.name !== name || expected.version !== version) fail(errorCodes.wrongValue);
    // The lock changes only after it has responded, so a failed attempt leaves it new and init can
    // be repeated. After success it is no longer found by scans, and another init ends with 0x400.
    await wakeDevice(platform, lock);
    lock.access_point = false;
    lock.inside.lockData = createLockData();
    return { lockData: lock.inside.lockData };
  },
};

/** Operations that need the lock's access data. */
const lockOperations: Record<string, LockOperation> = {
  // Resetting sets access_point again, so the next operation with the old access data fails with
  // 0x10 until init has run.
  reset: (_, lock) => resetLock(lock),
  control({ platform, isIphone }, lock, action) {
    // The numbers differ by phone: 2 locks on an iPhone and 6 on Android, while 6 on an iPhone
    // fails with 0x2.
    const [toLock, toUnlock] = isIphone ? [2, 1] : [6, 3];
    if (action !== toLock && action !== toUnlock) fail(errorCodes.wrongValue);
    setLocked(platform, lock, action === toLock);
  },
  getBatteryLevel: (_, { inside }) => ({ battery_level: inside.battery }),
  setAutomaticLockingPeriod(_, { inside }, seconds) {
    // The negated comparison also rejects NaN. This error is returned as a result instead of being
    // thrown. Zero is valid and turns the auto-lock off.
    if (typeof seconds !== 'number' || !(seconds >= 0))
      return { status: 'error', error: errorCodes.wrongValue };
    inside.auto_lock = seconds;
    return { status: 'success' };
  },
  setPassageMode(_, { inside }, start, end, weekDays) {
    // Minutes since midnight, and days from 1 to 7 with Sunday as 7. With start 540 and end 1020
    // the lock stays open from 9:00 until just before 17:00; two zeros mean the whole day.
    inside.passage = { start: Number(start), end: Number(end), weekDays: weekDays as number[] };
  },
  clearPassageMode(_, { inside }) {
    inside.passage = null;
  },
  getTime: ({ platform }, lock) => ({ timestamp: getLockTime(platform, lock) }),
  setTime({ platform, isIphone }, { inside }, time) {
    if (typeof time !== (isIphone ? 'string' : 'number')) fail(errorCodes.wrongValue);
    // Stores the difference, not the time, so the lock's clock keeps running: set 60,000 ms ahead,
    // it is still 60,000 ms ahead an hour later.
    inside.clock_ahead_ms = Number(time) - platform.clock.now();
  },
  getAudioState: (request, { inside }) => ({
    audiostate: convertAudioState(request, inside.makes_sounds),
  }),
  setAudioState(request, { inside }, state) {
    // The conversion is its own inverse, so reading and writing share it. True from Android means
    // muted and stores false; '2' from an iPhone stores true.
    inside.makes_sounds = convertAudioState(request, readSwitchValue(request, state));
  },
  getRemoteUnlockSwitchState: (_, { inside }) => ({ remoteunlockstate: inside.remote_unlock }),
  setRemoteUnlockSwitchState(request, { inside }, state) {
    inside.remote_unlock = readSwitchValue(request, state);
    // Changing this setting replaces the access data. The phone has to keep the returned lockData,
    // because the previous one now fails with 0x10.
    inside.lockData = createLockData();
    return { lockData: inside.lockData };
  },
  getOperationLog: (_, { inside }) => ({ logs: JSON.stringify(inside.log) }),
  addFingerprint: (request, lock, start, end) =>
    enrol(request, lock, { kind: 'fingerprint', start: Number(start), end: Number(end) }),
  addICCard: (request, lock, start, end) =>
    enrol(request, lock, { kind: 'card', start: Number(start), end: Number(end) }),
  createCustomPasscode({ platform }, lock, number, start, end) {
    // Accepts a number or a string of 4 to 9 digits. It is stored as a string, since credentials
    // are compared strictly; adding the same passcode again replaces the old entry with its
    // validity.
    if (!/^\d{4,9}$/.test(String(number))) fail(errorCodes.wrongValue);
    const validity = { start: Number(start), end: Number(end) };
    addCredential(platform, lock, { kind: 'passcode', number: String(number), ...validity });
  },
  getAllValidFingerprints: (_, { inside }) => ({
    fingerprints: listNumbers(inside, 'fingerprint', 'fingerprintNumber'),
  }),
  getAllValidICCards: (_, { inside }) => ({ cards: listNumbers(inside, 'card', 'cardNumber') }),
  getAllValidPasscodes: (_, { inside }) => ({
    passcodes: JSON.stringify(inside.credentials.filter(({ kind }) => kind === 'passcode')),
  }),
  deleteFingerprint: createDeletion('fingerprint'),
  deletePasscode: createDeletion('passcode'),
  deleteICCard: createDeletion('card'),
};

/**
 * Returns JSON text without the validity, for example [{"cardNumber":"1234567890"}], or [] if
 * there are none.
 */
const listNumbers = (inside: Lock['inside'], kind: LockCredential['kind'], field: string) =>
  JSON.stringify(
    inside.credentials
      .filter((one) => one.kind === kind)
      .map(({ number }) => ({ [field]: number })),
  );

/**
 * Must stay a function declaration: the table above calls it while the module loads, before a
 * const down here would be initialised.
 */
function createDeletion(kind: LockCredential['kind']): LockOperation {
  return ({ platform }, lock, number) => {
    if (!removeCredential(platform, lock, kind, String(number))) fail(errorCodes.unknown);
  };
}

/** Simulates somebody who puts a finger on the lock several times, or holds a card to it. */
async function enrol(request: SdkRequest, lock: Lock, added: Omit<LockCredential, 'number'>) {
  const { platform, report } = request;
  // Ten digits, as the upper bound is exclusive.
  const number = String(randomInt(1e9, 1e10));
  const createTouchReport = (currentCount: number) => ({ status: 'collected', currentCount });
  const reports =
    added.kind === 'card'
      ? [{ status: 'entered' }, { status: 'collected', cardNum: number }]
      : [
          { status: 'add', totalCount: 4 },
          ...[1, 2, 3].map(createTouchReport),
          { status: 'finished', currentCount: 4, fingerprintNumber: number },
        ];
  for (const [index, result] of reports.entries()) {
    // Each touch takes 400 ms plus 100 ms for waking, so a card is done after 600 ms and a
    // fingerprint, with its five reports, after 2100 ms.
    if (index > 0) await platform.clock.wait(touchMs);
    // A dropped connection fails during the enrolment, not before it.
    if (index > 0 || lock.lock_trouble !== 'drops') await wakeDevice(platform, lock);
    // Stored before the last report: a mute lock keeps the new credential although the phone gets
    // an error with an empty message.
    if (index === reports.length - 1) addCredential(platform, lock, { ...added, number });
    if (index === reports.length - 1 && isMute(lock)) fail('');
    report(result);
  }
}

const isMacAddress = (value: unknown) => /^(\w\w:){5}\w\w$/.test(String(value));

async function runLockOperation(operation: string, request: SdkRequest, args: unknown[]) {
  const handler = lockOperations[operation] ?? fail(`The SDK cannot do "${operation}"`);
  // The arguments contain the access data, followed by the lock's address.
  const dataIndex = args.findIndex(isMacAddress) - 1;
  const lock = findVendorDevice(request.platform.world, args[dataIndex + 1]);
  const isEnrolment =
    handler === lockOperations.addFingerprint || handler === lockOperations.addICCard;
  // The name decides: a new operation that only reads needs this prefix, or it fails on locks that
  // refuse or are mute.
  const isQuery = operation.startsWith('get');
  try {
    // Checked inside the try block, so that an enrolment on an unknown lock is reported as well,
    // not thrown.
    if (!isLock(lock)) return fail(errorCodes.notConnected);
    // An enrolment wakes the lock itself at each step. For the others this comes before the access
    // data is compared, so a lock's own trouble takes precedence over 0x10.
    if (!isEnrolment) await wakeDevice(request.platform, lock, isQuery);
    if (lock.access_point || lock.inside.lockData !== args[dataIndex]) fail(errorCodes.wrongData);
    const result = await handler(request, lock, ...args.toSpliced(dataIndex, 2));
    // The handler has already run, so the change on a mute lock persists although the phone sees a
    // failure.
    return isMute(lock) && !isEnrolment && !isQuery ? fail('') : result;
  } catch (error) {
    if (!isEnrolment) throw error;
    return request.report({ status: 'error', error: (error as Error).message });
  }
}

/** The home's account with the lock vendor; its gateways belong to it. */
export function getVendorAccount(home: string) {
  // Six hexadecimal digits give a number of at most 16,777,215. The gateway's init compares it
  // strictly, so a uid sent as a string does not match.
  return {
    uid: parseInt(deriveSecret(home).slice(0, 6), 16),
    pass: deriveSecret('pass', home).slice(0, 16),
  };
}

/** The application sends this name if it does not know the network. */
const noNetwork = 'WUBO_SW';

/**
 * Requires an earlier connect from the same phone. If another phone has connected since, the link
 * belongs to that one and this fails with 0x400.
 */
function findConnectedGateway({ platform, phone }: SdkRequest, mac: unknown) {
  const gateway = findVendorDevice(platform.world, mac);
  return gateway?.link?.phone === phone ? gateway : fail(errorCodes.notConnected);
}

const gatewayOperations: Record<string, GeneralOperation> = {
  startScan: (request) =>
    startScan(
      request,
      ({ device_type }) => device_type === 'SMART_GATEWAY',
      (gateway) => {
        const name = `GATEWAY_${gateway.wd_id.slice(-4).toUpperCase()}`;
        const found = { mAddress: getMacAddress(gateway), name };
        return request.isIphone ? found : JSON.stringify(found);
      },
    ),
  stopScan,
  async connect({ platform, phone }, mac) {
    const gateway = findVendorDevice(platform.world, mac) ?? fail(errorCodes.notConnected);
    await wakeDevice(platform, gateway);
    gateway.link = { phone, id: String(mac) };
  },
  async scanWiFi(request, mac) {
    const { platform, isIphone, report } = request;
    const gateway = findConnectedGateway(request, mac);
    const list = visibleNetworks.map(({ ssid, rssi }) =>
      isIphone ? { SSID: ssid, RSSI: rssi } : { ssid, rssi },
    );
    // Strong networks are found twice.
    for (const part of [list.slice(0, 2), list.slice(1), 'OK']) {
      // With networks A, B and C the reports are [A, B], [B, C] and 'OK'. The gateway is woken for
      // each, so trouble that begins midway ends the scan there.
      await platform.clock.wait(touchMs);
      await wakeDevice(platform, gateway);
      report(part);
    }
  },
  async init(request, mac, uid, pass, ssid, password) {
    const { platform } = request;
    const gateway = findConnectedGateway(request, mac);
    await platform.clock.wait(joinWifiMs);
    await wakeDevice(platform, gateway);
    // Nothing in the message names the home, so it is found by deriving every home's account until
    // one matches.
    const home = platform.world.homes.find(({ _id }) => {
      const account = getVendorAccount(_id);
      return account.uid === uid && account.pass === pass;
    });
    const isOnline = canJoinWifi(platform.world, ssid, password);
    // Both checks come before any change. An unreachable network is an error, except for the
    // placeholder name, with which the gateway is set up offline and with an empty wifi list.
    if (!home || (!isOnline && ssid !== noNetwork)) return fail(errorCodes.wrongValue);
    gateway.access_point = false;
    gateway.device_config = { homeId: home._id, wifi: isOnline ? [{ ssid }] : [] };
    platform.setConnected(gateway, isOnline);
    return { modelNum: 'G2', hardwareRevision: '1.4', firmwareRevision: gateway.version };
  },
};

/** Runs an operation of the lock vendor's SDK. */
export const runSdkOperation: PhoneRequestHandler = async (platform, message, phones) => {
  const { phone, part, operation, run, given } = message as Record<string, string> & {
    given: unknown[];
  };
  const request: SdkRequest = {
    platform,
    phone: phone!,
    scan: `${phone} ${part}`,
    run: run!,
    isIphone: phones.getState(phone!).platform === 'ios',
    report: (what) => phones.simulate({ phone, 'lock-sdk-report': { run, report: what } }),
  };
  // The lock part uses the general table first, so a name found there never reaches the check of
  // the access data.
  const generalOperation = (part === 'gateway' ? gatewayOperations : generalOperations)[operation!];
  if (generalOperation) return generalOperation(request, ...given);
  if (part !== 'lock') fail(`The SDK cannot do "${operation}"`);
  return runLockOperation(operation!, request, given);
};
