/*
 * Measures how the JavaScript heap grows through repeated navigation, either into pages and back
 * or across the tabs. Both compare two readings of `measureHeap` within one page, since a reload
 * would discard what has piled up.
 */
import type { BenchPhone } from './bench-phone.ts';

/**
 * Collects garbage before reading, so that the result in bytes covers what is still referenced and
 * not what merely awaits collection.
 */
export async function measureHeap({ devtools }: BenchPhone) {
  for (let round = 0; round < 3; round++) await devtools.send('HeapProfiler.collectGarbage');
  return (await devtools.send('Runtime.getHeapUsage')).usedSize;
}

/** Opens a room and the settings of one of its switches, then goes back. */
async function visitTwoPages(phone: BenchPhone) {
  const { page } = phone;
  await phone.roomButton('Living Room').tap();
  await phone.tile('Fan').getByRole('button', { name: 'Settings' }).tap();
  await page.locator('page-switch-stats').waitFor();
  await phone.back();
  // Waiting until the page has left the document keeps the next step from acting on a
  // half-finished transition.
  await page.locator('page-switch-stats').waitFor({ state: 'detached' });
  await phone.back();
  await page.locator('page-switches-in-room').waitFor({ state: 'detached' });
}

/**
 * Twenty warm-up pages fill lazy code and caches before the first reading. The result is growth in
 * percent: 50 MB before and 55 MB after give 10.
 */
export async function measurePageMemory(phone: BenchPhone) {
  // Page transitions have no influence on memory.
  await phone.page.emulateMedia({ reducedMotion: 'reduce' });
  await phone.signIn();
  for (let pages = 0; pages < 20; pages += 2) await visitTwoPages(phone);
  const before = await measureHeap(phone);
  for (let pages = 0; pages < 200; pages += 2) await visitTwoPages(phone);
  return { heap: [(100 * (await measureHeap(phone))) / before - 100] };
}

/** Opens all five tabs again and again. */
export async function measureTabMemory(phone: BenchPhone) {
  await phone.page.emulateMedia({ reducedMotion: 'reduce' });
  await phone.signIn();
  await phone.openTab('Home');
  await phone.wait(3000);
  const start = await measureHeap(phone);
  for (let round = 0; round < 20; round++)
    for (const name of ['Devices', 'Scenes', 'Remotes', 'Settings', 'Home']) {
      await phone.openTab(name);
      await phone.wait(150);
    }
  return { heapStart: [start / 1e6], heapTabs: [(await measureHeap(phone)) / 1e6] };
}
