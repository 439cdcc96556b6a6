import type { PhoneRequestHandler, Phones } from '../phones.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device, World } from '../world.ts';
import { getMacAddress } from './settings.ts';
import { isLock } from './lock.ts';
import { receiveLine } from './lock-session.ts';
import type { LockConnection } from './lock-session.ts';
import { getDeviceType } from './device-types.ts';

/** The request that the cloud creates for the phone; the device answers it with its secret. */
export const createSecretRequest = ({ cs }: Device) => deriveSecret('encrypted', cs);

const informationService = '180a';
const serialService = '7b1e0001';
const gattCharacteristics = [
  { service: informationService, characteristic: '2a29', properties: ['Read'] },
  { service: serialService, characteristic: '7b1e0002', properties: ['Notify'] },
  {
    service: serialService,
    characteristic: '7b1e0003',
    properties: ['WriteWithoutResponse', 'Notify'],
  },
];
/** The maximum size of a notification. */
const maxNotificationBytes = 20;
/** How long a lock takes to answer. */
const answerDelayMs = 100;

/** iPhones identify peripherals by an id of their own instead of the MAC address. */
const getPeripheralId = (device: Device) => `peripheral-${device.wd_id}`;
/** Third-party devices can only be reached through their SDKs. */
const findBluetoothDevices = ({ devices }: World) =>
  devices.filter(
    ({ bluetooth, device_type }) =>
      bluetooth && !getDeviceType(device_type).third_party_device_type,
  );
const findPeripheral = (world: World, id: unknown) =>
  findBluetoothDevices(world).find((device) =>
    [getMacAddress(device), getPeripheralId(device)].includes(String(id)),
  );

/** Ends a connection; the phone is notified. */
export function disconnectPhone(phones: Phones, device: Device) {
  const { link } = device;
  endConnection(device);
  if (link) phones.simulate({ phone: link.phone, 'bluetooth-dropped': { id: link.id } });
}

function endConnection(device: Device) {
  delete device.link;
  delete device.inside?.session;
}

function sendLine(phones: Phones, { link }: Device, record: object) {
  const line = Buffer.from(`${JSON.stringify(record)}\n`);
  for (let offset = 0; offset < line.length; offset += maxNotificationBytes) {
    const bytes = [...line.subarray(offset, offset + maxNotificationBytes)];
    phones.simulate({ phone: link?.phone, 'bluetooth-heard': { id: link?.id, bytes } });
  }
}

/** Drops answers if the phone has disconnected meanwhile. */
function createLockConnection({ clock }: Platform, phones: Phones, device: Device): LockConnection {
  const { link } = device;
  const runWhileConnected = (work: () => void) =>
    void clock.runAt(clock.now() + answerDelayMs, () => device.link === link && work());
  return {
    send: (record) => runWhileConnected(() => sendLine(phones, device, record)),
    drop: () => runWhileConnected(() => disconnectPhone(phones, device)),
  };
}

/** Handlers for the phone's Bluetooth requests. */
export const bluetoothHandlers: Record<string, PhoneRequestHandler> = {
  'bluetooth-scan': ({ world }) =>
    findBluetoothDevices(world).map((device) => ({
      id: getPeripheralId(device),
      data: [0xde, 0xb0, ...Buffer.from(device.wd_id, 'hex')],
    })),
  'bluetooth-connect'({ world }, { phone, peripheral }) {
    const device = findPeripheral(world, peripheral);
    // A connection attempt to an absent device never ends.
    if (device?.bluetooth !== true) return new Promise(() => undefined);
    endConnection(device);
    device.link = { phone: String(phone), id: String(peripheral) };
    return gattCharacteristics;
  },
  'bluetooth-packets'({ world }, { peripheral, bytes }) {
    const link = findPeripheral(world, peripheral)?.link;
    if (link) link.packet = Number(bytes);
    return true;
  },
  'bluetooth-disconnect'({ world }, { phone, peripheral }) {
    const device = findPeripheral(world, peripheral);
    if (device && device.link?.phone === phone) endConnection(device);
    return true;
  },
  'bluetooth-write'(platform, { phone, peripheral, bytes }, phones) {
    const device = findPeripheral(platform.world, peripheral);
    if (!device?.link || device.link.phone !== phone) return true;
    const { packet = maxNotificationBytes } = device.link;
    // Bytes beyond the packet size are lost.
    const line = Buffer.from(bytes as number[]).toString('latin1', 0, packet);
    // Only a device without a home tells its secret.
    if (!device.home && line === `${createSecretRequest(device)}\n`)
      sendLine(phones, device, { cs: device.cs });
    if (device.home && isLock(device) && line.endsWith('\n'))
      receiveLine(platform, device, line, createLockConnection(platform, phones, device));
    return true;
  },
};
