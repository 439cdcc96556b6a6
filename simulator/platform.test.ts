import assert from 'node:assert/strict';
import { createDecipheriv, createHmac } from 'node:crypto';
import { after, before, beforeEach, test } from 'node:test';
import mqtt from 'mqtt';
import { startPlatform } from './main.ts';
import type { Entry } from './platform.ts';
import type { World } from './world.ts';

let platform: Awaited<ReturnType<typeof startPlatform>>;
before(async () => {
  platform = await startPlatform({ port: 0, quiet: true });
});
after(() => platform.close());
beforeEach(() => sim('reset', {}));

async function call(path: string, body?: unknown, token?: string, method = body ? 'POST' : 'GET') {
  const answer = await fetch(`${platform.url}/${path}`, {
    method,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  return { status: answer.status, body: (await answer.json()) as any };
}
const sim = async (path: string, body?: unknown) => (await call(`sim/${path}`, body)).body;
const world = () => sim('world') as Promise<World>;
const api = (path: string, token?: string, body?: unknown, method?: string) =>
  call(`cloud/api/v1/${path}`, body, token, method);

async function signIn(name: string) {
  const login = { email: `${name}@debrom.example`, password: 'sunflower' };
  const { status, body } = await call('cloud/user/authenticate', login);
  assert.equal(status, 200);
  return body.token as string;
}

async function device(name: string) {
  return (await world()).devices.find(({ device_name }) => device_name === name)!;
}

async function broker(home: string, password?: string) {
  const { mqttPassword } = (await world()).homes.find(({ _id }) => _id === home)!;
  const options = { username: home, password: password ?? mqttPassword, reconnectPeriod: 0 };
  return mqtt.connect(`${platform.url.replace('http', 'ws')}/mqtt`, options);
}

/** The next message on a topic, as its text. */
function heard(client: mqtt.MqttClient, topic: string) {
  return new Promise<string>((done) => {
    client.on('message', (on, payload) => on === topic && done(payload.toString()));
  });
}

test('a token opens the homes that it names, as long as its user belongs to them', async () => {
  const ravi = await signIn('ravi');
  const asha = await signIn('asha');
  const cases: [path: string, token: string | undefined, status: number][] = [
    ['homes/myhomes?id=lake-house', ravi, 200],
    ['homes/myhomes?id=lake-house', undefined, 401],
    ['homes/myhomes?id=lake-house', `${ravi}x`, 401],
    ['homes/myhomes?id=hill-cottage', asha, 403],
    // Joined after the sign-in: the list shows it, the token does not open it yet.
    ['homes/myhomes?id=workshop', ravi, 403],
    ['homes/myhomes?id=workshop', await signIn('ravi'), 200],
    ['userdevices/byroom?room=cottage-hall', asha, 403],
    ['homes/nothing', asha, 404],
  ];
  for (const [path, token, status] of cases) {
    assert.equal((await api(path, token)).status, status, `${path} ${token?.slice(-5)}`);
  }
  const { body: homes } = await api('homes/myhomes', ravi);
  assert.deepEqual(
    homes.map(({ _id }: { _id: string }) => _id),
    ['lake-house', 'hill-cottage', 'workshop'],
  );

  const removal = { home: 'lake-house', user: 'ravi' };
  assert.equal((await api('homes/remove_user', ravi, removal)).status, 403);
  assert.equal((await api('homes/remove_user', asha, removal)).status, 200);
  assert.equal((await api('homes/myhomes?id=lake-house', ravi)).status, 403);
});

test('an account is made with the code that was sent, and only once', async () => {
  const details = {
    email: 'lina@example.org',
    password: 'marigold',
    name: 'Lina',
    phone: '9111111111',
  };
  const { body } = await call('cloud/user/authenticate/request_registration', details);
  assert.ok(body.request_id);
  const register = (otp: string) => call('cloud/user/authenticate/register', { ...details, otp });
  assert.equal((await register('000000')).status, 400);
  const otp = (await world()).codes[0]!.otp;
  assert.deepEqual((await register(otp)).body.user.homes, []);
  assert.equal((await register(otp)).status, 400);
});

test('a home hears its own devices at the broker, and nobody else does', async () => {
  const stranger = await broker('hill-cottage', 'wrong');
  const refusal = new Promise((done) => stranger.on('error', done));
  assert.equal(((await refusal) as mqtt.ErrorWithReasonCode).code, 4);

  const neighbour = await broker('hill-cottage');
  const topic = 'WU/+/lake-house/ping/get';
  await assert.rejects(neighbour.subscribeAsync(topic));
  await neighbour.endAsync();

  const home = await broker('lake-house');
  const { wd_id, encryptKey } = await device('Bedroom Dimmer');
  const presence = heard(home, `WU/${wd_id}/status`);
  await home.subscribeAsync([topic, `WU/${wd_id}/status`]);
  assert.equal(await presence, '1');

  const answer = heard(home, `WU/${wd_id}/lake-house/ping/get`);
  home.publish(`WU/${wd_id}/lake-house/ping/set`, 'a');
  const { payload, meta } = JSON.parse(await answer);
  const key = Buffer.from(encryptKey!, 'hex');
  const decipher = createDecipheriv('aes-128-cbc', key, Buffer.from(meta, 'base64'));
  decipher.setAutoPadding(false);
  const plain = Buffer.concat([decipher.update(payload, 'base64'), decipher.final()]).toString();
  assert.deepEqual(JSON.parse(plain.replace(/\0+$/, '')).switch, { relays: [0, 0], dimmer: 60 });
  await home.endAsync();
});

test('a device obeys a signed request at home and tells the broker, also while the cloud is away', async () => {
  const home = await broker('lake-house');
  const { address, apikey, apiSecret, wd_id } = await device('Living Room Board');
  const report = heard(home, `WU/${wd_id}/lake-house/ping/get`);
  await home.subscribeAsync('WU/+/lake-house/ping/get');
  await sim('power', { cloud: false });
  await assert.rejects(fetch(`${platform.url}/cloud/ping`));

  const send = (secret: string, atMs = Date.now()) => {
    const meta1 = String(atMs).slice(2, 11);
    const meta = createHmac('sha256', secret).update(`${meta1},${apikey}`).digest('hex');
    return fetch(`http://${address}/api/switch?apikey=${apikey}&meta=${meta}&meta1=${meta1}`, {
      method: 'POST',
      body: 'key=2&value=1',
    });
  };
  assert.equal((await send('guessed')).status, 401);
  assert.equal((await send(apiSecret, Date.now() - 3_600_000)).status, 401);
  assert.deepEqual(await (await send(apiSecret)).json(), { relays: [1, 1, 1] });
  assert.deepEqual(JSON.parse(await report).switch.relays, [1, 1, 1]);

  await sim('power', { devices: { [wd_id]: { lan: false } } });
  await assert.rejects(send(apiSecret));
  await home.endAsync();
});

test('the cloud switches what the broker reaches, and time turns it off again', async () => {
  const token = await signIn('asha');
  const press = async (name: string) => {
    const command = { switch_no: '1', switch_state: 1, act_type: 'switch' };
    const { wd_id } = await device(name);
    return (await api('deviceevents/switch', token, { device: wd_id, ...command })).status;
  };
  const timer = { switchapp_id: (await device('Porch Light')).switch_appliances[0]!._id, time: 30 };
  await api('deviceevents/auto_off', token, { ...timer, status: true });
  assert.equal(await press('Study Lamp'), 424);
  assert.equal(await press('Porch Light'), 200);
  const relays = async () => (await device('Porch Light')).state.switch?.relays;
  await sim('clock', { advanceMs: 29 * 60_000 });
  assert.deepEqual(await relays(), [1]);
  await sim('clock', { advanceMs: 2 * 60_000 });
  assert.deepEqual(await relays(), [0]);
});

test('a fault meets the next matching request alone; a lost answer loses no work', async () => {
  const token = await signIn('asha');
  const room = { name: 'Attic', home: 'lake-house', room_type: 'other' };
  await sim('fault', { path: 'rooms/new', status: 409, body: { message: 'Taken' } });
  await sim('fault', { path: 'rooms/new', lost: true });
  assert.equal((await api('rooms/allmyrooms', token)).status, 200);
  assert.deepEqual(await api('rooms/new', token, room), {
    status: 409,
    body: { message: 'Taken' },
  });
  await assert.rejects(api('rooms/new', token, room));
  const attics = (await world()).rooms.filter(({ name }) => name === 'Attic');
  assert.equal(attics.length, 1);
  const sent = ((await sim('log')) as Entry[])
    .slice(-2)
    .map(({ path, authorized }) => [path, authorized]);
  assert.deepEqual(sent, [
    ['rooms/new', true],
    ['rooms/new', true],
  ]);
});

test('a home of five hundred devices opens at once', async () => {
  const before = performance.now();
  await sim('reset', { devices: 500 });
  const { body } = await api('userdevices/get_ips?home_id=lake-house', await signIn('asha'));
  assert.ok(Object.keys(body).length > 490);
  assert.ok(performance.now() - before < 2000);
});
