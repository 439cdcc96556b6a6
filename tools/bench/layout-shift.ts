/*
 * Adds up the layout shift of two visits, one from the login page and one with the session and
 * cache the first visit left. Each visit walks from the dashboard to a room, with pauses so that
 * late content can still move the page.
 */
import { shown } from '../../e2e/app.ts';
import type { BenchPhone } from './bench-phone.ts';

/** Visits a home's screens on a slow network, first with an empty and then with a filled cache. */
export async function measureLayoutShift(phone: BenchPhone) {
  const shifts = [];
  for (const path of ['/login', '/app/home']) {
    await phone.open(path);
    // Has to follow each `open`, which creates a new page and DevTools session. A throughput of -1
    // means no limit.
    await phone.devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 200,
      downloadThroughput: -1,
      uploadThroughput: -1,
    });
    const energy = { path: 'userdevices/new_energy_data', delayMs: 700, times: 2 };
    await phone.platform.post('fault', energy);
    if (path === '/login') await phone.platform.signIn(phone.page);
    await shown(phone.page).locator('home-counters').waitFor();
    await phone.wait(3000);
    await phone.openTab('Devices');
    await phone.tile('Living Room').waitFor();
    await phone.wait(2000);
    await phone.roomButton('Living Room').tap();
    await phone.tile('Fan').waitFor();
    await phone.wait(3000);
    shifts.push(await phone.page.evaluate(() => watcher.layoutShift));
  }
  return { moved: [shifts.reduce((sum, one) => sum + one, 0)] };
}
