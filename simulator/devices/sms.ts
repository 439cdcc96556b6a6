import type { World } from '../world.ts';

/** A device with a telephone reads the text messages that it gets: whoever knows its PIN says whom it obeys. */
export function receiveSms({ devices }: World, number: unknown, text: unknown) {
  const device = devices.find(({ phone_number }) => phone_number && phone_number === number);
  const [command, pin, user = ''] = String(text).split(' ');
  if (!device || pin !== device.device_pin) return;
  const { sms_users = [] } = device;
  const others = sms_users.filter((one) => one !== user);
  if (command === 'ADD') device.sms_users = [...others, user];
  if (command === 'DEL') device.sms_users = others;
}
