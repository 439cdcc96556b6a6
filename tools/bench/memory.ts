import type { Phone } from './phone.ts';

async function heap({ devtools }: Phone) {
  for (let round = 0; round < 3; round++) await devtools.send('HeapProfiler.collectGarbage');
  return (await devtools.send('Runtime.getHeapUsage')).usedSize;
}

/** A room and the settings of one of its switches, opened and left. */
async function visitTwoPages(phone: Phone) {
  const { page } = phone;
  await phone.door('Living Room').tap();
  await phone.tile('Fan').getByRole('button', { name: 'Settings' }).tap();
  await page.locator('page-switch-stats').waitFor();
  await phone.back();
  await page.locator('page-switch-stats').waitFor({ state: 'detached' });
  await phone.back();
  await page.locator('page-switches-in-room').waitFor({ state: 'detached' });
}

export async function memory(phone: Phone) {
  // The slides between pages say nothing about memory.
  await phone.page.emulateMedia({ reducedMotion: 'reduce' });
  await phone.enter();
  for (let pages = 0; pages < 20; pages += 2) await visitTwoPages(phone);
  const before = await heap(phone);
  for (let pages = 0; pages < 200; pages += 2) await visitTwoPages(phone);
  return { heap: [(100 * (await heap(phone))) / before - 100] };
}
