import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { getMacAddress } from '../devices/config.ts';
import {
  addCredential,
  getDongleErrorCode,
  isLock,
  isMute,
  setLocked,
  getErrorCode,
} from '../devices/lock.ts';
import type { Lock } from '../devices/lock.ts';
import { getVendorAccount } from '../devices/lock-sdk.ts';
import { decryptKeyPart, signMessage } from '../devices/lock-session.ts';
import { getHomeId } from '../devices/message.ts';
import { getDeviceType } from '../devices/types.ts';
import type { Device, Home, StoredRecord } from '../world.ts';
import { bodyOf, ownDevice, ownHome, refuse, Refusal } from './call.ts';
import type { Body, Call, Signed } from './call.ts';

type Work = (c: Call, home: Home, body: Body) => object | Promise<object>;

const done = { status: 1 };
/** What a command takes on its way to a lock and back. */
const roadMs = 300;

/** The lock or gateway that a request to the outside platform is about. */
function deviceOf(c: Call, home: Home, { UDid }: Body) {
  const device = ownDevice(c, UDid);
  return device.home === home._id ? device : refuse(400, 'A device of another home');
}
function lockOf(c: Call, home: Home, body: Body) {
  const lock = deviceOf(c, home, body);
  const { lock_record } = lock;
  return isLock(lock) && lock_record
    ? Object.assign(lock, { lock_record })
    : refuse(400, 'This is no lock of the platform');
}

/** What the phone's SDK has set up and nobody has registered; or again, after somebody has reset it by hand. */
function deviceSetUp(c: Call, { _id }: Home, device_id: unknown) {
  const device =
    c.var.world.devices.find(({ wd_id }) => wd_id === device_id) ??
    refuse(404, 'The platform does not know this device');
  if (device.home && device.home !== _id) refuse(409, 'It is registered already');
  return device.access_point ? refuse(400, 'It is not set up yet') : device;
}
const register = (c: Call, { _id: home }: Home, device: Device, name: unknown) =>
  Object.assign(device, {
    home,
    device_name: String(name),
    registered: c.var.platform.clock.now(),
  });

const addLock: Work = (c, home, { device_id, lockAlias, lockData }) => {
  const lock = deviceSetUp(c, home, device_id);
  if (!isLock(lock) || lock.inside.lockData !== lockData) refuse(400, 'These are not its data');
  register(c, home, lock, lockAlias).lock_record = { lockData: String(lockData) };
  const { world } = c.var;
  world.credentials = world.credentials.filter(({ UDid }) => UDid !== lock._id);
  return { lockId: lock.wd_id };
};

const addGateway: Work = (c, home, { device_id, gatewayAlias }) => {
  const gateway = deviceSetUp(c, home, device_id);
  if (getHomeId(gateway) !== home._id) refuse(400, 'It has the account of another home');
  return { gatewayId: register(c, home, gateway, gatewayAlias).wd_id };
};

/** The locks with their access data and addresses, as the phone's SDK needs them. */
const locksOf: Work = (c, { _id }) => ({
  list: c.var.world.devices.flatMap((lock) =>
    lock.home === _id && lock.lock_record
      ? { lockId: lock.wd_id, lockMac: getMacAddress(lock), lockData: lock.lock_record.lockData }
      : [],
  ),
});

/** Notes what was done with a lock over Bluetooth. */
const note =
  (noted: (body: Body) => Body): Work =>
  (c, home, body) => {
    Object.assign(lockOf(c, home, body).lock_record, noted(body));
    return done;
  };

/** Has a gateway of the home do something with a lock beside it. */
async function throughGateway(c: Call, home: Home, lock: Lock, work: () => unknown) {
  const { platform, world } = c.var;
  await platform.clock.wait(roadMs);
  const isThere = (one: Device) =>
    one.home === home._id && one.device_type === 'SMART_GATEWAY' && platform.isConnected(one);
  if (!world.devices.some(isThere)) refuse(424, 'No gateway is connected');
  const code = getErrorCode(lock);
  if (code !== undefined)
    throw new Refusal(424, { message: 'The gateway does not reach the lock', code });
  work();
  if (isMute(lock)) refuse(504, 'The lock does not answer');
}

/** The platform's code for a lock that does not open for gateways. */
const notSupported = -4043;

const operate =
  (locked: boolean): Work =>
  async (c, home, body) => {
    const lock = lockOf(c, home, body);
    await throughGateway(c, home, lock, () => {
      if (!locked && !lock.inside.remote_unlock)
        throw new Refusal(400, { message: 'Remote unlock is off', code: notSupported });
      setLocked(c.var.platform, lock, locked, true);
    });
    return done;
  };

const isByGateway = (type: unknown) => type === 2;
const noPassage = {
  passageMode: 2,
  isAllDay: 1,
  startDate: 0,
  endDate: 0,
  weekDays: [],
  autoUnlock: 2,
};

const setPassage: Work = async (c, home, { UDid, type, ...passage }) => {
  const lock = lockOf(c, home, { UDid });
  const { passageMode, startDate, endDate, weekDays } = passage;
  if (isByGateway(type))
    await throughGateway(c, home, lock, () => {
      const hours = { start: Number(startDate), end: Number(endDate) };
      lock.inside.passage = passageMode === 1 ? { ...hours, weekDays: weekDays as number[] } : null;
    });
  lock.lock_record.passage = passage;
  return done;
};

/** Credentials are listed and deleted alike; each kind has its own fields for its id and for its number on the lock. */
const listed: (...all: [...Parameters<Work>, id: string]) => StoredRecord[] = (
  c,
  home,
  body,
  id,
) => {
  const { _id } = lockOf(c, home, body);
  return c.var.world.credentials.filter((one) => one.UDid === _id && id in one);
};
const list =
  (id: string): Work =>
  (c, home, body) => ({ list: listed(c, home, body, id) });
const remove =
  (id: string): Work =>
  (c, home, body) => {
    const gone = listed(c, home, body, id).find((one) => one[id] === body[id]);
    if (!gone) refuse(404, 'There is no such credential');
    c.var.world.credentials = c.var.world.credentials.filter((one) => one !== gone);
    return done;
  };
/** Who sends the same one again has not heard that it was taken. */
const add =
  (id: string, number: string): Work =>
  (c, home, body) => {
    const { world } = c.var;
    const known = listed(c, home, body, id).find(
      (one) => String(one[number]) === String(body[number] ?? refuse(400, `${number} is needed`)),
    );
    const UDid = lockOf(c, home, body)._id;
    const added: StoredRecord = {
      _id: randomUUID(),
      [id]: randomInt(1e6, 1e7),
      ...known,
      ...body,
      UDid,
    };
    world.credentials = [...world.credentials.filter((one) => one !== known), added];
    return { [id]: added[id] };
  };

const addPasscode: Work = async (c, home, body) => {
  const { keyboardPwd, startDate, endDate, addType } = body;
  const lock = lockOf(c, home, body);
  const validity = { start: Number(startDate), end: Number(endDate) };
  if (isByGateway(addType))
    await throughGateway(c, home, lock, () =>
      addCredential(c.var.platform, lock, {
        kind: 'passcode',
        number: String(keyboardPwd),
        ...validity,
      }),
    );
  return add('keyboardPwdId', 'keyboardPwd')(c, home, { keyboardPwdType: 3, ...body });
};
/** The platform thinks up a passcode that the lock works out for itself. */
const generatePasscode: Work = async (c, home, body) => {
  const keyboardPwd = String(randomInt(1e6, 1e7));
  await add('keyboardPwdId', 'keyboardPwd')(c, home, { ...body, keyboardPwd });
  return { keyboardPwd };
};

/** What the outside lock platform does for each intent. */
const lockIntents: Record<number, Work> = {
  1: addLock,
  2: locksOf,
  4: add('fingerprintId', 'fingerprintNumber'),
  5: list('fingerprintId'),
  6: remove('fingerprintId'),
  7: generatePasscode,
  8: addPasscode,
  9: remove('keyboardPwdId'),
  10: list('cardId'),
  11: add('cardId', 'cardNumber'),
  12: remove('cardId'),
  13: note(({ seconds }) => ({ seconds })),
  14: list('keyboardPwdId'),
  21: (c, home, body) => ({ ...noPassage, ...lockOf(c, home, body).lock_record.passage }),
  22: setPassage,
  24: note(({ lockData }) => ({ lockData: lockData || refuse(400, 'lockData is needed') })),
};
const gatewayIntents: Record<number, Work> = {
  15: addGateway,
  16: (c, home, { gatewayId, ...settings }) => {
    Object.assign(deviceOf(c, home, { UDid: gatewayId }).device_config, settings);
    return done;
  },
  17: (c, home, body) => ({ gatewayId: deviceOf(c, home, body).wd_id }),
  18: locksOf,
  19: operate(true),
  20: operate(false),
  23: note(({ action }) => ({ action })),
};

const relay = (intents: Record<number, Work>) => async (c: Call) => {
  const { home_id, intent, ...body } = await bodyOf(c, 'home_id');
  const work = intents[Number(intent)] ?? refuse(400, 'There is no such intent');
  return c.json(await work(c, ownHome(c, home_id), body));
};

/** The home's account with an outside platform. */
async function account(c: Call) {
  const { uid, pass } = getVendorAccount(ownHome(c, (await bodyOf(c, 'home_id')).home_id)._id);
  return c.json({ uid, pass, username: `home${uid}`, password: pass });
}

function ownLock(c: Call, id: unknown) {
  const lock = ownDevice(c, id);
  const isOwn = isLock(lock) && getDeviceType(lock.device_type).third_party_device_type === 0;
  return isOwn ? lock : refuse(400, 'This is no lock of ours');
}

/** Gives a dongle something to do with a lock; it tells by an event how that went. */
function viaDongle(c: Call, dongle: Device, event: string, work: () => string) {
  const { platform } = c.var;
  if (!platform.isConnected(dongle)) refuse(424, 'The dongle is not connected to the internet');
  platform.clock.runAt(platform.clock.now() + roadMs, () =>
    platform.reportEvent(dongle, event, work()),
  );
  return c.json(done);
}

/** The platform's own locks with their dongles, and the two outside platforms. */
export const locks = new Hono<Signed>()
  .post('/userdevices/lock/tp1', relay(lockIntents))
  .post('/userdevices/gateway/tp1', relay(gatewayIntents))
  .post('/userdevices/gateway/init', account)
  .post('/userdevices/tp2/go', account)
  // The phone carries these messages to the lock and back without reading them.
  .post('/userdevices/lock/session', async (c) => {
    const { action, device_id, bytes, meta, long } = await bodyOf(c, 'action', 'device_id');
    const lock = ownLock(c, device_id);
    if (action === 'ex_keys2') {
      const msg = decryptKeyPart(lock, bytes, meta);
      return c.json(msg ? { status: 1, msg } : { status: 0 });
    }
    const hasKey = ['ex_keys1', 'start_with_bytes'].includes(action);
    if (!hasKey && !['start', 'end'].includes(action)) refuse(400, 'There is no such action');
    if (hasKey && !/^[\da-f]{8}$/.test(String(bytes))) refuse(400, 'bytes are needed');
    const order = { action, ...(hasKey && { bytes }), ...(long === true && { long }) };
    return c.json({ status: 1, msg: signMessage(lock, order, c.var.platform.clock.now()) });
  })
  .post('/userdevices/save_paired_ud', async (c) => {
    const { device, paired_ud } = await bodyOf(c, 'device');
    const lock = ownDevice(c, device);
    const dongle = paired_ud ? ownDevice(c, paired_ud) : null;
    if (dongle && dongle.home !== lock.home) refuse(400, 'A dongle of another home');
    lock.paired_ud = dongle?._id ?? null;
    return c.json(done);
  })
  .post('/deviceevents/lock/operate', async (c) => {
    const { ud_id, command } = await bodyOf(c, 'ud_id', 'command');
    const lock = ownLock(c, ud_id);
    if (!['LOCK', 'UNLOCK'].includes(command)) refuse(400, 'There is no such command');
    const dongle =
      c.var.world.devices.find(({ _id, home }) => _id === lock.paired_ud && home === lock.home) ??
      refuse(424, 'The lock has no dongle');
    return viaDongle(c, dongle, 'LOCK_OP', () => {
      const code = getDongleErrorCode(dongle, lock);
      if (code) return `0;${code}`;
      setLocked(c.var.platform, lock, command === 'LOCK');
      return isMute(lock) ? '0;103' : '1';
    });
  })
  .post('/deviceevents/lock/send_offline_key', async (c) => {
    const { device, dongle, key } = await bodyOf(c, 'device', 'dongle', 'key');
    const lock = ownLock(c, device);
    const receiver = ownDevice(c, dongle);
    return viaDongle(c, receiver, 'LOCK_PR', () => {
      // It tries the key, and keeps one that works.
      const code = getDongleErrorCode(receiver, lock, key);
      if (code) return `0;${code};`;
      receiver.offline_keys = { ...receiver.offline_keys, [lock.wd_id]: key };
      return '1';
    });
  });
