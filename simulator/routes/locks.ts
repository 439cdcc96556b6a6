import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { macOf } from '../devices/config.ts';
import { newDevice, secret } from '../world.ts';
import type { Device, Home, Kept } from '../world.ts';
import { bodyOf, command, ownDevice, ownHome, refuse } from './call.ts';
import type { Body, Call, Signed } from './call.ts';

type Work = (c: Call, home: Home, body: Body) => object;

/** The lock or gateway that a request to the outside platform is about. */
function deviceOf(c: Call, home: Home, { UDid }: Body) {
  const device = ownDevice(c, UDid);
  return device.home === home._id ? device : refuse(400, 'A device of another home');
}

/** Registers what the phone's SDK has set up. */
const register =
  (device_type: string): Work =>
  (c, { _id: home }, { device_id, lockAlias, gatewayAlias = lockAlias, ...device_config }) => {
    const { world } = c.var;
    const wd_id = String(device_id ?? refuse(400, 'device_id is needed'));
    const known = world.devices.find((device) => device.wd_id === wd_id);
    if (known?.home) refuse(409, 'It is registered already');
    const device_name = String(gatewayAlias);
    const device = { wd_id, device_name, device_type, home, room: null, device_config };
    world.devices = [...world.devices.filter((one) => one !== known), newDevice(device)];
    return { gatewayId: wd_id };
  };

/** The locks with their access data and addresses, as the phone's SDK needs them. */
const locksOf: Work = (c, { _id }) => {
  const theirs = c.var.world.devices.filter(
    ({ home, device_config }) => home === _id && device_config.lockData,
  );
  return {
    list: theirs.map((lock) => ({
      lockId: lock.wd_id,
      lockMac: macOf(lock),
      lockData: lock.device_config.lockData,
    })),
  };
};

const keep: Work = (c, home, { gatewayId, UDid = gatewayId, ...settings }) =>
  Object.assign(deviceOf(c, home, { UDid }).device_config, settings);

/** Has the home's gateway lock or unlock. */
const operate =
  (locked: boolean): Work =>
  (c, home, body) => {
    const { devices } = c.var.world;
    const lock = deviceOf(c, home, body);
    const isGateway = (one: Device) => one.home === home._id && one.device_type === 'SMART_GATEWAY';
    const gateway = devices.find(isGateway) ?? refuse(424, 'There is no gateway');
    command(c, gateway, () => (lock.state.lock = { locked }));
    return { status: 1 };
  };

const noPassage = { passageMode: 2, isAllDay: 1, startDate: 0, endDate: 0, weekDays: [] };

/** What the outside lock platform does for each intent. */
const intents: Record<number, Work> = {
  1: register('SMART_LOCK_PRO'),
  2: locksOf,
  // The platform thinks up a passcode itself.
  7: (c, home, body) => intents[8]!(c, home, { ...body, keyboardPwd: String(randomInt(1e6, 1e7)) }),
  13: keep,
  15: register('SMART_GATEWAY'),
  16: keep,
  17: (c, home, body) => ({ gatewayId: deviceOf(c, home, body).wd_id }),
  18: locksOf,
  19: operate(true),
  20: operate(false),
  21: (c, home, body) => ({ ...noPassage, ...deviceOf(c, home, body).device_config }),
  22: keep,
  // Done by Bluetooth: the cloud is only told.
  23: (c, home, body) => {
    const locked = String(body.action).startsWith('locked');
    return (deviceOf(c, home, body).state.lock = { locked });
  },
  24: keep,
};
/** Fingerprints, passcodes and key cards are added, listed and deleted alike; each has its own field for its id. */
const credentials = { fingerprintId: [4, 5, 6], keyboardPwdId: [8, 14, 9], cardId: [11, 10, 12] };
for (const [id, [add = 0, list = 0, remove = 0]] of Object.entries(credentials)) {
  const theirs: (...all: Parameters<Work>) => Kept[] = (c, home, body) => {
    const { _id } = deviceOf(c, home, body);
    return c.var.world.credentials.filter((one) => one.UDid === _id && id in one);
  };
  intents[list] = (...all) => ({ list: theirs(...all) });
  intents[add] = (c, home, body) => {
    const UDid = deviceOf(c, home, body)._id;
    const credential = { ...body, _id: randomUUID(), UDid, [id]: randomInt(1e6) };
    c.var.world.credentials.push(credential);
    return credential;
  };
  intents[remove] = (c, home, body) => {
    const gone = theirs(c, home, body).find((one) => one[id] === body[id]);
    if (!gone) refuse(404, 'There is no such credential');
    c.var.world.credentials = c.var.world.credentials.filter((one) => one !== gone);
    return gone;
  };
}

async function relay(c: Call) {
  const { home_id, intent, ...body } = await bodyOf(c, 'home_id');
  const work = intents[Number(intent)] ?? refuse(400, 'There is no such intent');
  return c.json(work(c, ownHome(c, home_id), body));
}

/** The home's account with an outside platform. */
async function account(c: Call) {
  const { _id } = ownHome(c, (await bodyOf(c, 'home_id')).home_id);
  const [uid, pass] = [parseInt(secret(_id).slice(0, 6), 16), secret('pass', _id).slice(0, 16)];
  return c.json({ uid, pass, username: `home${uid}`, password: pass });
}

/** The platform's own locks with their dongles, and the two outside platforms. */
export const locks = new Hono<Signed>()
  .post('/userdevices/lock/tp1', relay)
  .post('/userdevices/gateway/tp1', relay)
  .post('/userdevices/gateway/init', account)
  .post('/userdevices/tp2/go', account)
  // The phone carries these messages to the lock and back without reading them.
  .post('/userdevices/lock/session', async (c) => {
    const { action, device_id, bytes = '' } = await bodyOf(c, 'action', 'device_id');
    const proof = secret(ownDevice(c, device_id).cs, action, String(bytes));
    const msg = action === 'ex_keys2' ? proof.slice(0, 8) : { action, bytes, proof };
    return c.json({ status: 1, msg });
  })
  .post('/userdevices/save_paired_ud', async (c) => {
    const { device, paired_ud } = await bodyOf(c, 'device');
    const lock = ownDevice(c, device);
    const dongle = paired_ud ? ownDevice(c, paired_ud) : null;
    if (dongle && dongle.home !== lock.home) refuse(400, 'A dongle of another home');
    lock.paired_ud = dongle?._id ?? null;
    return c.json({ status: 1 });
  })
  .post('/deviceevents/lock/operate', async (c) => {
    const { ud_id, command: order } = await bodyOf(c, 'ud_id', 'command');
    const lock = ownDevice(c, ud_id);
    const dongle = ownDevice(c, lock.paired_ud ?? refuse(424, 'The lock has no dongle'));
    const work = () => (lock.state.lock = { locked: order === 'LOCK' });
    return command(c, dongle, work, 'LOCK_OP');
  })
  .post('/deviceevents/lock/send_offline_key', async (c) => {
    const { device, dongle, key } = await bodyOf(c, 'device', 'dongle', 'key');
    const { wd_id } = ownDevice(c, device);
    const receiver = ownDevice(c, dongle);
    return command(c, receiver, () => (receiver.device_config[wd_id] = key), 'LOCK_PR');
  });
