import type { World } from '../world.ts';

/** Adds or removes an authorised phone number if the message contains the device's PIN. */
export function receiveSms({ devices }: World, number: unknown, text: unknown) {
  const device = devices.find(({ phone_number }) => phone_number && phone_number === number);
  const [command, pin, user = ''] = String(text).split(' ');
  if (!device || pin !== device.device_pin) return;
  const { sms_users = [] } = device;
  const others = sms_users.filter((one) => one !== user);
  if (command === 'ADD') device.sms_users = [...others, user];
  if (command === 'DEL') device.sms_users = others;
}
