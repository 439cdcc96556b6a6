/*
 * Tests the TV guide and the infrared control of a set-top box, partly on the programme tables
 * directly and partly through the cloud's API. The API tests sign in first, send requests with
 * that token, move the simulator's clock and then read the world to see the effect. Key codes come
 * from the codesets in the world, so the tests contain no codes of their own.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { channels, listChannelNumbers, providers } from './tables/channels.ts';
import { listAirings, programmeTypes } from './tables/programmes.ts';
import type { Airing } from './tables/programmes.ts';
import { api, signIn, sim, world } from './test-platform.ts';

const minute = 60_000;
let token = '';
beforeEach(async () => {
  token = await signIn('asha');
});

/**
 * Fails with the path as its message unless the status is 200, so callers can use the body without
 * checking it.
 */
async function callCloud(path: string, body?: object) {
  const response = await api(path, token, body);
  assert.equal(response.status, 200, path);
  return response.body;
}
const callGuide = (path: string, body?: object) => callCloud(`epg/${path}`, body);
const advanceClock = (advanceMs: number) => sim('clock', { advanceMs });
/**
 * Reads the world again on each call, because an earlier result would not show later changes.
 */
const getSetTopBox = async () =>
  (await world()).ir_units.find(({ codeset }) => codeset === 'codeset-set-top-box')!.state;

/** The request fields that press these digits on the living room's set-top box. */
async function getDigitCodes(codesetName: string, digits: string) {
  const codeset = (await world()).codesets.find(({ _id }) => _id === `codeset-${codesetName}`)!;
  const { protocol, len, mask, keys } = codeset;
  const blaster = { device: 'a4cf12000009', paired_ud: 'ud-a4cf12000009' };
  // Looks up one code per digit and keeps their order, so '105' gives the codes for 1, 0 and 5.
  // Callers join them with commas for the request.
  return { ...blaster, protocol, len, mask, list: [...digits].map((digit) => keys[0]![digit]) };
}

test('every channel has a programme at any time, starting with the current one', () => {
  // The plan must hold for moments other than the present too: a little later, and a fixed time in
  // 2033.
  for (const now of [Date.now(), Date.now() + 17 * minute, 2e12]) {
    for (const channel of channels) {
      const plan = listAirings(channel, now);
      const [running] = plan;
      assert.ok(running!.starttime <= now && now < running!.endtime, channel.channelname);
      // Each programme must end exactly when the next starts, without gaps or overlaps. The last
      // one has no successor and is compared with itself.
      plan.forEach(({ endtime }, index) =>
        assert.equal(plan[index + 1]?.starttime ?? endtime, endtime),
      );
      // The plan has to reach almost five days ahead.
      assert.ok(plan.at(-1)!.endtime > now + 4.8 * 24 * 60 * minute);
    }
  }
});

test('lists come page by page, for the time on the phone', async () => {
  // Three days ahead of the real clock, so a server that used its own time instead of `starttime`
  // would fail the checks below.
  const now = Date.now() + 3 * 24 * 60 * minute;
  const list = async (more: string) => {
    const read = (offset: number): Promise<Airing[]> =>
      callGuide(`programs?limit=100&offset=${offset}&starttime=${now}&${more}`);
    const all: Airing[] = [];
    for (;;) {
      // The offset is the number of entries received so far, and only an empty page ends the loop,
      // so a short page loses nothing.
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
  // Equal counts prove that no airing was delivered twice, for instance on two neighbouring pages.
  assert.equal(new Set(later.map(({ _id }) => _id)).size, later.length);
  assert.ok(later.every(({ starttime }) => starttime > now));

  // Favourites and search results are opened by their ids alone.
  const [{ doc }] = await callGuide('searchProgrammes/?searchString=lantern%20street');
  const { programid, program } = doc as Airing;
  const ids = `programid=${programid}&mainprogramid=${program.mainprogramid}`;
  const [details] = await callGuide(`programs?${ids}`);
  assert.deepEqual(details, doc);
});

test('some channels have irregular numbers', () => {
  const numbers = listChannelNumbers(providers[0]!);
  // Gives one result per id of the channel, in the order of its ids; an id without a number at
  // this provider gives undefined.
  const numberOf = (name: string) =>
    channels
      .find(({ channelname }) => channelname === name)!
      .source2_channel_id.map((id) => numbers[id]);
  assert.deepEqual(numberOf('News Seven'), ['107']);
  assert.deepEqual(numberOf('Kestrel One'), [undefined, undefined]);
  assert.deepEqual(numberOf('Juniper One'), [undefined, '214']);
});

test('a reminder creates a notification unless it was removed', async () => {
  const notices = async () =>
    (await world()).notifications.filter(({ data }) => data.notif_heading === 'Tonight');
  const channel = channels[0]!;
  // Starts more than ten minutes from now, so that the clock can still move forward to six minutes
  // before the start.
  const airing = listAirings(channel, Date.now()).find(
    ({ starttime }) => starttime > Date.now() + 10 * minute,
  )!;
  const { _id: upid, programid, starttime } = airing;
  const codes = (await getDigitCodes('set-top-box', '101')).list.join();
  const reminder = { upid, programid, programname: 'Tonight', codes, ir_appliance_id: 'box' };
  const more = { device_id: 'a4cf12000009', channelname: channel.channelname, channelno: '101' };
  const set = (action: string) => callGuide('reminder', { ...reminder, ...more, action });
  const mine = () => callGuide('my_reminders?ir_appliance_id=box');
  assert.deepEqual(await set('add'), { status: 1 });
  // Sent again with the channel's number.
  await set('add');
  // The repeated request must leave a single reminder. The reply holds the whole airing in `upid`,
  // where the request had only its id.
  assert.deepEqual(
    (await mine()).map(({ upid }: { upid: Airing }) => upid._id),
    [upid],
  );
  // Six minutes before the start nothing may have been sent; two minutes later, at four minutes
  // before, exactly one notification must exist.
  await advanceClock(starttime - Date.now() - 6 * minute);
  assert.equal((await notices()).length, 0);
  await advanceClock(2 * minute);
  const [notice, ...others] = await notices();
  assert.equal(others.length, 0);
  assert.equal(notice!.type, 'REMINDER');
  const expected = { upid, programid, codes, channelno: '101', wd_id: 'a4cf12000009' };
  assert.partialDeepStrictEqual(notice!.data.reminder, expected);

  // Clears the notification from the first half, which would otherwise be counted at the end.
  await sim('reset', {});
  await set('add');
  await set('remove');
  assert.deepEqual(await mine(), []);
  // Moves right up to the start, past the moment at which the reminder would have fired.
  await advanceClock(starttime - Date.now());
  assert.equal((await notices()).length, 0);
});

test('a set-top box switches channels by their digits and makes recordings', async () => {
  const tune = (body: object) => callCloud('deviceevents/switch_to_channel', body);
  // `plain` keeps the blaster and the signal format, which the later requests reuse with other
  // codes.
  const { list, ...plain } = await getDigitCodes('set-top-box', '105');
  await tune({ ...plain, codes: list.join() });
  assert.equal((await getSetTopBox()).channel, 105);
  // A second number right after the first must not be appended to it.
  const next = await getDigitCodes('set-top-box', '77');
  await callGuide('watch_now', { ...plain, codes: next.list.join() });
  assert.equal((await getSetTopBox()).channel, 77);

  // This first key table has the named keys for recording as well as the digits.
  const record = (await world()).codesets.find(({ _id }) => _id === 'codeset-set-top-box')!
    .keys[0]!;
  const at = (minutes: number) => new Date(Date.now() + minutes * minute).toISOString();
  const recording = {
    ...plain,
    homeId: 'lake-house',
    program_id: 'quiz',
    starttime: at(10),
    endtime: at(40),
    start_codeset: [...list, record.RECORD].join(),
    end_codeset: record.STOP,
  };
  // The start codes dial 105 before RECORD, so the box has to leave channel 77 by itself when the
  // recording begins.
  await callGuide('record', recording);
  // One minute after the start at minute 10; the next step reaches minute 41, one minute after the
  // end.
  await advanceClock(11 * minute);
  assert.partialDeepStrictEqual(await getSetTopBox(), { channel: 105, recording: true });
  await advanceClock(30 * minute);
  assert.equal((await getSetTopBox()).recording, false);
});
