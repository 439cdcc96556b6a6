/*
 * Measures the application with many devices: opening a full room, and a paced stream of reports
 * during a scroll. Both reset the simulator before signing in, so that the application loads the
 * home of the wanted size. After the storm, the simulator's state is compared with what the page
 * shows.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { BenchPhone } from './bench-phone.ts';

/** Opens a room of sixty switches for the first time after a start. */
export async function measureFullRoom(phone: BenchPhone) {
  await phone.platform.post('reset', { devices: 112 });
  await phone.signIn('Living Room');
  // A new page has no room rendered yet, while the session stays in the browser context.
  await phone.open('/app/rooms');
  await phone.tile('Living Room').waitFor();
  await phone.wait();
  const { at, touched } = await phone.measurePaint(
    'page-switches-in-room ui-live-switch-tile .name',
    await phone.prepareTap(phone.roomButton('Living Room')),
  );
  return { room: [at - touched] };
}

/** Sends two hundred reports within a second while a room is scrolled, in a home of 500 devices. */
export async function measureReportStorm(phone: BenchPhone) {
  await phone.platform.post('reset', { devices: 500 });
  await phone.signIn('Living Room');
  await phone.wait(5000);
  const { devices } = await phone.platform.world();
  const boards = devices.filter(({ device_name }) => device_name.startsWith('Board'));
  await phone.page.evaluate(() => watcher.reset());

  const scrolled = phone.devtools.send('Input.synthesizeScrollGesture', {
    x: 200,
    y: 600,
    yDistance: -3000,
    speed: 1500,
    gestureSourceType: 'touch',
  });
  const start = Date.now();
  const sent = [];
  for (let n = 0; n < 200; n += 10) {
    const reports = Array.from({ length: 10 }, (_, index) => {
      // The three lowest bits of the report's number become the outputs: number 6 gives [0, 1, 1].
      const relays = [n + index, (n + index) >> 1, (n + index) >> 2].map((bits) => bits & 1);
      return { device: boards[(n + index) % boards.length]!.wd_id, payload: { relays } };
    });
    sent.push(phone.platform.post('report', reports));
    // Batch n is followed by a pause until 5 * n ms after the start, so the twentieth, with n =
    // 190, ends at about 950 ms. A late batch gets no pause.
    await sleep(Math.max(0, start + 5 * n - Date.now()));
  }
  await Promise.all(sent);
  const tookMs = Date.now() - start;
  // Slower sending would spread the load and make the figures look better than they are.
  if (tookMs > 1500)
    throw new Error(`This machine is too slow: sending the reports took ${tookMs} ms`);
  await scrolled;
  await phone.wait(2000);
  const longTasks = await phone.page.evaluate(() => watcher.longTasks);
  return { stormTask: [Math.max(0, ...longTasks)], lost: [await countWrongOutputs(phone)] };
}

/** Counts outputs that are shown wrongly, in the open room and in the rooms' counters. */
async function countWrongOutputs({ back, page, platform, wait }: BenchPhone) {
  const { devices, rooms } = await platform.world();
  const isOn = new Map(
    devices.flatMap(({ switch_appliances, state }) =>
      switch_appliances.map(({ name }, index) => [name, !!state.switch?.relays[index]]),
    ),
  );
  const tiles = await page
    .locator('page-switches-in-room ui-live-switch-tile .tile')
    .evaluateAll((all) => all.map((tile) => [tile.ariaLabel!, tile.matches('.lit')] as const));
  // The tiles have to be read before `back` leaves the room.
  let wrongCount = tiles.filter(([name, lit]) => isOn.get(name) !== lit).length;
  await back();
  await wait();
  for (const { _id, name, home } of rooms) {
    if (home !== 'lake-house') continue;
    // Boards without a switch state add no outputs.
    const relays = devices.flatMap(
      ({ room, state }) => (room === _id && state.switch?.relays) || [],
    );
    const shown = await page
      .getByRole('group', { name, exact: true })
      .locator('.ring b')
      .innerText();
    // A counter that shows 3 while 5 outputs are on adds 2.
    wrongCount += Math.abs(Number(shown) - relays.filter(Boolean).length);
  }
  return wrongCount;
}
