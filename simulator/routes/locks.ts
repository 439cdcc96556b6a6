import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { newDevice, secret } from '../world.ts';
import type { Device, Home } from '../world.ts';
import { bodyOf, command, ownDevice, ownHome, refuse } from './call.ts';
import type { Body, Call, Signed } from './call.ts';

interface Asked {
  c: Call;
  home: Home;
  body: Body;
}

/** The lock or gateway that a request to the outside platform is about. */
function deviceOf({ c, home, body }: Asked): Device {
  const device = ownDevice(c, body['UDid']);
  return device.home === home._id ? device : refuse(400, 'A device of another home');
}

/** Registers what the phone's SDK has set up. */
const register = (device_type: string, name: string) => (asked: Asked) => {
  const { c, home, body } = asked;
  const { intent: _intent, home_id: _home, device_id, [name]: alias, ...device_config } = body;
  const { devices } = c.var.world;
  if (typeof device_id !== 'string') refuse(400, 'device_id is needed');
  if (devices.some(({ wd_id }) => wd_id === device_id)) refuse(409, 'It is registered already');
  const device_name = String(alias);
  const details = { wd_id: device_id, device_name, device_type, device_config };
  devices.push(newDevice({ ...details, home: home._id, room: null }));
  return { gatewayId: device_id };
};

/** The locks with their access data and addresses, as the phone's SDK needs them. */
const list = ({ c, home }: Asked) => ({
  list: c.var.world.devices
    .filter((device) => device.home === home._id && device.device_config['lockData'])
    .map(({ wd_id, device_config }) => ({
      lockId: wd_id,
      lockMac: wd_id.toUpperCase().match(/../g)?.join(':'),
      lockData: device_config['lockData'],
    })),
});

const keep = (asked: Asked) => {
  const { intent: _intent, home_id: _home, UDid: _lock, ...settings } = asked.body;
  Object.assign(deviceOf(asked).device_config, settings);
  return { status: 1 };
};

const operate = (locked: boolean) => (asked: Asked) => {
  const { c, home } = asked;
  const lock = deviceOf(asked);
  const { devices } = c.var.world;
  const gateway = devices.find(
    (device) => device.home === home._id && device.device_type === 'SMART_GATEWAY',
  );
  if (!gateway || !c.var.platform.hears(gateway)) refuse(424, 'The gateway is not connected');
  lock.state.lock = { locked };
  return { status: 1 };
};

/** Creates, lists and deletes what opens a lock, each kind with the field that holds its id. */
const credentials = (id: string) => ({
  add(asked: Asked) {
    const { intent: _intent, ...body } = asked.body;
    const credential = { ...body, _id: randomUUID(), UDid: deviceOf(asked)._id, [id]: randomInt(1e6) };
    asked.c.var.world.credentials.push(credential);
    return credential;
  },
  list(asked: Asked) {
    const lock = deviceOf(asked)._id;
    const { credentials: all } = asked.c.var.world;
    return { list: all.filter((one) => one['UDid'] === lock && id in one) };
  },
  remove(asked: Asked) {
    const lock = deviceOf(asked)._id;
    const { world } = asked.c.var;
    const gone = world.credentials.find((one) => one['UDid'] === lock && one[id] === asked.body[id]);
    if (!gone) refuse(404, 'There is no such credential');
    world.credentials = world.credentials.filter((one) => one !== gone);
    return { status: 1 };
  },
});
const fingerprints = credentials('fingerprintId');
const passcodes = credentials('keyboardPwdId');
const cards = credentials('cardId');

/** What the outside lock platform does for each intent. */
const intents: Record<string, (asked: Asked) => object> = {
  1: register('SMART_LOCK_PRO', 'lockAlias'),
  2: list,
  4: fingerprints.add,
  5: fingerprints.list,
  6: fingerprints.remove,
  7: (asked) => {
    const keyboardPwd = String(randomInt(1e6, 1e7));
    return passcodes.add({ ...asked, body: { ...asked.body, keyboardPwd } });
  },
  8: passcodes.add,
  9: passcodes.remove,
  10: cards.list,
  11: cards.add,
  12: cards.remove,
  13: keep,
  14: passcodes.list,
  15: register('SMART_GATEWAY', 'gatewayAlias'),
  16: (asked) => keep({ ...asked, body: { ...asked.body, UDid: asked.body['gatewayId'] } }),
  17: (asked) => ({ gatewayId: deviceOf(asked).wd_id }),
  18: list,
  19: operate(true),
  20: operate(false),
  21: (asked) => ({
    ...{ passageMode: 2, isAllDay: 1, startDate: 0, endDate: 0, weekDays: [], autoUnlock: 2 },
    ...deviceOf(asked).device_config,
  }),
  22: keep,
  23: (asked) => {
    deviceOf(asked).state.lock = { locked: String(asked.body['action']).startsWith('locked') };
    return { status: 1 };
  },
  24: keep,
};

async function relay(c: Call) {
  const body = await bodyOf(c, 'home_id');
  const work = intents[String(body['intent'])] ?? refuse(400, 'There is no such intent');
  return c.json(work({ c, home: ownHome(c, body.home_id), body }));
}

/** Signs a home in to an outside platform. */
const account = (platform: string) => async (c: Call) => {
  const { _id } = ownHome(c, (await bodyOf(c, 'home_id')).home_id);
  const pass = secret(platform, _id).slice(0, 16);
  const uid = parseInt(secret(_id).slice(0, 6), 16);
  return c.json(platform === 'locks' ? { uid, pass } : { username: `home${uid}`, password: pass });
};

/** The platform's own locks, their dongles, and the two outside platforms. */
export const locks = new Hono<Signed>()
  .post('/userdevices/lock/tp1', relay)
  .post('/userdevices/gateway/tp1', relay)
  .post('/userdevices/gateway/init', account('locks'))
  .post('/userdevices/tp2/go', account('cameras'))
  // The phone carries these messages to the lock and back without reading them.
  .post('/userdevices/lock/session', async (c) => {
    const { action, device_id, bytes = '' } = await bodyOf(c, 'action', 'device_id');
    const { cs } = ownDevice(c, device_id);
    const proof = secret(cs, action, String(bytes));
    return c.json({ status: 1, msg: action === 'ex_keys2' ? proof.slice(0, 8) : { action, bytes, proof } });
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
    const body = await bodyOf(c, 'ud_id', 'command');
    const lock = ownDevice(c, body.ud_id);
    if (!lock.paired_ud) refuse(424, 'The lock has no dongle');
    const dongle = ownDevice(c, lock.paired_ud);
    const answer = command(c, dongle, () => {
      lock.state.lock = { locked: body.command === 'LOCK' };
      return true;
    });
    c.var.platform.tell(dongle, 'LOCK_OP');
    return answer;
  })
  .post('/deviceevents/lock/send_offline_key', async (c) => {
    const { device, dongle, key } = await bodyOf(c, 'device', 'dongle', 'key');
    ownDevice(c, device);
    const receiver = ownDevice(c, dongle);
    const answer = command(c, receiver, () => !!Object.assign(receiver.device_config, { key }));
    c.var.platform.tell(receiver, 'LOCK_PR');
    return answer;
  });
