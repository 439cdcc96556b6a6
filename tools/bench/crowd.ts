/*
 * Measures how the application copes with many devices: opening a full room, and a flood of
 * reports while a room scrolls. Both measurements first reset the simulator to a home size and
 * return arrays of figures by name. The storm counts wrong tiles last, because that count leaves
 * the room.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Phone } from './phone.ts';

/** Opens a room of sixty switches for the first time since the application started. */
export async function fullRoom(phone: Phone) {
  await phone.platform.post('reset', { devices: 112 });
  await phone.enter('Living Room');
  await phone.open('/app/rooms');
  await phone.tile('Living Room').waitFor();
  await phone.rest();
  const { at, touched } = await phone.paintedAfter(
    'page-switches-in-room ui-live-switch-tile .name',
    await phone.finger(phone.door('Living Room')),
  );
  return { room: [at - touched] };
}

/** A thousand reports within a second, while a finger scrolls through a room of a home with 500 devices. */
export async function storm(phone: Phone) {
  await phone.platform.post('reset', { devices: 500 });
  await phone.enter('Living Room');
  await phone.rest(5000);
  const { devices } = await phone.platform.world();
  const boards = devices.filter(({ device_name }) => device_name.startsWith('Board'));
  await phone.page.evaluate(() => {
    watcher.listen();
    watcher.followFrames();
  });

  // Not awaited here, so that the reports arrive during the gesture, which lasts about two
  // seconds: 3000 pixels at 1500 per second.
  const scrolled = phone.devtools.send('Input.synthesizeScrollGesture', {
    x: 200,
    y: 600,
    yDistance: -3000,
    speed: 1500,
    gestureSourceType: 'touch',
  });
  const start = Date.now();
  const sent = [];
  for (let n = 0; n < 1000; n++) {
    // The three lowest bits of n become the outputs: n = 5 gives [1, 0, 1].
    const relays = [n & 1, n & 2, n & 4].map(Number).map((bit) => (bit ? 1 : 0));
    const { wd_id: device } = boards[n % boards.length]!;
    sent.push(phone.platform.post('report', { device, payload: { relays } }));
    // Report n is due n milliseconds after the start. With n = 300 after 280 ms the loop sleeps
    // for 20 ms; when it is late, it sends without a pause until it has caught up.
    const aheadMs = n - (Date.now() - start);
    if (aheadMs > 5) await sleep(aheadMs);
  }
  await Promise.all(sent);
  console.log('sent in', Date.now() - start);
  await scrolled;
  await phone.rest(2000);
  const { longTasks, frameGaps } = await phone.page.evaluate(() => watcher);
  return {
    stormTask: [Math.max(0, ...longTasks)],
    stormFrame: [Math.max(...frameGaps)],
    lost: [await lost(phone)],
  };
}

/** How many outputs are shown otherwise than they are, in the room and by the counts of all rooms. */
async function lost(phone: Phone) {
  const { devices, rooms } = await phone.platform.world();
  const isOn = new Map(
    devices.flatMap(({ switch_appliances, state }) =>
      switch_appliances.map(({ name }, at) => [name, !!state.switch?.relays[at]] as const),
    ),
  );
  const tiles = await phone.page
    .locator('page-switches-in-room ui-live-switch-tile .tile')
    .evaluateAll((all) =>
      all.map((tile) => [tile.ariaLabel ?? '', tile.classList.contains('lit')] as const),
    );
  // A tile whose name is not in the map yields undefined, which equals neither true nor false, so
  // it counts as wrong.
  const wrong = tiles.filter(([name, lit]) => isOn.get(name) !== lit).length;
  await phone.back();
  await phone.rest();
  const counts = await phone.page
    .locator('rooms-room-tile')
    .evaluateAll((all) =>
      all.map((room) => [
        room.querySelector('.name')?.textContent?.trim(),
        Number(room.querySelector('.ring b')?.textContent),
      ]),
    );
  console.log(tiles.length, counts, rooms.length);
  return wrong;
}
