import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { startPlatform } from './main.ts';
import { channels, listChannelNumbers, providers } from './tables/channels.ts';
import { listAirings, programmeTypes } from './tables/programmes.ts';
import type { Airing } from './tables/programmes.ts';
import type { World } from './world.ts';

const minute = 60_000;
let platform: Awaited<ReturnType<typeof startPlatform>>;
let token = '';
before(async () => {
  platform = await startPlatform({ port: 0, quiet: true });
});
after(() => platform.close());

async function call(path: string, body?: object) {
  const answer = await fetch(`${platform.url}/${path}`, {
    headers: { Authorization: `Bearer ${token}` },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  assert.ok(answer.ok, `${path}: ${answer.status}`);
  return answer.json();
}
const api = (path: string, body?: object) => call(`cloud/api/v1/epg/${path}`, body);
const world = () => call('sim/world') as Promise<World>;
const advanceClock = (advanceMs: number) => call('sim/clock', { advanceMs });
const getSetTopBox = async () =>
  (await world()).ir_units.find(({ codeset }) => codeset === 'codeset-set-top-box')!.state;

beforeEach(async () => {
  await call('sim/reset', {});
  const login = { email: 'asha@debrom.example', password: 'sunflower' };
  ({ token } = await call('cloud/user/authenticate', login));
});

/** How the cloud is asked to press digits on the set-top box of the living room. */
async function getDigitCodes(codesetName: string, digits: string) {
  const codeset = (await world()).codesets.find(({ _id }) => _id === `codeset-${codesetName}`)!;
  const { protocol, len, mask, keys } = codeset;
  const blaster = { device: 'a4cf12000009', paired_ud: 'ud-a4cf12000009' };
  return { ...blaster, protocol, len, mask, list: [...digits].map((digit) => keys[0]![digit]) };
}

test('every channel shows something at every moment, the running programme first', () => {
  for (const now of [Date.now(), Date.now() + 17 * minute, 2e12]) {
    for (const channel of channels) {
      const plan = listAirings(channel, now);
      const [running] = plan;
      assert.ok(running!.starttime <= now && now < running!.endtime, channel.channelname);
      plan.forEach(({ endtime }, index) =>
        assert.equal(plan[index + 1]?.starttime ?? endtime, endtime),
      );
      assert.ok(plan.at(-1)!.endtime > now + 4.8 * 24 * 60 * minute);
    }
  }
});

test('lists are read page by page, and at the time of the phone', async () => {
  const now = Date.now() + 3 * 24 * 60 * minute;
  const list = async (more: string) => {
    const read = (offset: number): Promise<Airing[]> =>
      api(`programs?limit=100&offset=${offset}&starttime=${now}&${more}`);
    const all: Airing[] = [];
    for (;;) {
      const page = await read(all.length);
      if (!page.length) return all;
      all.push(...page);
    }
  };
  for (const type of programmeTypes) {
    const row = await list(`programTypes=${type}&languages=&queryType=current`);
    assert.ok(row.length > 10, `${type}: ${row.length}`);
    assert.ok(row.every(({ program }) => program.type === type));
    assert.ok(row.every(({ starttime, endtime }) => starttime <= now && now < endtime));
  }
  const begun = performance.now();
  const later = await list('programTypes=&languages=&queryType=later');
  assert.ok(performance.now() - begun < 8000);
  assert.ok(later.length > 10_000);
  assert.equal(new Set(later.map(({ _id }) => _id)).size, later.length);
  assert.ok(later.every(({ starttime }) => starttime > now));

  // Whatever is liked or found can be shown by its ids alone.
  const [{ doc }] = await api('searchProgrammes/?searchString=lantern%20street');
  const { programid, program } = doc as Airing;
  const ids = `programid=${programid}&mainprogramid=${program.mainprogramid}`;
  const [details] = await api(`programs?${ids}`);
  assert.deepEqual(details, doc);
});

test('providers number channels oddly at times', () => {
  const numbers = listChannelNumbers(providers[0]!);
  const numberOf = (name: string) =>
    channels
      .find(({ channelname }) => channelname === name)!
      .source2_channel_id.map((id) => numbers[id]);
  assert.deepEqual(numberOf('News Seven'), ['107']);
  assert.deepEqual(numberOf('Kestrel One'), [undefined, undefined]);
  assert.deepEqual(numberOf('Juniper One'), [undefined, '214']);
});

test('a reminder comes due, unless it was called off', async () => {
  const notices = async () =>
    (await world()).notifications.filter(({ data }) => data.notif_heading === 'Tonight');
  const channel = channels[0]!;
  const airing = listAirings(channel, Date.now()).find(
    ({ starttime }) => starttime > Date.now() + 10 * minute,
  )!;
  const { _id: upid, programid, starttime } = airing;
  const codes = (await getDigitCodes('set-top-box', '101')).list.join();
  const reminder = { upid, programid, programname: 'Tonight', codes, ir_appliance_id: 'box' };
  const more = { device_id: 'a4cf12000009', channelname: channel.channelname, channelno: '101' };
  const set = (action: string) => api('reminder', { ...reminder, ...more, action });
  const mine = () => api('my_reminders?ir_appliance_id=box');
  assert.deepEqual(await set('add'), { status: 1 });
  // Once more, now that the number of the channel is known.
  await set('add');
  assert.deepEqual(
    (await mine()).map(({ upid }: { upid: Airing }) => upid._id),
    [upid],
  );
  await advanceClock(starttime - Date.now() - 6 * minute);
  assert.equal((await notices()).length, 0);
  await advanceClock(2 * minute);
  const [notice, ...others] = await notices();
  assert.equal(others.length, 0);
  assert.equal(notice!.type, 'REMINDER');
  const told = { upid, programid, codes, channelno: '101', wd_id: 'a4cf12000009' };
  assert.partialDeepStrictEqual(notice!.data.reminder, told);

  await call('sim/reset', {});
  await set('add');
  await set('remove');
  assert.deepEqual(await mine(), []);
  await advanceClock(starttime - Date.now());
  assert.equal((await notices()).length, 0);
});

test('a set-top box is tuned by the digits of a channel, and records when told to', async () => {
  const tune = (body: object) => call('cloud/api/v1/deviceevents/switch_to_channel', body);
  const { list, ...plain } = await getDigitCodes('set-top-box', '105');
  await tune({ ...plain, codes: list.join() });
  assert.equal((await getSetTopBox()).channel, 105);
  // Another one right after it is no longer number.
  const next = await getDigitCodes('set-top-box', '77');
  await api('watch_now', { ...plain, codes: next.list.join() });
  assert.equal((await getSetTopBox()).channel, 77);

  const record = (await world()).codesets.find(({ _id }) => _id === 'codeset-set-top-box')!
    .keys[0]!;
  const at = (minutes: number) => new Date(Date.now() + minutes * minute).toISOString();
  const recording = {
    ...{ ...plain, homeId: 'lake-house', program_id: 'quiz', starttime: at(10), endtime: at(40) },
    start_codeset: [...list, record.RECORD].join(),
    end_codeset: record.STOP,
  };
  await api('record', recording);
  await advanceClock(11 * minute);
  assert.partialDeepStrictEqual(await getSetTopBox(), { channel: 105, recording: true });
  await advanceClock(30 * minute);
  assert.equal((await getSetTopBox()).recording, false);
});
