import { randomBytes, randomInt } from 'node:crypto';
import type { PhoneRequestHandler } from '../phone.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device, LockCredential, World } from '../world.ts';
import { macOf } from './config.ts';
import {
  addCredential,
  forgetAll,
  isLock,
  isMute,
  lockTime,
  removeCredential,
  turnBolt,
  wordOf,
} from './lock.ts';
import type { Lock } from './lock.ts';
import { getsIntoWifi, networks } from './setup.ts';
import { typeOf } from './types.ts';

/** What a phone asks its SDK, which may report to it meanwhile. */
interface Asked {
  platform: Platform;
  phone: string;
  /** Two phones scan at the same time, and one may look for locks and for gateways. */
  scan: string;
  run: string;
  isIphone: boolean;
  report: (what: unknown) => void;
}
type Operation = (asked: Asked, ...given: unknown[]) => unknown;
type LockOperation = (asked: Asked, lock: Lock, ...given: unknown[]) => unknown;

const [wakingMs, touchMs, joiningMs] = [100, 400, 1000];
/** The words of locks and gateways for what goes wrong, beside those that they are made to say. */
const words = { unknown: '0x1a', wrongData: '0x10', wrongValue: '0x2', notConnected: '0x400' };
function fail(word: string): never {
  throw new Error(word);
}

/** Rejects with the device's word when it does not obey; for a silent one this never ends. */
async function wake({ clock }: Platform, device: Device) {
  await clock.wait(wakingMs);
  if (device.bluetooth === 'hang' || device.lock_trouble === 'silent')
    await new Promise<never>(() => undefined);
  const word = wordOf(device);
  if (word !== undefined) fail(word);
}

const deviceAt = ({ devices }: World, mac: unknown) =>
  devices.find(
    (device) => macOf(device) === mac && typeOf(device.device_type).third_party_device_type === 1,
  );

/** The runs whose scans go on. */
const scans = new WeakMap<Platform, Map<string, string>>();
const scansOf = (platform: Platform) => {
  const known = scans.get(platform) ?? new Map<string, string>();
  scans.set(platform, known);
  return known;
};

/** Tells again and again of the new devices around the phone. */
function startScan(
  asked: Asked,
  isOne: (device: Device) => boolean,
  tell: (one: Device) => unknown,
) {
  const { platform, scan, run, report } = asked;
  const { clock } = platform;
  const running = scansOf(platform);
  const look = () => {
    if (running.get(scan) !== run) return;
    for (const one of platform.world.devices)
      if (one.access_point && one.bluetooth && isOne(one)) report(tell(one));
    clock.runAt(clock.now() + 1000, look);
  };
  running.set(scan, run);
  clock.runAt(clock.now() + wakingMs, look);
}
const stopScan = ({ platform, scan }: Asked) => void scansOf(platform).delete(scan);

const isLockOfPlatform = (device: Device) =>
  isLock(device) && typeOf(device.device_type).third_party_device_type === 1;
const tellLock = (lock: Device) => ({
  address: macOf(lock),
  name: `LOCK_${lock.wd_id.slice(-6).toUpperCase()}`,
  version: '{"protocolVersion":3,"scene":2}',
});

/** An iPhone's SDK takes other values for off and on. */
function switchOf({ isIphone }: Asked, value: unknown) {
  const at = (isIphone ? ['1', '2'] : [false, true]).indexOf(value as never);
  return at < 0 ? fail(words.wrongValue) : at === 1;
}
/** An iPhone's SDK speaks of sound, others speak of silence. */
const soundOrSilence = ({ isIphone }: Asked, isOn: boolean) => isOn === isIphone;

const newData = () => randomBytes(24).toString('base64');

/** What is done without the lock's access data. */
const general: Record<string, Operation> = {
  prepareBTService: () => undefined,
  stopBTService: stopScan,
  isScanning: ({ platform, scan }) => scansOf(platform).has(scan),
  startScan(asked) {
    if (scansOf(asked.platform).has(asked.scan)) fail('A scan is running');
    startScan(asked, isLockOfPlatform, tellLock);
  },
  stopScan,
  async init({ platform }, address, name, version) {
    const lock = deviceAt(platform.world, address);
    if (!isLock(lock) || !lock.access_point) return fail(words.notConnected);
    const told = tellLock(lock);
    if (told.name !== name || told.version !== version) fail(words.wrongValue);
    await wake(platform, lock);
    lock.access_point = false;
    lock.inside.lockData = newData();
    return { lockData: lock.inside.lockData };
  },
};

/** What a lock does for whoever has its access data. */
const operations: Record<string, LockOperation> = {
  reset: (_, lock) => forgetAll(lock),
  control({ platform, isIphone }, lock, action) {
    const [toLock, toUnlock] = isIphone ? [2, 1] : [6, 3];
    if (action !== toLock && action !== toUnlock) fail(words.wrongValue);
    turnBolt(platform, lock, action === toLock);
  },
  getBatteryLevel: (_, { inside }) => ({ battery_level: inside.battery }),
  setAutomaticLockingPeriod(_, { inside }, seconds) {
    if (typeof seconds !== 'number' || !(seconds >= 0))
      return { status: 'error', error: words.wrongValue };
    inside.auto_lock = seconds;
    return { status: 'success' };
  },
  setPassageMode(_, { inside }, start, end, weekDays) {
    inside.passage = { start: Number(start), end: Number(end), weekDays: weekDays as number[] };
  },
  clearPassageMode(_, { inside }) {
    inside.passage = null;
  },
  getTime: ({ platform }, lock) => ({ timestamp: lockTime(platform, lock) }),
  setTime({ platform, isIphone }, { inside }, time) {
    if (typeof time !== (isIphone ? 'string' : 'number')) fail(words.wrongValue);
    inside.clock_ahead_ms = Number(time) - platform.clock.now();
  },
  getAudioState: (asked, { inside }) => ({
    audiostate: soundOrSilence(asked, inside.makes_sounds),
  }),
  setAudioState(asked, { inside }, state) {
    inside.makes_sounds = soundOrSilence(asked, switchOf(asked, state));
  },
  getRemoteUnlockSwitchState: (_, { inside }) => ({ remoteunlockstate: inside.remote_unlock }),
  setRemoteUnlockSwitchState(asked, { inside }, state) {
    inside.remote_unlock = switchOf(asked, state);
    inside.lockData = newData();
    return { lockData: inside.lockData };
  },
  getOperationLog: (_, { inside }) => ({ logs: JSON.stringify(inside.log) }),
  addFingerprint: (asked, lock, start, end) =>
    enrol(asked, lock, { kind: 'fingerprint', start: Number(start), end: Number(end) }),
  addICCard: (asked, lock, start, end) =>
    enrol(asked, lock, { kind: 'card', start: Number(start), end: Number(end) }),
  createCustomPasscode({ platform }, lock, number, start, end) {
    if (!/^\d{4,9}$/.test(String(number))) fail(words.wrongValue);
    const validity = { start: Number(start), end: Number(end) };
    addCredential(platform, lock, { kind: 'passcode', number: String(number), ...validity });
  },
  getAllValidFingerprints: (_, { inside }) => ({
    fingerprints: numbersOf(inside, 'fingerprint', 'fingerprintNumber'),
  }),
  getAllValidICCards: (_, { inside }) => ({ cards: numbersOf(inside, 'card', 'cardNumber') }),
  getAllValidPasscodes: (_, { inside }) => ({
    passcodes: JSON.stringify(inside.credentials.filter(({ kind }) => kind === 'passcode')),
  }),
  deleteFingerprint: forget('fingerprint'),
  deletePasscode: forget('passcode'),
  deleteICCard: forget('card'),
};

const numbersOf = (inside: Lock['inside'], kind: LockCredential['kind'], field: string) =>
  JSON.stringify(
    inside.credentials
      .filter((one) => one.kind === kind)
      .map(({ number }) => ({ [field]: number })),
  );

function forget(kind: LockCredential['kind']): LockOperation {
  return ({ platform }, lock, number) => {
    if (!removeCredential(platform, lock, kind, String(number))) fail(words.unknown);
  };
}

/** Somebody lays a finger on the lock again and again, or holds a card to it. */
async function enrol(asked: Asked, lock: Lock, added: Omit<LockCredential, 'number'>) {
  const { platform, report } = asked;
  const number = String(randomInt(1e9, 1e10));
  const touch = (currentCount: number) => ({ status: 'collected', currentCount });
  const reports =
    added.kind === 'card'
      ? [{ status: 'entered' }, { status: 'collected', cardNum: number }]
      : [
          { status: 'add', totalCount: 4 },
          ...[1, 2, 3].map(touch),
          { status: 'finished', currentCount: 4, fingerprintNumber: number },
        ];
  for (const [at, one] of reports.entries()) {
    if (at > 0) await platform.clock.wait(touchMs);
    // A link that breaks does so in the midst of it.
    if (at > 0 || lock.lock_trouble !== 'drops') await wake(platform, lock);
    if (at === reports.length - 1) addCredential(platform, lock, { ...added, number });
    if (at === reports.length - 1 && isMute(lock)) fail('');
    report(one);
  }
}

const isAddress = (value: unknown) => /^(\w\w:){5}\w\w$/.test(String(value));

async function operate(operation: string, asked: Asked, given: unknown[]) {
  const work = operations[operation] ?? fail(`The SDK cannot do "${operation}"`);
  // The address stands behind the access data, wherever the two stand.
  const at = given.findIndex(isAddress) - 1;
  const lock = deviceAt(asked.platform.world, given[at + 1]);
  const isEnrolment = work === operations.addFingerprint || work === operations.addICCard;
  try {
    if (!isLock(lock)) return fail(words.notConnected);
    if (!isEnrolment) await wake(asked.platform, lock);
    if (lock.access_point || lock.inside.lockData !== given[at]) fail(words.wrongData);
    const answer = await work(asked, lock, ...given.toSpliced(at, 2));
    const isQuestion = operation.startsWith('get');
    return isMute(lock) && !isEnrolment && !isQuestion ? fail('') : answer;
  } catch (error) {
    if (!isEnrolment) throw error;
    return asked.report({ status: 'error', error: (error as Error).message });
  }
}

/** The home's account with the platform, under which its gateways are registered. */
export function accountOf(home: string) {
  return {
    uid: parseInt(deriveSecret(home).slice(0, 6), 16),
    pass: deriveSecret('pass', home).slice(0, 16),
  };
}

/** What the application names when it knows no network: the gateway waits for one. */
const noNetwork = 'WUBO_SW';

function connected({ platform, phone }: Asked, mac: unknown) {
  const gateway = deviceAt(platform.world, mac);
  return gateway?.link?.phone === phone ? gateway : fail(words.notConnected);
}

const gatewayOperations: Record<string, Operation> = {
  startScan: (asked) =>
    startScan(
      asked,
      ({ device_type }) => device_type === 'SMART_GATEWAY',
      (gateway) => {
        const name = `GATEWAY_${gateway.wd_id.slice(-4).toUpperCase()}`;
        const found = { mAddress: macOf(gateway), name };
        return asked.isIphone ? found : JSON.stringify(found);
      },
    ),
  stopScan,
  async connect({ platform, phone }, mac) {
    const gateway = deviceAt(platform.world, mac) ?? fail(words.notConnected);
    await wake(platform, gateway);
    gateway.link = { phone, id: String(mac) };
  },
  async scanWiFi(asked, mac) {
    const { platform, isIphone, report } = asked;
    const gateway = connected(asked, mac);
    const list = networks.map(({ ssid, rssi }) =>
      isIphone ? { SSID: ssid, RSSI: rssi } : { ssid, rssi },
    );
    // It hears the strong ones again.
    for (const part of [list.slice(0, 2), list.slice(1), 'OK']) {
      await platform.clock.wait(touchMs);
      await wake(platform, gateway);
      report(part);
    }
  },
  async init(asked, mac, uid, pass, ssid, password) {
    const { platform } = asked;
    const gateway = connected(asked, mac);
    await platform.clock.wait(joiningMs);
    await wake(platform, gateway);
    const home = platform.world.homes.find(({ _id }) => {
      const account = accountOf(_id);
      return account.uid === uid && account.pass === pass;
    });
    const isOnline = getsIntoWifi(platform.world, ssid, password);
    if (!home || (!isOnline && ssid !== noNetwork)) return fail(words.wrongValue);
    gateway.access_point = false;
    gateway.device_config = { homeId: home._id, wifi: isOnline ? [{ ssid }] : [] };
    platform.setConnected(gateway, isOnline);
    return { modelNum: 'G2', hardwareRevision: '1.4', firmwareRevision: gateway.version };
  },
};

/** What the phone's SDK of the outside lock platform does. */
export const lockSdk: PhoneRequestHandler = async (platform, question, phones) => {
  const { phone, part, operation, run, given } = question as Record<string, string> & {
    given: unknown[];
  };
  const asked: Asked = {
    platform,
    phone: phone!,
    scan: `${phone} ${part}`,
    run: run!,
    isIphone: phones.state(phone!).platform === 'ios',
    report: (what) => phones.simulate({ phone, 'lock-sdk-report': { run, report: what } }),
  };
  const free = (part === 'gateway' ? gatewayOperations : general)[operation!];
  if (free) return free(asked, ...given);
  if (part !== 'lock') fail(`The SDK cannot do "${operation}"`);
  return operate(operation!, asked, given);
};
