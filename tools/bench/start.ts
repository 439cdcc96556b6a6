import { gzipSync } from 'node:zlib';
import type { Phone } from './phone.ts';

const loaded = (phone: Phone) => phone.page.evaluate(() => watcher.loaded);

export async function firstStart(phone: Phone) {
  const scripts: Promise<number>[] = [];
  phone.context.on('response', (response) => {
    if ((response.headers()['content-type'] ?? '').includes('javascript'))
      scripts.push(response.body().then((body) => gzipSync(body).length));
  });
  await phone.open('/login', 'input[autocomplete=username]');
  const signInMs = await loaded(phone);
  await phone.page.getByRole('textbox', { name: 'Email/Phone' }).pressSequentially('a');
  await phone.page.waitForLoadState('networkidle');
  const bytes = (await Promise.all(scripts)).reduce((sum, size) => sum + size, 0);
  return { signIn: [signInMs], scripts: [bytes / 1000] };
}

export async function startWithoutCloud(phone: Phone) {
  await phone.enter();
  await phone.rest();
  await phone.platform.post('power', { cloud: false });
  await phone.open('/app/rooms', 'rooms-room-tile .name');
  return { cachedStart: [await loaded(phone)] };
}
