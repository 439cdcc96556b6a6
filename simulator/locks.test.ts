/*
 * Exercises locks end to end: a simulated phone on a WebSocket, the cloud's HTTP interface and an
 * MQTT client act together, and the outcome is read back from the simulated world. connectPhone
 * turns socket events into queues that tests can await; connectToLock speaks the line protocol of
 * the own brand through such a phone, and connectToVendor wraps the cloud's relay to the other
 * vendor. Within a test the steps build on earlier state, such as keys, pairings, faults and the
 * advanced clock, so their order matters.
 */
import assert from 'node:assert/strict';
import { createCipheriv } from 'node:crypto';
import { test } from 'node:test';
import { api, connectToBroker, findDevice, platform, signIn, sim, world } from './test-platform.ts';

type LockMessage = Record<string, unknown>;
/** Untyped, as parsed. */
type Json = ReturnType<typeof JSON.parse>;

/** Connects a simulated phone and collects what it receives. */
async function connectPhone(kind = 'android') {
  const socket = new WebSocket(`${platform.url.replace('http', 'ws')}/sim/phone?phone=test`);
  // A WebSocket throws when something is sent before it is open, so nothing is asked until then.
  await new Promise((open) => (socket.onopen = open));
  await sim('phone', { phone: 'test', platform: kind });
  // Open and settled questions by number. Entries are never removed, because the size of the map
  // serves as the counter for the next number.
  const questions = new Map<number, PromiseWithResolvers<unknown>>();
  const lines: LockMessage[] = [];
  const reports: unknown[] = [];
  let half = '';
  let waiting: (() => void)[] = [];
  socket.onmessage = ({ data }) => {
    const { id, answer, error, happening, value } = JSON.parse(data);
    // Events carry no id and so match no question; an answer or error settles the one with its
    // number.
    if (error !== undefined) questions.get(id)!.reject(new Error(error));
    else questions.get(id)?.resolve(answer);
    // A lock's line arrives in packets of up to 20 bytes: one of 45 bytes comes as 20, 20 and 5,
    // and is parsed only when the last packet brings the newline. Returning early wakes nobody,
    // since no item is complete yet.
    if (happening === 'bluetooth-heard') {
      assert.ok(value.bytes.length <= 20);
      half += Buffer.from(value.bytes).toString();
      if (!half.endsWith('\n')) return;
      lines.push(JSON.parse(half));
      half = '';
    }
    // A lost connection counts as a line, so that a test waiting for the lock's reply gets this
    // instead of waiting forever.
    if (happening === 'bluetooth-dropped') lines.push({ dropped: value.id });
    if (happening === 'lock-sdk-report') reports.push(value.report);
    // Wakes everyone who waits, whichever list has grown; each then looks at its own list again.
    // Resolving a promise a second time has no effect, so old entries can stay.
    waiting.forEach((look) => look());
  };
  // Sends a question and returns the promise of its answer. It is stored before sending, so the
  // size already includes it: after two earlier questions the third is stored under 3 and sent
  // with id 3.
  const ask = (question: string, details: object) => {
    const pending = Promise.withResolvers<Json>();
    questions.set(questions.size + 1, pending);
    socket.send(JSON.stringify({ ask: question, id: questions.size, ...details }));
    return pending.promise;
  };
  /** Takes the next item, waiting if there is none yet. */
  const next = async <Item>(list: Item[]) => {
    // A loop rather than a single wait, because every complete message wakes this, even when it
    // belongs to the other list.
    while (!list.length) await new Promise<void>((come) => (waiting = [...waiting, come]));
    return list.shift()!;
  };
  // Arguments travel as an array in the order the operation takes them. An error from the phone
  // rejects the promise, which the tests use to check refusals.
  const sdk = (operation: string, ...given: unknown[]) =>
    ask('lock-sdk', { part: 'lock', operation, run: operation, given });
  const gateway = (operation: string, ...given: unknown[]) =>
    ask('lock-sdk', { part: 'gateway', operation, run: operation, given });
  return {
    ask,
    sdk,
    gateway,
    // Lines and reports are handed out once and in order of arrival, so one that a test leaves
    // unread is what its next read returns.
    line: () => next(lines),
    report: () => next(reports) as Promise<Json>,
    leave: () => socket.close(),
  };
}
type Phone = Awaited<ReturnType<typeof connectPhone>>;

/**
 * Turns an id into the address used over Bluetooth: a4cf12000012 becomes A4:CF:12:00:00:12.
 */
const macOf = (id: string) => id.toUpperCase().match(/../g)!.join(':');

/** Connects to a lock of the own brand with the application's protocol. */
async function connectToLock({ ask, line }: Phone, name: string, token: string) {
  const { wd_id } = await findDevice(name);
  const peripheral = macOf(wd_id);
  // The newline marks the end of a record, in this direction as in the other.
  const write = (record: unknown) =>
    ask('bluetooth-write', {
      peripheral,
      bytes: [...Buffer.from(`${JSON.stringify(record)}\n`)],
    });
  // Has the cloud prepare a message or a key part for this lock; the phone only carries it there.
  const session = async (action: string, more = {}) =>
    (await api('userdevices/lock/session', token, { action, device_id: wd_id, ...more })).body.msg;
  await ask('bluetooth-connect', { peripheral });
  await ask('bluetooth-packets', { peripheral, bytes: 512 });
  return {
    // The reply is simply the oldest unread line, not one matched to the record. A line the lock
    // sends unasked must therefore be read before the next send.
    send: async (record: unknown) => (await write(record), line()),
    session,
    /** Exchanges both parts of the session key. */
    async createSessionKey(bytes = 'a1b2c3d4') {
      // The lock answers this single message with two lines, and both must be read. The first
      // holds its bytes and IV, from which the cloud derives the second half of the key. The first
      // half is the caller's own: 8 characters plus 8 give the 16 that the cipher needs.
      await write(await session('start_with_bytes', { bytes, long: false }));
      const keys = await line();
      assert.deepEqual([keys.c, (await line()).c], ['KEYS_EXC', 'SESS']);
      return bytes + (await session('ex_keys2', { bytes: keys.bytes, meta: keys.iv }));
    },
  };
}

/**
 * The key's characters are used directly as bytes, so it must have exactly 16 for AES-128. The IV
 * travels with the command. The cipher holds back incomplete base64 groups between its two calls,
 * which is why their results can be joined as text.
 */
function encryptCommand(key: string, command: LockMessage) {
  const iv = Buffer.from('0123456789abcdef');
  const cipher = createCipheriv('aes-128-cbc', Buffer.from(key), iv);
  const p = cipher.update(JSON.stringify(command), 'utf8', 'base64') + cipher.final('base64');
  return { e: 's', p, iv: iv.toString('base64') };
}
const unlock = { c: 'UNLOCK', m: 'S_E' };
/**
 * Looks the device up anew on each call, so it shows the state after the latest command or clock
 * step.
 */
const isLocked = async (name: string) => (await findDevice(name)).state.lock!.locked;

test('a lock opens by Bluetooth only with the session key, then locks itself again', async () => {
  const phone = await connectPhone();
  const lock = await connectToLock(phone, 'Front Door', await signIn('asha'));
  assert.deepEqual(await lock.send(encryptCommand('a1b2c3d4a1b2c3d4', unlock)), { ss: 0 });
  // Even a message obtained from the cloud is refused once its action is replaced; the spread
  // comes first so that the replacement wins.
  const forged = { ...(await lock.session('start')), action: 'end' };
  assert.equal((await lock.send(forged)).ss, 0);

  const key = await lock.createSessionKey();
  assert.equal(key.length, 16);
  // This key has the right length and the right first half, so the refusal shows that the half
  // from the cloud counts.
  assert.deepEqual(await lock.send(encryptCommand('a1b2c3d4a1b2c3d4', unlock)), { ss: 0 });
  assert.equal(await isLocked('Front Door'), true);
  // The settings are JSON text inside the command, not a nested object.
  const autoLock = { c: 'CFG', m: '{"ALR":"1"}' };
  assert.deepEqual(await lock.send(encryptCommand(key, autoLock)), { ss: 'CFG_DONE' });
  assert.deepEqual(await lock.send(encryptCommand(key, unlock)), { ss: 1 });
  assert.equal(await isLocked('Front Door'), false);
  // Simulated time, so the test does not really wait for the lock to close.
  await sim('clock', { advanceMs: 30_000 });
  assert.equal(await isLocked('Front Door'), true);

  await sim('clock', { advanceMs: 30_000 });
  // After 60 simulated seconds in all, the lock ends the session unasked. Reading that line here
  // keeps the next send from taking it as its reply, and the old key no longer works.
  assert.deepEqual(await phone.line(), { session: 'end' });
  assert.deepEqual(await lock.send(encryptCommand(key, unlock)), { ss: 0 });

  // The same in three separate steps, followed by simulated faults.
  const { ss, sid, bt } = await lock.send(await lock.session('start'));
  assert.ok(ss === 1 && sid && bt);
  const keys = await lock.send(await lock.session('ex_keys1', { bytes: '00000000' }));
  const part = await lock.session('ex_keys2', { bytes: keys.bytes, meta: keys.iv });
  // Faults are set by device id, whereas the other helpers find the lock by its name.
  const trouble = (lock_trouble: string) =>
    sim('power', { devices: { a4cf12000012: { lock_trouble } } });
  await trouble('drops');
  assert.ok((await lock.send(encryptCommand(`00000000${part}`, unlock))).dropped);
  await trouble('configuring');
  // The previous connection was dropped, so the lock needs a new one before it can report its next
  // fault.
  const again = await connectToLock(phone, 'Front Door', await signIn('asha'));
  assert.equal((await again.send(await again.session('start'))).m, '110');
  assert.equal(await isLocked('Front Door'), true);
  phone.leave();
});

test('a dongle controls a lock with their shared key', async () => {
  const token = await signIn('asha');
  const client = await connectToBroker('lake-house');
  const dongle = await findDevice('Lock Dongle');
  // Subscribed before the first order, since the dongle's reports come only over MQTT.
  await client.subscribeAsync(`WU/${dongle.wd_id}/lake-house/ping/get`);
  // Resolves with the value of the next event of this name. It must be called before the request
  // that causes the event, because messages that arrive earlier are not kept.
  const event = (name: string) =>
    new Promise<string>((done) =>
      client.on('message', (_, payload) => {
        const { ev } = JSON.parse(payload.toString());
        if (ev?.name === name) done(ev.val);
      }),
    );
  const operate = async (name: string) => {
    const outcome = event('LOCK_OP');
    const order = { ud_id: (await findDevice(name))._id, command: 'UNLOCK' };
    const { status } = await api('deviceevents/lock/operate', token, order);
    // Gives the dongle's outcome as text, or the HTTP status as a number when the cloud refuses.
    // In that case no event follows, and waiting for one would never end.
    return status === 200 ? outcome : status;
  };
  assert.equal(await operate('Front Door'), '1');
  assert.equal(await isLocked('Front Door'), false);
  assert.equal(await operate('Shed Door'), 424);

  // The cloud has stored the pairing, but the lock has no key for it.
  const shed = await findDevice('Shed Door');
  await api('userdevices/save_paired_ud', token, { device: shed._id, paired_ud: dongle._id });
  assert.equal(await operate('Shed Door'), '0;106');
  const key = '0123456789abcdef'.repeat(2);
  // Sends the key to the dongle through the cloud. Both devices are named by wd_id here, whereas
  // storing the pairing takes their _id.
  const handOver = async () => {
    const outcome = event('LOCK_PR');
    const order = { device: shed.wd_id, dongle: dongle.wd_id, key };
    await api('deviceevents/lock/send_offline_key', token, order);
    return outcome;
  };
  assert.equal(await handOver(), '0;106;');
  const phone = await connectPhone();
  const lock = await connectToLock(phone, 'Shed Door', token);
  // The lock must learn the dongle and the key over an encrypted Bluetooth session first. Only
  // then does the same hand-over that failed above succeed, and with it the remote unlock.
  const pair = { c: 'INIT_OFFLINE_PAIR', m1: { dev: dongle.wd_id, key } };
  assert.deepEqual(await lock.send(encryptCommand(await lock.createSessionKey(), pair)), { ss: 1 });
  assert.equal(await handOver(), '1');
  assert.equal(await operate('Shed Door'), '1');

  // Two different failures: with the lock's Bluetooth off, the dongle still receives the order and
  // reports 0;100; with the dongle itself offline, the cloud answers 424 and no event comes.
  await sim('power', { devices: { [shed.wd_id]: { bluetooth: false } } });
  assert.equal(await operate('Shed Door'), '0;100');
  await sim('power', { devices: { [dongle.wd_id]: { broker: false } } });
  assert.equal(await operate('Front Door'), 424);
  phone.leave();
  await client.endAsync();
});

/** Calls the cloud's interface to the lock vendor for one lock. */
async function connectToVendor(name: string) {
  const token = await signIn('asha');
  const { _id: UDid, wd_id } = await findDevice(name);
  // The intent number selects the operation. Fields in more come last and can replace the standard
  // ones.
  const relay = (intent: number, more = {}, deviceKind = 'lock') =>
    api(`userdevices/${deviceKind}/tp1`, token, { intent, home_id: 'lake-house', UDid, ...more });
  // Fetches the current lock data and address from the cloud, in the order in which the SDK
  // operations expect them. Call it again after the data has changed.
  const access = async () => {
    const { lockData, lockMac } = (await relay(2)).body.list.find(
      ({ lockMac }: LockMessage) => lockMac === macOf(wd_id),
    );
    return [lockData, lockMac] as [string, string];
  };
  return { relay, access, wd_id };
}
const gatewayLock = 19;
const gatewayUnlock = 20;

test('a gateway opens locks that allow remote unlock, and adds passcodes', async () => {
  const cellar = await connectToVendor('Cellar Door');
  const operate = async (intent: number) => {
    const { status, body } = await cellar.relay(intent, {}, 'gateway');
    return [status, body.code];
  };
  assert.deepEqual(await operate(gatewayUnlock), [400, -4043]);
  const phone = await connectPhone('ios');
  const old = await cellar.access();
  // On this phone, connected as ios, the switch is refused as a boolean and accepted as the text
  // 2.
  await assert.rejects(phone.sdk('setRemoteUnlockSwitchState', ...old, true));
  // Changing the switch yields new lock data and makes the old data useless at once. Until intent
  // 24 stores the new data in the cloud, access would still return the old.
  const { lockData } = await phone.sdk('setRemoteUnlockSwitchState', ...old, '2');
  await assert.rejects(phone.sdk('getBatteryLevel', ...old));
  await cellar.relay(24, { lockData });
  assert.ok((await phone.sdk('getBatteryLevel', ...(await cellar.access()))).battery_level);
  assert.deepEqual(await operate(gatewayUnlock), [200, undefined]);
  assert.equal(await isLocked('Cellar Door'), false);
  // Operation 2 locks; the tests below open with 3.
  await phone.sdk('control', 2, ...(await cellar.access()));
  assert.equal(await isLocked('Cellar Door'), true);

  const passcode = { keyboardPwd: 123456, keyboardPwdName: '', startDate: 1, endDate: 2 };
  // Both passcodes end up in the cloud's list, but only the one with addType 2 reaches the lock:
  // the lock reports 123456 alone, while the cloud counts two.
  await cellar.relay(8, { ...passcode, addType: 2 });
  await cellar.relay(8, { ...passcode, keyboardPwd: 654321, addType: 1 });
  const { passcodes } = await phone.sdk('getAllValidPasscodes', ...(await cellar.access()));
  assert.deepEqual(
    JSON.parse(passcodes).map(({ number }: LockMessage) => number),
    ['123456'],
  );
  assert.equal((await cellar.relay(14)).body.list.length, 2);

  await sim('power', { devices: { [cellar.wd_id]: { bluetooth: 'hang' } } });
  assert.equal((await operate(gatewayLock))[0], 424);
  // Bluetooth is restored in the same step, so the second 424 can only come from the other device
  // being offline.
  await sim('power', {
    devices: { [cellar.wd_id]: { bluetooth: true }, a4cf12000015: { broker: false } },
  });
  assert.equal((await operate(gatewayLock))[0], 424);
  phone.leave();
});

test('fingerprints are stored separately in the lock and in the cloud', async () => {
  const phone = await connectPhone();
  const { relay, access, wd_id } = await connectToVendor('Back Door');
  const known = await access();
  // Not awaited yet, because the reports describe its progress; its own result is collected after
  // them.
  const enrolment = phone.sdk('addFingerprint', 0, 0, ...known);
  const reports = [];
  for (let n = 0; n < 5; n++) reports.push(await phone.report());
  assert.deepEqual(
    reports.map(({ status, totalCount, currentCount }) => [status, totalCount ?? currentCount]),
    [
      ['add', 4],
      ['collected', 1],
      ['collected', 2],
      ['collected', 3],
      ['finished', 4],
    ],
  );
  await enrolment;
  const { fingerprintNumber } = reports[4];
  // Counts the cloud's entries. It stays at 1 after enrolment in the lock, and saving the same
  // fingerprint twice raises it to 2, not 3.
  const listed = async () => (await relay(5)).body.list.length;
  assert.equal(await listed(), 1);
  const finger = { fingerprintNumber, fingerprintName: 'Mine', startDate: 0, endDate: 0 };
  await relay(4, finger);
  // Repeated, as after a lost response.
  const { fingerprintId } = (await relay(4, finger)).body;
  assert.equal(await listed(), 2);
  // Removes it from the lock only, so a repetition fails there while the cloud keeps its entry
  // until intent 6 deletes it by the cloud's own id.
  await phone.sdk('deleteFingerprint', fingerprintNumber, ...known);
  await assert.rejects(
    phone.sdk('deleteFingerprint', fingerprintNumber, ...known),
    /^Error: 0x1a$/,
  );
  assert.equal((await relay(6, { fingerprintId, deleteType: 1 })).status, 200);
  assert.equal(await listed(), 1);

  await sim('power', { devices: { [wd_id]: { lock_trouble: '0x401' } } });
  // The same fault shows in two ways: adding a card resolves and the error follows as a report,
  // whereas control rejects.
  await phone.sdk('addICCard', 0, 0, ...known);
  assert.deepEqual(await phone.report(), { status: 'error', error: '0x401' });
  await assert.rejects(phone.sdk('control', 3, ...known), /0x401/);
  // The lock executes the command, but its response is lost.
  await sim('power', { devices: { [wd_id]: { lock_trouble: 'mute' } } });
  await assert.rejects(phone.sdk('control', 3, ...known), { message: '' });
  assert.equal(await isLocked('Back Door'), false);
  phone.leave();
});

test('a new lock and a new gateway are added to a home with the phone', async () => {
  const phone = await connectPhone();
  const token = await signIn('asha');
  const send = async (deviceKind: string, intent: number, body: object) =>
    api(`userdevices/${deviceKind}/tp1`, token, { intent, home_id: 'lake-house', ...body });
  await phone.sdk('startScan');
  const { address, name, version } = await phone.report();
  // The scan reports the same lock repeatedly. Gateway reports share this queue, so one left
  // unread would later be taken for a gateway.
  assert.deepEqual((await phone.report()).address, address);
  await phone.sdk('stopScan');
  // The reverse of macOf: the cloud wants the id without colons and in lower case.
  const device_id = address.replaceAll(':', '').toLowerCase();
  const lock = { lockAlias: 'Attic Door', device_id };
  assert.equal((await send('lock', 1, { ...lock, lockData: '' })).status, 400);
  // Must precede the registration, because it creates the lock data that the cloud stores and that
  // later commands need.
  const { lockData } = await phone.sdk('init', address, name, version);
  assert.equal((await send('lock', 1, { ...lock, lockData })).status, 200);
  await phone.sdk('control', 3, lockData, address);
  assert.equal(await isLocked('Attic Door'), false);

  await phone.gateway('startScan');
  // Unlike a lock's report, a gateway's is JSON text and must be parsed.
  const { mAddress: mac } = JSON.parse(await phone.report());
  await phone.gateway('stopScan');
  await phone.gateway('connect', mac);
  // The cloud issues these credentials, and the phone passes them to the gateway together with the
  // Wi-Fi password. A wrong password fails without ending the connection, so the next attempt
  // needs no new connect.
  const { uid, pass } = (await api('userdevices/gateway/init', token, { home_id: 'lake-house' }))
    .body;
  const wifi = (password: string) => phone.gateway('init', mac, uid, pass, 'Lake House', password);
  await assert.rejects(wifi('guessed'));
  assert.ok((await wifi('open-sesame')).modelNum);
  const gateway = {
    gatewayAlias: 'Attic Gateway',
    device_id: mac.replaceAll(':', '').toLowerCase(),
  };
  assert.ok((await send('gateway', 15, gateway)).body.gatewayId);
  const { devices } = await world();
  const attic = devices.find(({ device_name }) => device_name === 'Attic Gateway')!;
  assert.deepEqual([attic.home, attic.broker], ['lake-house', true]);
  phone.leave();
});
