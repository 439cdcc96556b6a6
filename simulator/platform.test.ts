/*
 * Drives the simulator end to end: requests go to the cloud over HTTP, messages pass through the
 * broker, and `sim` changes the surroundings by moving the clock, cutting power, injecting faults
 * or reporting sensor values. Results are read back from responses, broker messages or the
 * simulated world. The steps inside a test build on each other, so their order matters, and a
 * listener for a message is created before the step that causes it. The last test leaves the
 * servers aside and calls the scheduler and the energy meter directly with a clock of its own.
 */
import assert from 'node:assert/strict';
import { createDecipheriv, createHmac } from 'node:crypto';
import { get } from 'node:http';
import type { IncomingMessage } from 'node:http';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type mqtt from 'mqtt';
import { startScheduler } from './automation/scheduler.ts';
import { updateEnergy } from './devices/energy.ts';
import type { LogEntry, Platform } from './platform.ts';
import {
  api,
  connectToBroker,
  call,
  findDevice,
  nextMessage,
  platform,
  signIn,
  sim,
  world,
} from './test-platform.ts';
import type { Device } from './world.ts';

test('a token gives access to the homes in it while its user is a member', async () => {
  const ravi = await signIn('ravi');
  const asha = await signIn('asha');
  // Expected: 401 means that the token itself is missing or altered, 403 that it is valid but does
  // not cover the home. Both tokens of ravi exist before the first request runs, because the array
  // is built first; the two workshop rows therefore show that a token keeps the homes of its own
  // sign-in.
  const cases: [path: string, token: string | undefined, status: number][] = [
    ['homes/myhomes?id=lake-house', ravi, 200],
    ['homes/myhomes?id=lake-house', undefined, 401],
    ['homes/myhomes?id=lake-house', `${ravi}x`, 401],
    ['homes/myhomes?id=hill-cottage', asha, 403],
    // Joined after the sign-in: the home is listed, but not yet in the token.
    ['homes/myhomes?id=workshop', ravi, 403],
    ['homes/myhomes?id=workshop', await signIn('ravi'), 200],
    ['userdevices/byroom?room=cottage-hall', asha, 403],
    ['homes/nothing', asha, 404],
  ];
  for (const [path, token, status] of cases) {
    assert.equal((await api(path, token)).status, status, `${path} ${token?.slice(-5)}`);
  }
  // The list follows current membership instead of the token, so the first token of ravi also
  // lists the workshop that it cannot open. The comparison includes the order of the homes.
  const { body: homes } = await api('homes/myhomes', ravi);
  assert.deepEqual(
    homes.map(({ _id }: { _id: string }) => _id),
    ['lake-house', 'hill-cottage', 'workshop'],
  );

  const removal = { home: 'lake-house', user: 'ravi' };
  assert.equal((await api('homes/remove_user', ravi, removal)).status, 403);
  assert.equal((await api('homes/remove_user', asha, removal)).status, 200);
  // This is the token that got 200 for the same path in the first case. Removal must take effect
  // at once, without waiting for a new sign-in.
  assert.equal((await api('homes/myhomes?id=lake-house', ravi)).status, 403);
});

test('CORS allows the phone applications only', async () => {
  // Node's `fetch` does not enforce CORS as a browser does, so the test sends the origin itself
  // and inspects the response headers.
  const ask = async (Origin: string, method: string) => {
    const headers = {
      Origin,
      'Access-Control-Request-Method': 'POST',
      'Access-Control-Request-Headers': 'authorization,content-type',
    };
    return (await fetch(`${platform.url}/cloud/ping`, { method, headers })).headers;
  };
  // A browser needs the permission on the preflight and again on the actual response, so both
  // methods are checked.
  for (const method of ['OPTIONS', 'GET']) {
    for (const origin of ['https://localhost', 'capacitor://localhost'])
      assert.equal((await ask(origin, method)).get('access-control-allow-origin'), origin);
    const refused = await ask('https://elsewhere.example', method);
    // `get` returns null for an absent header. The absence is what makes a browser withhold the
    // response from the page.
    assert.equal(refused.get('access-control-allow-origin'), null);
  }
  const allowed = (await ask('https://localhost', 'OPTIONS')).get('access-control-allow-headers');
  // Neither a bearer token nor a JSON content type may be sent across origins unless the preflight
  // response names these headers.
  assert.equal(allowed, 'authorization,content-type');
});

test('registration needs the sent code, which works only once', async () => {
  const details = {
    email: 'lina@example.org',
    password: 'marigold',
    name: 'Lina',
    phone: '9111111111',
  };
  const { body } = await call('cloud/user/authenticate/request_registration', details);
  assert.ok(body.request_id);
  const register = (otp: string) => call('cloud/user/authenticate/register', { ...details, otp });
  // A wrong code must not use up the real one, since the next registration with the sent code has
  // to succeed.
  assert.equal((await register('000000')).status, 400);
  // The code is read from the simulated world instead of a text message. The first entry has to be
  // the one just requested.
  const otp = (await world()).codes[0]!.otp;
  assert.deepEqual((await register(otp)).body.user.homes, []);
  assert.equal((await register(otp)).status, 400);
});

test('a changed password ends all other sessions of the account, a forgotten one ends all', async () => {
  const tokens = [await signIn('asha'), await signIn('asha')];
  // The tokens are read again at each call, so one that is pushed later is included, and the
  // statuses keep the order of the tokens.
  const statuses = () =>
    Promise.all(tokens.map(async (token) => (await api('users/me', token)).status));
  const change = { old_password: 'sunflower', new_password: 'marigold' };
  // The second session makes the change and survives it, while the first gets 401.
  assert.equal((await api('users/update_password', tokens[1], change)).body.status, 1);
  assert.deepEqual(await statuses(), [401, 200]);

  // In the same second.
  const login = { email: 'asha@debrom.example', password: 'marigold' };
  // If sessions were ended by comparing times in whole seconds, this new login could be mistaken
  // for one from before the change.
  tokens.push((await call('cloud/user/authenticate', login)).body.token);
  assert.deepEqual(await statuses(), [401, 200, 200]);

  await call('cloud/user/authenticate/forgot_otp', login);
  const { otp } = (await world()).codes[0]!;
  // `login` still holds "marigold", so the reset sets the password that is already in use. The
  // sessions must end because of the reset itself, not because the password differs.
  await call('cloud/user/authenticate/reset_password', { ...login, otp });
  assert.deepEqual(await statuses(), [401, 401, 401]);
});

test("only the home's clients receive its devices' messages from the broker", async () => {
  const stranger = await connectToBroker('hill-cottage', 'wrong');
  const refusal = new Promise((done) => stranger.on('error', done));
  // In MQTT 3.1.1, return code 4 of a refused connection means a bad user name or password.
  assert.equal(((await refusal) as mqtt.ErrorWithReasonCode).code, 4);

  const neighbour = await connectToBroker('hill-cottage');
  const topic = 'WU/+/lake-house/ping/get';
  // The neighbour is properly connected, but the topic names another home. The wildcard for the
  // device must not widen its access.
  await assert.rejects(neighbour.subscribeAsync(topic));
  await neighbour.endAsync();

  const home = await connectToBroker('lake-house');
  const { wd_id, encryptKey } = await findDevice('Bedroom Dimmer');
  // Listening starts before the subscription, because the current presence arrives on subscribing,
  // without a change of the device.
  const presence = nextMessage(home, `WU/${wd_id}/status`);
  await home.subscribeAsync([topic, `WU/${wd_id}/status`]);
  assert.equal(await presence, '1');

  const answer = nextMessage(home, `WU/${wd_id}/lake-house/ping/get`);
  home.publish(`WU/${wd_id}/lake-house/ping/set`, 'a');
  const { payload, meta } = JSON.parse(await answer);
  const key = Buffer.from(encryptKey!, 'hex');
  // The key is hexadecimal, and `meta` carries the initialization vector of this one message in
  // base64.
  const decipher = createDecipheriv('aes-128-cbc', key, Buffer.from(meta, 'base64'));
  // The plain text is filled up with zero bytes instead of standard padding. With automatic
  // padding on, `final` would try to remove padding that is not there and fail; the zeros are
  // stripped before parsing.
  decipher.setAutoPadding(false);
  const plain = Buffer.concat([decipher.update(payload, 'base64'), decipher.final()]).toString();
  assert.deepEqual(JSON.parse(plain.replace(/\0+$/, '')).switch, { relays: [0, 0], dimmer: 60 });

  // Disconnecting comes first, because the device starts out connected. Awaiting the message in
  // each round keeps the two changes apart.
  for (const there of [false, true]) {
    const change = nextMessage(home, `WU/${wd_id}/status`);
    await sim('power', { devices: { [wd_id]: { broker: there } } });
    assert.equal(await change, there ? '1' : '0');
  }
  await home.endAsync();
});

test('a device accepts signed requests over LAN and reports to the broker, also without the cloud', async () => {
  const home = await connectToBroker('lake-house');
  const { address, apikey, apiSecret, wd_id } = await findDevice('Living Room Board');
  const report = nextMessage(home, `WU/${wd_id}/lake-house/ping/get`);
  await home.subscribeAsync('WU/+/lake-house/ping/get');
  await sim('power', { cloud: false });
  // Switching the cloud off makes the connection itself fail, so `fetch` rejects instead of
  // returning an error status.
  await assert.rejects(fetch(`${platform.url}/cloud/ping`));

  const send = (secret: string, atMs = Date.now()) => {
    // Keeps nine digits of the millisecond time, dropping the first two and the last two:
    // 1712345678901 becomes 123456789. One unit is thus 100 ms, and a request dated an hour back
    // is 36,000 units behind. The signature covers this value together with the API key, so
    // neither can be exchanged separately.
    const meta1 = String(atMs).slice(2, 11);
    const meta = createHmac('sha256', secret).update(`${meta1},${apikey}`).digest('hex');
    return fetch(`http://${address}/api/switch?apikey=${apikey}&meta=${meta}&meta1=${meta1}`, {
      method: 'POST',
      body: 'key=2&value=1',
    });
  };
  assert.equal((await send('guessed')).status, 401);
  // The secret is right here and only the time is old, so this 401 proves that the device checks
  // the age of a signature too.
  assert.equal((await send(apiSecret, Date.now() - 3_600_000)).status, 401);
  // The response holds the state of the whole board, although the request names one switch.
  assert.deepEqual(await (await send(apiSecret)).json(), { relays: [1, 1, 1] });
  assert.deepEqual(JSON.parse(await report).switch.relays, [1, 1, 1]);

  await sim('power', { devices: { [wd_id]: { lan: false } } });
  await assert.rejects(send(apiSecret));
  await home.endAsync();
});

test('the cloud switches devices that are connected to the broker, and the auto-off timer works', async () => {
  const token = await signIn('asha');
  const press = async (name: string) => {
    const command = { switch_no: '1', switch_state: 1, act_type: 'switch' };
    const { wd_id } = await findDevice(name);
    return (await api('deviceevents/switch', token, { device: wd_id, ...command })).status;
  };
  // The timer belongs to one output of the device, not to the device, and `time` is in minutes, as
  // the clock steps below show.
  const timer = {
    switchapp_id: (await findDevice('Porch Light')).switch_appliances[0]!._id,
    time: 30,
  };
  await api('deviceevents/auto_off', token, { ...timer, status: true });
  // Study Lamp has no broker connection, so the cloud cannot pass the command on and reports 424
  // instead of success.
  assert.equal(await press('Study Lamp'), 424);
  assert.equal(await press('Porch Light'), 200);
  const relays = async () => (await findDevice('Porch Light')).state.switch?.relays;
  // The two steps end 29 and 31 minutes after switching on, one on each side of the 30-minute
  // limit.
  await sim('clock', { advanceMs: 29 * 60_000 });
  assert.deepEqual(await relays(), [1]);
  await sim('clock', { advanceMs: 2 * 60_000 });
  assert.deepEqual(await relays(), [0]);
});

test('a fault applies to the next matching request only; with a lost response the request is executed', async () => {
  const token = await signIn('asha');
  const room = { name: 'Attic', home: 'lake-house', room_type: 'other' };
  await sim('fault', { path: 'rooms/new', status: 409, body: { message: 'Taken' } });
  // Both faults wait for the same path and are used in the order they were set: the first creation
  // gets the 409, the second loses its response.
  await sim('fault', { path: 'rooms/new', lost: true });
  // A request to another path passes normally and must not use up a waiting fault.
  assert.equal((await api('rooms/allmyrooms', token)).status, 200);
  assert.deepEqual(await api('rooms/new', token, room), {
    status: 409,
    body: { message: 'Taken' },
  });
  await assert.rejects(api('rooms/new', token, room));
  const attics = (await world()).rooms.filter(({ name }) => name === 'Attic');
  // One room out of two attempts: the 409 replaced the execution, while the lost request was
  // carried out although its sender saw a failure.
  assert.equal(attics.length, 1);
  // Refused and lost requests are both logged. Taking the last two entries relies on no other
  // logged request following them.
  const sent = ((await sim('log')) as LogEntry[])
    .slice(-2)
    .map(({ path, authorized }) => [path, authorized]);
  assert.deepEqual(sent, [
    ['rooms/new', true],
    ['rooms/new', true],
  ]);
});

test('a held request is executed late, after later ones and also when its sender has given up', async () => {
  const token = await signIn('asha');
  const { wd_id } = await findDevice('Porch Light');
  const relays = async () => (await findDevice('Porch Light')).state.switch?.relays;
  const turn = (on: 0 | 1) => ({
    device: wd_id,
    switch_no: '1',
    switch_state: on,
    act_type: 'switch',
  });
  // The order in real time: "on" is sent at 0 ms, its sender gives up at 100 ms, "off" runs right
  // after that, and the held "on" runs at about 300 ms.
  await sim('fault', { path: 'deviceevents/switch', holdMs: 300 });
  await assert.rejects(
    fetch(`${platform.url}/cloud/api/v1/deviceevents/switch`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}` },
      body: JSON.stringify(turn(1)),
      signal: AbortSignal.timeout(100),
    }),
  );
  // The fault was used up by the first request, so this one is not held and overtakes it.
  assert.equal((await api('deviceevents/switch', token, turn(0))).status, 200);
  assert.deepEqual(await relays(), [0]);
  // The hold runs in real time, so the test waits for real instead of advancing the simulated
  // clock. 400 ms leave a margin over the roughly 200 ms that remain.
  await sleep(400);
  assert.deepEqual(await relays(), [1]);
});

test('a home of five hundred devices is created within two seconds', async () => {
  const before = performance.now();
  await sim('reset', { devices: 500 });
  const { body } = await api('userdevices/get_ips?home_id=lake-house', await signIn('asha'));
  // The limit is below 500, so a few devices may be absent from the list of addresses.
  assert.ok(Object.keys(body).length > 490);
  // The measured time includes the reset, the sign-in and the request for the addresses.
  assert.ok(performance.now() - before < 2000);
});

test('schedules and routines run at their time and weekday and are added to the history', async () => {
  const token = await signIn('asha');
  const heater = await findDevice('Water Heater');
  const attic = await findDevice('Attic Fan');
  // Tomorrow at noon, so that neither midnight nor the current minute matters.
  const noon = new Date();
  noon.setDate(noon.getDate() + 1);
  noon.setHours(12, 0, 0, 0);
  const at = { hour: 12, mins: 0, days: [noon.getDay()] };
  // `UDid` takes the id of the device's record and `device` its `wd_id`; the two are not
  // interchangeable.
  const action = (of: typeof heater) => ({
    UDid: of._id,
    device: of.wd_id,
    actionType: 'switchAction',
    act_type: 'switch',
    switch_no: 1,
    switch_state: 1,
  });
  const schedule = {
    ...action(heater),
    ...at,
    homeId: 'lake-house',
    isActive: true,
    isRepeat: true,
  };
  const { scheduleId } = (await api('schedules/create', token, schedule)).body;
  // The action's own `mins: 5` comes after the spread of `at` and overrides its 0, so the fan is
  // due at 12:05 while the routine itself is set for 12:00.
  const routine = {
    ...at,
    homeId: 'lake-house',
    isActive: true,
    scheduleSceneName: 'Noon',
    no_of_apps: 1,
    actions: [{ ...action(attic), ...at, mins: 5 }],
  };
  const { scheduleSceneId } = (await api('scheduleScenes/create', token, routine)).body;

  const isHeating = async () => (await findDevice('Water Heater')).state.switch?.relays[0];
  const untilNoon = noon.getTime() - Date.now();
  // Stops at 11:59, where the heater must still be off. The next step ends at 12:09 and so covers
  // both 12:00 and 12:05.
  await sim('clock', { advanceMs: untilNoon - 60_000 });
  const before = await isHeating();
  await sim('clock', { advanceMs: 10 * 60_000 });
  assert.deepEqual([before, await isHeating()], [0, 1]);

  const runs = async (path: string, id: string) =>
    (await api(`${path}/history?id=${id}&limit=20&offset=0`, token)).body;
  const [done, ...others] = await runs('schedules', scheduleId);
  // No other entries: the schedule ran once, although the clock went on for nine minutes after
  // noon.
  assert.deepEqual([done.success, others.length], [true, 0]);
  // The history records the planned minute, not the 12:09 at which the clock stopped.
  assert.equal(new Date(done.action_time).getTime(), noon.getTime());
  // The attic fan has no broker connection, which the routine's history shows.
  assert.equal((await runs('scheduleScenes', scheduleSceneId))[0].success, false);

  // Two days later is another weekday.
  const switchedOff = { device: heater.wd_id, switch_no: '1', switch_state: 0, act_type: 'switch' };
  // The heater must be off first, otherwise an unwanted run at one of the next two noons would not
  // show.
  await api('deviceevents/switch', token, switchedOff);
  await sim('clock', { advanceMs: 2 * 86_400_000 });
  assert.equal(await isHeating(), 0);
});

test('members are notified before a schedule runs and can cancel that run', async () => {
  const porch = async () => (await findDevice('Porch Light')).state.switch?.relays[0];
  const dusk = new Date();
  dusk.setDate(dusk.getDate() + 1);
  dusk.setHours(18, 30, 0, 0);
  // Ends at 18:29, a minute before a schedule of the Porch Light that is already part of the
  // simulated world.
  await sim('clock', { advanceMs: dusk.getTime() - Date.now() - 60_000 });
  const off = { device: 'a4cf1200000c', switch_no: '1', switch_state: 0, act_type: 'switch' };
  // With the light off beforehand, the relay shows whether the schedule has run.
  await api('deviceevents/switch', await signIn('asha'), off);
  // Earlier notices may exist, so the one with the latest display time is taken.
  const [notice] = (await world()).notifications
    .filter(({ user, type }) => user === 'asha' && type === 'SCHEDULE')
    .sort((a, b) => b.display_time - a.display_time);
  assert.equal(notice!.data.notif_heading, 'Porch Light');

  const { scheduleId, action_time } = notice!.data.schedule as Record<string, string>;
  // The notice names the coming run at 18:30, although it is already there at 18:29.
  assert.equal(action_time, dusk.toISOString());
  const answer = { notification_id: notice!._id, schedule_id: scheduleId, is_cancelled: true };
  await api('schedules/dismiss_schedule', await signIn('asha'), answer);
  await sim('clock', { advanceMs: 10 * 60_000 });
  assert.equal(await porch(), 0);
  // A day later, at 18:39, the next run has taken place: the cancellation covered a single run and
  // left the schedule active.
  await sim('clock', { advanceMs: 86_400_000 });
  assert.equal(await porch(), 1);
});

test('a workflow runs once when its condition becomes true, and chosen sensor events create notifications', async () => {
  const token = await signIn('asha');
  const noon = new Date();
  noon.setDate(noon.getDate() + 1);
  noon.setHours(12, 0, 0, 0);
  await sim('clock', { advanceMs: noon.getTime() - Date.now() });
  const { wd_id } = await findDevice('Kitchen Sensors');
  // Temperature comes before humidity in each value. The condition turns true between 29.5 and
  // 30.5; at 31 it is still true and must not start a second run.
  for (const temphumid of [[{ v: '29.5,48' }], [{ v: '30.5,48' }], [{ v: '31,48' }]]) {
    await sim('report', { device: wd_id, payload: { sns: { temphumid } } });
    await sim('clock', { advanceMs: 2000 });
  }
  // The relays of the Living Room Board show the effect of the workflow, which is triggered by a
  // different device.
  assert.deepEqual((await findDevice('Living Room Board')).state.switch?.relays, [0, 0, 0]);
  // The simulated weather may have triggered the workflow before.
  const runsSince = async (time: Date) => {
    const query = 'workflow=too-warm&limit=20&offset=0&sortBy=createdAt&sortorder=-1';
    const { body } = await api(`workflows/history?${query}`, await signIn('asha'));
    return body.filter(({ createdAt }: { createdAt: string }) => new Date(createdAt) >= time);
  };
  const runs = await runsSince(noon);
  assert.equal(runs.length, 1);
  assert.deepEqual(
    [runs[0].executed_trigger_value, runs[0].action_result[0].is_success],
    [30.5, true],
  );

  const door = (await findDevice('Kitchen Door')).wd_id;
  const unseen = async () => (await api('notifications/get_unseen_notif_count', token)).body;
  // Returns how many notifications one opening and closing adds. The difference is used because
  // unseen ones pile up.
  const use = async () => {
    const before = await unseen();
    for (const v of ['0', '1'])
      await sim('report', { device: door, payload: { sns: { door: [{ v }] } } });
    return (await unseen()) - before;
  };
  // Two reports create one notification, so only one of the two door states is a chosen event.
  assert.equal(await use(), 1);
  await api('users/set_notification_pref', token, { notification_pref: ['SCHEDULE'] });
  assert.equal(await use(), 0);

  // The next afternoon gets warm enough by itself, then cools down.
  await sim('clock', { advanceMs: 2 * 86_400_000 });
  // One run more than before. The last reading left the condition true, so it had to become false
  // and then true again for this run.
  assert.equal((await runsSince(noon)).length, 2);
});

test('records are accessible only to members of their home and stay in it', async () => {
  const [asha, ravi, meera] = await Promise.all(['asha', 'ravi', 'meera'].map(signIn));
  const scene = {
    homeId: 'lake-house',
    sceneName: 'Tea',
    isActive: true,
    no_of_apps: 0,
    actions: [],
  };
  const { sceneId } = (await api('scenes/create', asha, scene)).body;
  const porch = await findDevice('Porch Light');
  // The home is one that meera belongs to, but the device is in the lake house. Checking
  // membership of the named home alone would let this through.
  const theirs = {
    homeId: 'workshop',
    UDid: porch._id,
    actionType: 'switchAction',
    days: [],
    isActive: true,
  };
  const cases: [
    path: string,
    token: string | undefined,
    body: object | undefined,
    status: number,
  ][] = [
    ['scenes/get?homeId=lake-house', meera, undefined, 403],
    ['scenes/edit', meera, { sceneId, sceneName: 'Mine' }, 403],
    ['scenes/trigger', meera, { sceneId }, 403],
    ['scenes/delete', meera, { sceneId }, 403],
    ['scenes/create', asha, { ...scene, sceneName: '' }, 400],
    ['scenes/edit', asha, { sceneId, actions: 'none' }, 400],
    // A schedule must not give access to another home's device.
    ['schedules/create', meera, theirs, 403],
    // Tickets are private, also within a home.
    ['opsupport/ticket?id=ticket-1', ravi, undefined, 403],
    [
      'scenes/edit',
      ravi,
      { sceneId, sceneName: 'Tea Time', homeId: 'hill-cottage', _id: 'x' },
      200,
    ],
  ];
  // The cases run one after another on the same scene. The final edit can succeed only because the
  // refused deletion before it left the scene in place.
  for (const [path, token, body, status] of cases) {
    assert.equal((await api(path, token, body)).status, status, `${path} ${JSON.stringify(body)}`);
  }
  const kept = (await world()).scenes.find(({ _id }) => _id === sceneId);
  // The edit also sent another home and another `_id`. Both are ignored: the scene is found under
  // its old id and in its old home, with just the name changed.
  assert.deepEqual([kept?.homeId, kept?.sceneName], ['lake-house', 'Tea Time']);

  // Nor do scenes reach devices of another home.
  const on = { UDid: porch._id, actionType: 'switchAction', switch_no: 1, switch_state: 1 };
  const plan = { ...scene, homeId: 'workshop', actions: [on] };
  const planned = (await api('scenes/create', meera, plan)).body;
  // The foreign device does not prevent the scene from being created; it is triggering that fails
  // with 424, and the light stays off.
  assert.equal((await api('scenes/trigger', meera, { sceneId: planned.sceneId })).status, 424);
  assert.deepEqual((await findDevice('Porch Light')).state.switch?.relays, [0]);
});

test('a device that was deleted and added again keeps its features', async () => {
  const token = await signIn('asha');
  const names = ['Bedroom Curtain', 'Bedside Light', 'Thermostat', 'Kitchen Door', 'Garden Pump'];
  for (const name of names) {
    const before = await findDevice(name);
    // These values are taken before the deletion, because adding the device again requires them.
    const { wd_id, cs, device_pin, home } = before;
    await api('userdevices/userdevice/delete', token, { id: before._id });
    const again = { device: wd_id, cs, device_pin, home, name };
    assert.equal((await api('userdevices/new', token, again)).status, 200);
    const after = await findDevice(name);
    // Compares which features exist, not their values, which may start afresh when a device is
    // added. Sorting makes the order of the keys irrelevant.
    const abilities = ({ state, features, notif }: typeof after) =>
      [state, features, notif].map((part) => Object.keys(part).toSorted());
    assert.deepEqual(abilities(after), abilities(before), name);
  }
});

test("the cloud stores a light's colour temperature and leaves hidden outputs out of rooms", async () => {
  const token = await signIn('asha');
  const { _id, room, switch_appliances } = await findDevice('Bedside Light');
  const output = switch_appliances[0]!._id;
  const inRoom = async () => {
    const { body } = await api(`userdevices/byroom?room=${room}`, token);
    const outputs = body.switchAppliances as { _id: string; current_color: string }[];
    // Gives an empty list when the output is missing from the room and a list with its colour when
    // it is there, so one helper serves both checks.
    return outputs.flatMap((one) => (one._id === output ? one.current_color : []));
  };
  const light = { type: 'MQTT_TOPIC_KELVIN', value: 'K4268' };
  await api('deviceevents/light_actions', token, { ud_id: _id, ...light });
  assert.deepEqual(await inRoom(), ['K4268']);
  await api('userdevices/switch', token, { id: output, show_in_app: false });
  assert.deepEqual(await inRoom(), []);
  const { body } = await api('userdevices/mydevices?home=lake-house&append=swappliance', token);
  // Hiding affects the room view only in this comparison: the list of the home's devices must
  // still contain the output. The quotes make the whole id match.
  assert.match(JSON.stringify(body), new RegExp(`"${output}"`));
});

test('a new device is added to a home only with its secret', async () => {
  const token = await signIn('asha');
  // A device with an open access point stands for one that is not set up yet.
  const { address, wd_id } = (await world()).devices.find(({ access_point }) => access_point)!;
  const wanted = { device: wd_id, home: 'lake-house', name: 'Hall Board', room: 'study' };
  assert.equal((await api('userdevices/new', token, { ...wanted, cs: 'guessed' })).status, 403);

  const home = await connectToBroker('lake-house');
  await home.subscribeAsync('WU/+/lake-house/ping/get');
  const report = nextMessage(home, `WU/${wd_id}/lake-house/ping/get`);
  const config = { homeId: 'lake-house', wifi: [{ ssid: 'Lake%20House', pass: 'jJWY' }] };
  // The request carries no valid signature. It is accepted because the device does not belong to a
  // home yet, and its response hands out the secret `cs` that the cloud asks for below.
  const answer = await fetch(`http://${address}/config?apikey=undefined&meta=-1&meta1=-1`, {
    method: 'POST',
    body: `body=${JSON.stringify({ config })}`,
  });
  const { cs } = (await answer.json()) as { cs: string };
  // Gives the device simulated time to apply its settings and connect to the broker, where its
  // first report arrives.
  await sim('clock', { advanceMs: 15_000 });
  assert.deepEqual(JSON.parse(await report).switch.relays, [0, 0, 0]);
  assert.equal((await api('userdevices/new', token, { ...wanted, cs })).status, 200);
  assert.equal((await findDevice('Hall Board')).room, 'study');
  // It now belongs to a home and requires a signature.
  const asked = async () => (await fetch(`http://${address}/config?apikey=undefined`)).status;
  assert.equal(await asked(), 401);
  // The same on its access point.
  await sim('power', { devices: { [wd_id]: { access_point: true } } });
  // An unsigned request is refused in both situations, but with 403 on the access point and 401 on
  // the home's network.
  assert.equal(await asked(), 403);
  await home.endAsync();
});

test('no path leads out of the folder of the application', async () => {
  // The climbing segments come in different spellings: inside an absolute URL, plain, with encoded
  // dots and with encoded slashes. `http.get` sends `path` as written, whereas `fetch` would
  // resolve the dots before sending.
  for (const path of [
    'http://../../../package.json/x/%2e.',
    '/../../package.json',
    '/%2e%2e/%2e%2e/package.json',
    '/..%2f..%2fpackage.json',
  ]) {
    const answer = await new Promise<IncomingMessage>((done) => get(platform.url, { path }, done));
    // The body is not needed, and an unread response could keep its connection open.
    answer.destroy();
    assert.notEqual(answer.statusCode, 200, path);
  }
});

test('schedules are checked and energy is counted in the hour that clocks show twice', async () => {
  const heater = await findDevice('Water Heater');
  const zone = process.env.TZ;
  process.env.TZ = 'Europe/Berlin';
  // Month 9 is October. At 01:00 UTC on this day Berlin sets its clocks back from 03:00 to 02:00,
  // so 01:30 UTC is the second 02:30 of the night.
  const now = Date.UTC(2027, 9, 31, 1, 30);
  const times: number[] = [];
  // This clock records the requested times and runs nothing, so the scheduler plans one check and
  // stops there.
  const clock = { now: () => now, runAt: (at: number) => times.push(at) };
  startScheduler({ clock, resetListeners: [] } as unknown as Platform);
  const state = { switch: { relays: [1] } } as Device['state'];
  // Metering resumes two hours back, at 23:30 UTC, with the relay on throughout and no energy
  // counted so far.
  const device: Device = { ...heater, state, metered: now - 7_200_000, energy: [] };
  updateEnergy(device, now);
  // The zone is restored before the assertions, so a failure does not carry it into other tests.
  // An unset variable has to be deleted, because assigning undefined would store the text
  // "undefined".
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
  // The next check is due one real minute later. Computed from local time, 02:31 would mean its
  // first occurrence, 00:31 UTC, which is already 59 minutes past.
  assert.deepEqual(times, [now + 60_000]);
  // The span from 23:30 to 01:30 UTC touches three hours: local 01, the first 02 and the second
  // 02. Counting by the local hour alone would merge the last two and give 2.
  assert.equal(device.energy.length, 3);
});
