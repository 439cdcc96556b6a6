import { createCipheriv, randomBytes } from 'node:crypto';
import { getDeviceType } from './device-types.ts';
import type { Device } from '../world.ts';

/** The device's home; before its registration the one in its settings. */
export const getHomeId = ({ home, device_config }: Device) =>
  home || String(device_config.homeId ?? '');

const fillTopics = (templates: string, device: Device) =>
  templates
    .replaceAll('DEVICE_ID', device.wd_id)
    .replaceAll('HOME_ID', getHomeId(device))
    .split(',');

/** The topic of a device's reports: its type's own, or the home's. */
export const getReportTopic = (device: Device) =>
  fillTopics(
    getDeviceType(device.device_type).subscription_topic || 'WU/DEVICE_ID/HOME_ID/ping/get',
    device,
  )[0]!;

/** The topics on which a device receives pings. */
export const getPingTopics = (device: Device) =>
  fillTopics(
    getDeviceType(device.device_type).publish_topic || 'WU/DEVICE_ID/HOME_ID/ping/set',
    device,
  );

/** Encodes a report: plain JSON, or encrypted with the device's key and zero padding. */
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
