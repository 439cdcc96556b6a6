import { gzipSync } from 'node:zlib';
import type { Phone } from './phone.ts';

const loaded = (phone: Phone) => phone.page.evaluate(() => watcher.loaded);

export async function firstStart(phone: Phone) {
  const scripts: string[] = [];
  phone.context.on('response', (response) => {
    if (response.headers()['content-type']?.includes('javascript')) scripts.push(response.url());
  });
  await phone.open('/login', 'input[autocomplete=username]');
  const signInMs = await loaded(phone);
  const field = phone.page.getByRole('textbox', { name: 'Email/Phone' });
  await field.pressSequentially('asha');
  if ((await field.inputValue()) !== 'asha')
    throw new Error('The field does not take what is typed');
  await phone.page.waitForLoadState('networkidle');
  const sizes = scripts.map(async (url) => gzipSync(await (await fetch(url)).bytes()).length);
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  return { signIn: [signInMs], scripts: [bytes / 1000] };
}

export async function startWithoutCloud(phone: Phone) {
  await phone.enter();
  await phone.rest();
  await phone.platform.post('power', { cloud: false });
  await phone.open('/app/rooms', 'rooms-room-tile .name');
  return { cachedStart: [await loaded(phone)] };
}
