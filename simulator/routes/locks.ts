/*
 * Operates locks over two ways: a vendor's numbered intents, which may run through a gateway, and
 * the own brand's locks, reached through a dongle. Intent handlers keep two states apart:
 * lock.inside is what the lock itself holds, while lock_record and world.credentials are the
 * vendor's record. A gateway operation waits, changes the lock and answers with the result, and
 * the record is updated only afterwards. A dongle operation answers at once and reports its result
 * later as an event. The session route decrypts or signs messages that the phone carries to an
 * own-brand lock.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { getMacAddress } from '../devices/settings.ts';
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
import { getHomeId } from '../devices/messages.ts';
import { getDeviceType } from '../devices/device-types.ts';
import type { Device, Home, StoredRecord } from '../world.ts';
import { readBody, requireDevice, requireHome, refuse, ErrorResponse } from './request-helpers.ts';
import type { Body, SignedInContext, SignedInEnv } from './request-helpers.ts';

/**
 * The home has already passed requireHome when a handler runs. A handler reports failure by
 * throwing, and what it returns becomes the JSON answer.
 */
type IntentHandler = (c: SignedInContext, home: Home, body: Body) => object | Promise<object>;

const success = { status: 1 };
/** How long a command to a lock takes. */
const commandDelayMs = 300;

/** The lock or gateway that a vendor request names. */
function requireVendorDevice(c: SignedInContext, home: Home, { UDid }: Body) {
  const device = requireDevice(c, UDid);
  // A user can have several homes, so access to the device is not enough; it has to be in the home
  // that the request names.
  return device.home === home._id ? device : refuse(400, 'A device of another home');
}
function requireVendorLock(c: SignedInContext, home: Home, body: Body) {
  const lock = requireVendorDevice(c, home, body);
  const { lock_record } = lock;
  // Returns the stored lock itself, not a copy; assigning lock_record to it only tells the type
  // system that it is present. Callers rely on this when they write to the record.
  return isLock(lock) && lock_record
    ? Object.assign(lock, { lock_record })
    : refuse(400, 'This is no lock of the platform');
}

/**
 * A device that the vendor's SDK has set up and that belongs to no other home; also for setting it
 * up again.
 */
function requireSetUpDevice(c: SignedInContext, { _id }: Home, device_id: unknown) {
  // Searches all devices, because one that was just set up may not belong to any home yet.
  const device =
    c.var.world.devices.find(({ wd_id }) => wd_id === device_id) ??
    refuse(404, 'The platform does not know this device');
  if (device.home && device.home !== _id) refuse(409, 'It is registered already');
  return device.access_point ? refuse(400, 'It is not set up yet') : device;
}
const register = (c: SignedInContext, { _id: home }: Home, device: Device, name: unknown) =>
  Object.assign(device, {
    home,
    device_name: String(name),
    registered: c.var.platform.clock.now(),
  });

const addLock: IntentHandler = (c, home, { device_id, lockAlias, lockData }) => {
  const lock = requireSetUpDevice(c, home, device_id);
  if (!isLock(lock) || lock.inside.lockData !== lockData) refuse(400, 'These are not its data');
  // The record is replaced as a whole, so a passage mode or other values from an earlier
  // registration disappear.
  register(c, home, lock, lockAlias).lock_record = { lockData: String(lockData) };
  const { world } = c.var;
  // Setting the lock up again starts with an empty list; credentials recorded before are dropped.
  world.credentials = world.credentials.filter(({ UDid }) => UDid !== lock._id);
  return { lockId: lock.wd_id };
};

const addGateway: IntentHandler = (c, home, { device_id, gatewayAlias }) => {
  const gateway = requireSetUpDevice(c, home, device_id);
  // The gateway holds a home of its own from its setup, and it must agree with the home in which
  // it is being registered.
  if (getHomeId(gateway) !== home._id) refuse(400, 'It has the account of another home');
  return { gatewayId: register(c, home, gateway, gatewayAlias).wd_id };
};

/** Locks with the access data and addresses that the SDK needs. */
const listLocks: IntentHandler = (c, { _id }) => ({
  list: c.var.world.devices.flatMap((lock) =>
    lock.home === _id && lock.lock_record
      ? { lockId: lock.wd_id, lockMac: getMacAddress(lock), lockData: lock.lock_record.lockData }
      : [],
  ),
});

/** Stores what was changed over Bluetooth in the vendor's record. */
const createUpdate =
  (readFields: (body: Body) => Body): IntentHandler =>
  (c, home, body) => {
    // Only the fields picked by readFields reach the record, so other values in the request cannot
    // overwrite lockData or passage by accident.
    Object.assign(requireVendorLock(c, home, body).lock_record, readFields(body));
    return success;
  };

/** Runs an operation on a lock through a gateway of the home. */
async function runThroughGateway(
  c: SignedInContext,
  home: Home,
  lock: Lock,
  operation: () => unknown,
) {
  const { platform, world } = c.var;
  // Waits before checking, so the connection and the lock are judged at the time the command
  // arrives, not when it was sent.
  await platform.clock.wait(commandDelayMs);
  const isConnectedGateway = (one: Device) =>
    one.home === home._id && one.device_type === 'SMART_GATEWAY' && platform.isConnected(one);
  if (!world.devices.some(isConnectedGateway)) refuse(424, 'No gateway is connected');
  // Compared with undefined so that a code of 0 would count as an error too.
  const code = getErrorCode(lock);
  if (code !== undefined)
    throw new ErrorResponse(424, { message: 'The gateway does not reach the lock', code });
  // The operation precedes the test for a mute lock: such a lock carries out the command, yet the
  // caller gets the 504.
  operation();
  if (isMute(lock)) refuse(504, 'The lock does not answer');
}

/** The vendor's error code for a lock whose remote unlock is turned off. */
const remoteUnlockOffCode = -4043;

const createBoltOperation =
  (locked: boolean): IntentHandler =>
  async (c, home, body) => {
    const lock = requireVendorLock(c, home, body);
    await runThroughGateway(c, home, lock, () => {
      // Only unlocking depends on this setting. It is tested inside the operation, so a missing
      // gateway or an unreachable lock is reported first.
      if (!locked && !lock.inside.remote_unlock)
        throw new ErrorResponse(400, {
          message: 'Remote unlock is off',
          code: remoteUnlockOffCode,
        });
      setLocked(c.var.platform, lock, locked, true);
    });
    return success;
  };

/**
 * Only the number 2 counts, not the string "2". With any other type, just the vendor's record is
 * updated.
 */
const isByGateway = (type: unknown) => type === 2;
/**
 * The answer to intent 21 for a lock without a stored passage mode; stored fields replace these
 * one by one.
 */
const passageModeOff = {
  passageMode: 2,
  isAllDay: 1,
  startDate: 0,
  endDate: 0,
  weekDays: [],
  autoUnlock: 2,
};

const setPassageMode: IntentHandler = async (c, home, { UDid, type, ...passage }) => {
  const lock = requireVendorLock(c, home, { UDid });
  const { passageMode, startDate, endDate, weekDays } = passage;
  // Through a gateway the lock changes first, and a failure throws before the record is written,
  // so the record does not claim a mode that the lock never received.
  if (isByGateway(type))
    await runThroughGateway(c, home, lock, () => {
      const hours = { start: Number(startDate), end: Number(endDate) };
      // Only passageMode 1 stores hours in the lock; any other value clears them.
      lock.inside.passage = passageMode === 1 ? { ...hours, weekDays: weekDays as number[] } : null;
    });
  // Replaces the earlier passage completely, so fields absent from this request do not survive
  // from the last one.
  lock.lock_record.passage = passage;
  return success;
};

/** The lock's credentials of one kind, which is recognised by its id field. */
function findCredentials(c: SignedInContext, home: Home, body: Body, idField: string) {
  const { _id } = requireVendorLock(c, home, body);
  return c.var.world.credentials.filter((one) => one.UDid === _id && idField in one);
}
const createList =
  (idField: string): IntentHandler =>
  (c, home, body) => ({ list: findCredentials(c, home, body, idField) });
const createRemoval =
  (idField: string): IntentHandler =>
  (c, home, body) => {
    // The id is compared without conversion: createAddition assigns numbers, so 2345678 finds its
    // credential but "2345678" does not.
    const removed = findCredentials(c, home, body, idField).find(
      (one) => one[idField] === body[idField],
    );
    if (!removed) refuse(404, 'There is no such credential');
    c.var.world.credentials = c.var.world.credentials.filter((one) => one !== removed);
    return success;
  };
/**
 * A repeated request replaces the existing credential: its first response was lost. Expired ones stay in
 * the list.
 */
const createAddition =
  (idField: string, numberField: string): IntentHandler =>
  (c, home, body) => {
    const { world } = c.var;
    // Compared as text, so the number 123456 and the string "123456" are the same credential.
    const number = String(body[numberField] ?? refuse(400, `${numberField} is needed`));
    const now = c.var.platform.clock.now();
    // An endDate of 0 or none becomes Infinity and thus never expires. With now at 2000, an entry
    // ending at 1000 is not reused: the new one gets its own id beside it.
    const existing = findCredentials(c, home, body, idField).find(
      (one) => String(one[numberField]) === number && (Number(one.endDate) || Infinity) >= now,
    );
    const UDid = requireVendorLock(c, home, body)._id;
    // Later entries win. An existing credential keeps both its ids, so a repeated request gets the
    // same answer; the body then updates the other fields. UDid comes last because findCredentials
    // compares it with the lock's _id.
    const added: StoredRecord = {
      _id: randomUUID(),
      [idField]: randomInt(1e6, 1e7),
      ...existing,
      ...body,
      UDid,
    };
    // Without an existing credential the filter removes nothing and the new one is simply
    // appended.
    world.credentials = [...world.credentials.filter((one) => one !== existing), added];
    return { [idField]: added[idField] };
  };

const addPasscode: IntentHandler = async (c, home, body) => {
  const { keyboardPwd, startDate, endDate, addType } = body;
  const lock = requireVendorLock(c, home, body);
  const validity = { start: Number(startDate), end: Number(endDate) };
  // Through a gateway the lock must accept the passcode before it is recorded; if the gateway or
  // the lock fails, the error skips the last step.
  if (isByGateway(addType))
    await runThroughGateway(c, home, lock, () =>
      addCredential(c.var.platform, lock, {
        kind: 'passcode',
        number: String(keyboardPwd),
        ...validity,
      }),
    );
  // The type is a default only: it stands before the body, so one sent in the request replaces it.
  return createAddition('keyboardPwdId', 'keyboardPwd')(c, home, { keyboardPwdType: 3, ...body });
};
/** The vendor generates a passcode that the lock can verify without being told. */
const generatePasscode: IntentHandler = async (c, home, body) => {
  // The upper limit is exclusive, so the result lies between 1000000 and 9999999 and has seven
  // digits with no leading zero.
  const keyboardPwd = String(randomInt(1e6, 1e7));
  // The generated passcode follows the body and so overrides any that the request contains.
  await createAddition('keyboardPwdId', 'keyboardPwd')(c, home, { ...body, keyboardPwd });
  return { keyboardPwd };
};

/** The lock vendor's operations by intent number. */
const lockIntents: Record<number, IntentHandler> = {
  1: addLock,
  2: listLocks,
  4: createAddition('fingerprintId', 'fingerprintNumber'),
  5: createList('fingerprintId'),
  6: createRemoval('fingerprintId'),
  7: generatePasscode,
  8: addPasscode,
  9: createRemoval('keyboardPwdId'),
  10: createList('cardId'),
  11: createAddition('cardId', 'cardNumber'),
  12: createRemoval('cardId'),
  13: createUpdate(({ seconds }) => ({ seconds })),
  14: createList('keyboardPwdId'),
  21: (c, home, body) => ({
    ...passageModeOff,
    ...requireVendorLock(c, home, body).lock_record.passage,
  }),
  22: setPassageMode,
  24: createUpdate(({ lockData }) => ({ lockData: lockData || refuse(400, 'lockData is needed') })),
};
/**
 * Kept apart from the lock intents, so each route refuses numbers that only the other one knows.
 */
const gatewayIntents: Record<number, IntentHandler> = {
  15: addGateway,
  16: (c, home, { gatewayId, ...settings }) => {
    // The gateway is named by gatewayId here, so it is passed on as UDid to reuse the same check.
    // Settings are merged, and those not sent keep their values.
    Object.assign(requireVendorDevice(c, home, { UDid: gatewayId }).device_config, settings);
    return success;
  },
  17: (c, home, body) => ({ gatewayId: requireVendorDevice(c, home, body).wd_id }),
  18: listLocks,
  19: createBoltOperation(true),
  20: createBoltOperation(false),
  23: createUpdate(({ action }) => ({ action })),
};

const handleIntents = (intents: Record<number, IntentHandler>) => async (c: SignedInContext) => {
  // The home and the intent are taken out of the body, so handlers that store the rest do not save
  // them with a credential.
  const { home_id, intent, ...body } = await readBody(c, 'home_id');
  // Number also accepts text, so "8" leads to addPasscode. A missing intent becomes NaN, finds no
  // handler and is refused.
  const handler = intents[Number(intent)] ?? refuse(400, 'There is no such intent');
  return c.json(await handler(c, requireHome(c, home_id), body));
};

/** The home's account with a vendor. */
async function sendVendorAccount(c: SignedInContext) {
  // The account is derived from the home, not from the user, so members of one home receive the
  // same one.
  const { uid, pass } = getVendorAccount(
    requireHome(c, (await readBody(c, 'home_id')).home_id)._id,
  );
  // The same account under two sets of names, as two routes share this handler: a uid of 42 also
  // appears as the username "home42".
  return c.json({ uid, pass, username: `home${uid}`, password: pass });
}

function requireOwnBrandLock(c: SignedInContext, id: unknown) {
  const lock = requireDevice(c, id);
  // The type 0 marks the own brand; locks of other vendors are refused although they are locks.
  const isOwnBrand = isLock(lock) && getDeviceType(lock.device_type).third_party_device_type === 0;
  return isOwnBrand ? lock : refuse(400, 'This is no lock of ours');
}

/** Runs an operation through a dongle, which reports the result as an event. */
function runThroughDongle(
  c: SignedInContext,
  dongle: Device,
  event: string,
  operation: () => string,
) {
  const { platform } = c.var;
  // The connection is checked now, while the request can still be refused. Failures found later
  // can only appear in the event.
  if (!platform.isConnected(dongle)) refuse(424, 'The dongle is not connected to the internet');
  platform.clock.runAt(platform.clock.now() + commandDelayMs, () =>
    platform.reportEvent(dongle, event, operation()),
  );
  // Confirms that the command was accepted, not that it worked: the operation runs 300 ms later,
  // and its text goes out as the event.
  return c.json(success);
}

/** Locks of the own brand with their dongles, and both vendors' interfaces. */
export const lockRoutes = new Hono<SignedInEnv>()
  .post('/userdevices/lock/tp1', handleIntents(lockIntents))
  .post('/userdevices/gateway/tp1', handleIntents(gatewayIntents))
  .post('/userdevices/gateway/init', sendVendorAccount)
  .post('/userdevices/tp2/go', sendVendorAccount)
  // Messages that the phone passes on between cloud and lock without reading them.
  .post('/userdevices/lock/session', async (c) => {
    const { action, device_id, bytes, meta, long } = await readBody(c, 'action', 'device_id');
    const lock = requireOwnBrandLock(c, device_id);
    // The only action that reads a message from the lock; the others produce one for it. A message
    // that cannot be decrypted gives status 0 in a normal response.
    if (action === 'ex_keys2') {
      const msg = decryptKeyPart(lock, bytes, meta);
      return c.json(msg ? { status: 1, msg } : { status: 0 });
    }
    const hasKey = ['ex_keys1', 'start_with_bytes'].includes(action);
    if (!hasKey && !['start', 'end'].includes(action)) refuse(400, 'There is no such action');
    // Exactly eight lowercase hexadecimal digits, which make four bytes: "0a1b2c3d" passes,
    // "0A1B2C3D" does not.
    if (hasKey && !/^[\da-f]{8}$/.test(String(bytes))) refuse(400, 'bytes are needed');
    // Optional fields are left out of the signed command when they do not apply; bytes sent with
    // "start" or "end" are ignored.
    const command = { action, ...(hasKey && { bytes }), ...(long === true && { long }) };
    return c.json({ status: 1, msg: signMessage(lock, command, c.var.platform.clock.now()) });
  })
  .post('/userdevices/save_paired_ud', async (c) => {
    const { device, paired_ud } = await readBody(c, 'device');
    const lock = requireDevice(c, device);
    // A request without paired_ud is valid and ends the pairing.
    const dongle = paired_ud ? requireDevice(c, paired_ud) : null;
    if (dongle && dongle.home !== lock.home) refuse(400, 'A dongle of another home');
    lock.paired_ud = dongle?._id ?? null;
    return c.json(success);
  })
  .post('/deviceevents/lock/operate', async (c) => {
    const { ud_id, command } = await readBody(c, 'ud_id', 'command');
    const lock = requireOwnBrandLock(c, ud_id);
    if (!['LOCK', 'UNLOCK'].includes(command)) refuse(400, 'There is no such command');
    const dongle =
      c.var.world.devices.find(({ _id, home }) => _id === lock.paired_ud && home === lock.home) ??
      refuse(424, 'The lock has no dongle');
    return runThroughDongle(c, dongle, 'LOCK_OP', () => {
      // Evaluated when the command runs, not when it is requested. The event's text is "1" for
      // success, or "0;" and a code.
      const code = getDongleErrorCode(dongle, lock);
      if (code) return `0;${code}`;
      setLocked(c.var.platform, lock, command === 'LOCK');
      // Follows setLocked, so a mute lock has already received the command when the failure is
      // reported.
      return isMute(lock) ? '0;103' : '1';
    });
  })
  .post('/deviceevents/lock/send_offline_key', async (c) => {
    const { device, dongle, key } = await readBody(c, 'device', 'dongle', 'key');
    const lock = requireOwnBrandLock(c, device);
    // The request names the dongle itself, so it need not be the one paired with the lock.
    const receiver = requireDevice(c, dongle);
    return runThroughDongle(c, receiver, 'LOCK_PR', () => {
      // The dongle tests the key and stores it if it works.
      const code = getDongleErrorCode(receiver, lock, key);
      if (code) return `0;${code};`;
      // Keys are filed by the lock's wd_id: a new key replaces that lock's earlier one, and those
      // of other locks are kept.
      receiver.offline_keys = { ...receiver.offline_keys, [lock.wd_id]: key };
      return '1';
    });
  });
