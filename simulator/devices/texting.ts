import type { World } from '../world.ts';

/** A device with a telephone reads the text messages that it gets: whoever knows its PIN says whom it obeys. */
export function readText({ devices }: World, number: unknown, text: unknown) {
  const device = devices.find(({ phone_number }) => phone_number && phone_number === number);
  const [word, pin, user = ''] = String(text).split(' ');
  if (!device || pin !== device.device_pin) return;
  const { sms_users = [] } = device;
  const others = sms_users.filter((one) => one !== user);
  if (word === 'ADD') device.sms_users = [...others, user];
  if (word === 'DEL') device.sms_users = others;
}
