import type { PhoneRequestHandler, Phones } from '../phone.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device, World } from '../world.ts';
import { macOf } from './config.ts';
import { isLock } from './lock.ts';
import { hearLine } from './lock-session.ts';
import type { Link } from './lock-session.ts';
import { typeOf } from './types.ts';

/** What the cloud has a phone say to a Bluetooth device, which then tells its secret. */
export const wordFor = ({ cs }: Device) => deriveSecret('encrypted', cs);

const [information, serial] = ['180a', '7b1e0001'];
const offered = [
  { service: information, characteristic: '2a29', properties: ['Read'] },
  { service: serial, characteristic: '7b1e0002', properties: ['Notify'] },
  { service: serial, characteristic: '7b1e0003', properties: ['WriteWithoutResponse', 'Notify'] },
];
/** What fits into one notification. */
const partLength = 20;
/** What a lock needs to think. */
const thoughtMs = 100;

/** An iPhone knows devices by names of its own. */
const ownName = (device: Device) => `peripheral-${device.wd_id}`;
/** Those of outside platforms speak with their SDKs alone. */
const ownDevices = ({ devices }: World) =>
  devices.filter(
    ({ bluetooth, device_type }) => bluetooth && !typeOf(device_type).third_party_device_type,
  );
const deviceOf = (world: World, id: unknown) =>
  ownDevices(world).find((device) => [macOf(device), ownName(device)].includes(String(id)));

/** Ends the link between a device and a phone, which notices it. */
export function hangUp(phones: Phones, device: Device) {
  const { link } = device;
  letGo(device);
  if (link) phones.simulate({ phone: link.phone, 'bluetooth-dropped': { id: link.id } });
}

function letGo(device: Device) {
  delete device.link;
  delete device.inside?.session;
}

function say(phones: Phones, { link }: Device, record: object) {
  const line = Buffer.from(`${JSON.stringify(record)}\n`);
  for (let at = 0; at < line.length; at += partLength) {
    const bytes = [...line.subarray(at, at + partLength)];
    phones.simulate({ phone: link?.phone, 'bluetooth-heard': { id: link?.id, bytes } });
  }
}

/** What is said later reaches the phone only while it is the same connection. */
function linkOf({ clock }: Platform, phones: Phones, device: Device): Link {
  const { link } = device;
  const soon = (work: () => void) =>
    void clock.runAt(clock.now() + thoughtMs, () => device.link === link && work());
  return {
    say: (record) => soon(() => say(phones, device, record)),
    drop: () => soon(() => hangUp(phones, device)),
  };
}

/** What the phone's Bluetooth meets around it. */
export const bluetoothAnswers: Record<string, PhoneRequestHandler> = {
  'bluetooth-scan': ({ world }) =>
    ownDevices(world).map((device) => ({
      id: ownName(device),
      data: [0xde, 0xb0, ...Buffer.from(device.wd_id, 'hex')],
    })),
  'bluetooth-connect'({ world }, { phone, peripheral }) {
    const device = deviceOf(world, peripheral);
    // Nothing answers for a device that is not there.
    if (device?.bluetooth !== true) return new Promise(() => undefined);
    letGo(device);
    device.link = { phone: String(phone), id: String(peripheral) };
    return offered;
  },
  'bluetooth-packets'({ world }, { peripheral, bytes }) {
    const link = deviceOf(world, peripheral)?.link;
    if (link) link.packet = Number(bytes);
    return true;
  },
  'bluetooth-disconnect'({ world }, { phone, peripheral }) {
    const device = deviceOf(world, peripheral);
    if (device && device.link?.phone === phone) letGo(device);
    return true;
  },
  'bluetooth-write'(platform, { phone, peripheral, bytes }, phones) {
    const device = deviceOf(platform.world, peripheral);
    if (!device?.link || device.link.phone !== phone) return true;
    const { packet = partLength } = device.link;
    // What does not fit into a packet is lost.
    const line = Buffer.from(bytes as number[]).toString('latin1', 0, packet);
    // It tells nobody its secret while it belongs to a home.
    if (!device.home && line === `${wordFor(device)}\n`) say(phones, device, { cs: device.cs });
    if (device.home && isLock(device) && line.endsWith('\n'))
      hearLine(platform, device, line, linkOf(platform, phones, device));
    return true;
  },
};
