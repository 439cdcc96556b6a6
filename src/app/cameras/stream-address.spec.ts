import { Camera } from '../core/model/camera';
import { makeCameraUrl, pingCamera } from './stream-address';

const urls: [user: string | undefined, password: string | undefined, url: string][] = [
  ['eve', 'p@ss:w/rd', 'rtsp://eve:p%40ss%3Aw%2Frd@10.0.0.9:554'],
  ['', 'secret', 'rtsp://:secret@10.0.0.9:554'],
  [undefined, undefined, 'rtsp://10.0.0.9:554'],
];
it.each(urls)('user %s with password %s: %s', (user, password, url) =>
  expect(makeCameraUrl('rtsp', '10.0.0.9', 554, user, password)).toBe(url),
);

const [online, offline, both] = [1, 2, 3];
const [inside, outside] = ['rtsp://10.0.0.9:554', 'rtsp://203.0.113.7:5540'];
const paired_device = { _id: 'plug', p_ip: '203.0.113.7' };
const never = new Promise<boolean>(() => undefined);

it.each<[string, Partial<Camera>, open: Record<string, boolean | typeof never>, found: unknown]>([
  ['at home only', { connectivity_type: offline }, {}, inside],
  ['from outside only', { connectivity_type: online, paired_device }, {}, outside],
  [
    'from outside, nobody knows where',
    { connectivity_type: online, paired_device: { _id: 'plug' } },
    {},
    undefined,
  ],
  ['both, at home', { connectivity_type: both, paired_device }, { '10.0.0.9': true }, inside],
  [
    'both, the home network silent',
    { connectivity_type: both, paired_device },
    { '10.0.0.9': never, '203.0.113.7': true },
    outside,
  ],
  [
    'both, but outside is switched off',
    { connectivity_type: both, paired_device, use_online: false },
    { '203.0.113.7': true },
    inside,
  ],
  [
    'at home, and since from outside',
    { connectivity_type: offline, paired_device, use_online: true },
    { '203.0.113.7': true },
    outside,
  ],
  ['both, off', { connectivity_type: both, paired_device }, {}, undefined],
  ['nobody knows how', {}, { '10.0.0.9': true }, 'CameraStream.error'],
  [
    'the device that led there deleted',
    { connectivity_type: online, paired_device: null },
    { '10.0.0.9': true },
    'CameraStream.unpaired',
  ],
  ['both, but no device leads there', { connectivity_type: both, paired_device: null }, {}, inside],
])('a camera reached %s', async (_, record, open, found) => {
  const address = { protocol: 'rtsp', url: '10.0.0.9', udp_offline_port: 554 };
  const camera = { ...address, udp_online_port: 5540, ...record } as Camera;
  const outcome = pingCamera(camera, async (host) => open[host] ?? false);
  expect(await outcome.catch((reason: unknown) => reason)).toBe(found);
});
