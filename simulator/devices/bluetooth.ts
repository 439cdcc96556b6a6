import type { Answer } from '../phone.ts';
import { secret } from '../world.ts';
import type { Device, World } from '../world.ts';
import { macOf } from './config.ts';

/** What the cloud has a phone say to a Bluetooth device, which then tells its secret. */
export const wordFor = ({ cs }: Device) => secret('encrypted', cs);

const [information, serial] = ['180a', '7b1e0001'];
const offered = [
  { service: information, characteristic: '2a29', properties: ['Read'] },
  { service: serial, characteristic: '7b1e0002', properties: ['Notify'] },
  { service: serial, characteristic: '7b1e0003', properties: ['WriteWithoutResponse', 'Notify'] },
];
/** What fits into one notification. */
const partLength = 20;

/** An iPhone knows devices by names of its own. */
const ownName = (device: Device) => `peripheral-${device.wd_id}`;
const deviceOf = ({ devices }: World, id: unknown) =>
  devices.find(
    (device) => device.bluetooth && [macOf(device), ownName(device)].includes(String(id)),
  );

/** What the phone's Bluetooth meets around it. */
export const bluetoothAnswers: Record<string, Answer> = {
  'bluetooth-scan': ({ world }) =>
    world.devices
      .filter(({ bluetooth }) => bluetooth)
      .map((device) => ({
        id: ownName(device),
        data: [0xde, 0xb0, ...Buffer.from(device.wd_id, 'hex')],
      })),
  'bluetooth-connect'({ world }, { peripheral }) {
    const device = deviceOf(world, peripheral);
    // Nothing answers for a device that is not there.
    return device?.bluetooth === true ? offered : new Promise(() => undefined);
  },
  'bluetooth-packets': () => true,
  'bluetooth-disconnect': () => true,
  'bluetooth-write'({ world }, { phone, peripheral: id, bytes }, phones) {
    const device = deviceOf(world, id);
    const line = Buffer.from(bytes as number[]).toString('latin1');
    // It answers nobody while it belongs to a home.
    if (!device || device.home || line !== `${wordFor(device)}\n`) return true;
    const answer = Buffer.from(`${JSON.stringify({ cs: device.cs })}\n`);
    for (let at = 0; at < answer.length; at += partLength)
      phones.happen({
        phone,
        'bluetooth-heard': { id, bytes: [...answer.subarray(at, at + partLength)] },
      });
    return true;
  },
};
