import { createCipheriv, randomBytes } from 'node:crypto';
import { getDeviceType } from './device-types.ts';
import type { Device } from '../world.ts';

/** The home that a device speaks to; a new one is configured for it before it is registered there. */
export const getHomeId = ({ home, device_config }: Device) =>
  home || String(device_config.homeId ?? '');

const fillTopics = (templates: string, device: Device) =>
  templates
    .replaceAll('DEVICE_ID', device.wd_id)
    .replaceAll('HOME_ID', getHomeId(device))
    .split(',');

/** Where a device answers: its own topic when its type has one, else the one that its home listens to. */
export const getReportTopic = (device: Device) =>
  fillTopics(
    getDeviceType(device.device_type).subscription_topic || 'WU/DEVICE_ID/HOME_ID/ping/get',
    device,
  )[0]!;

/** Where a device listens for pings. */
export const getPingTopics = (device: Device) =>
  fillTopics(
    getDeviceType(device.device_type).publish_topic || 'WU/DEVICE_ID/HOME_ID/ping/set',
    device,
  );

/** A record as the device sends it: plain JSON, or encrypted with its key and padded with zero bytes. */
export function encodeReport({ encryptKey }: Device, record: unknown): string {
  const text = JSON.stringify(record);
  if (!encryptKey) return text;
  const key = Buffer.from(encryptKey, 'hex');
  const iv = randomBytes(16);
  const cipher = createCipheriv(`aes-${key.length * 8}-cbc`, key, iv).setAutoPadding(false);
  const plain = Buffer.from(text);
  const padded = Buffer.concat([plain, Buffer.alloc((16 - (plain.length % 16)) % 16)]);
  return JSON.stringify({
    payload: Buffer.concat([cipher.update(padded), cipher.final()]).toString('base64'),
    meta: iv.toString('base64'),
  });
}
