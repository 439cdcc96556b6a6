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

const online = 1;
const offline = 2;
const both = 3;
const lanUrl = 'rtsp://10.0.0.9:554';
const onlineUrl = 'rtsp://203.0.113.7:5540';
const paired_device = { _id: 'plug', p_ip: '203.0.113.7' };
const never = new Promise<boolean>(() => undefined);

it.each<[string, Partial<Camera>, open: Record<string, boolean | typeof never>, result: unknown]>([
  ['on the LAN only', { connectivity_type: offline }, {}, lanUrl],
  ['online only', { connectivity_type: online, paired_device }, {}, onlineUrl],
  [
    'online, but without a public address',
    { connectivity_type: online, paired_device: { _id: 'plug' } },
    {},
    undefined,
  ],
  [
    'both ways, on the LAN',
    { connectivity_type: both, paired_device },
    { '10.0.0.9': true },
    lanUrl,
  ],
  [
    'both ways, while the LAN does not respond',
    { connectivity_type: both, paired_device },
    { '10.0.0.9': never, '203.0.113.7': true },
    onlineUrl,
  ],
  [
    'both ways, with online access switched off',
    { connectivity_type: both, paired_device, use_online: false },
    { '203.0.113.7': true },
    lanUrl,
  ],
  [
    'on the LAN, with online access added later',
    { connectivity_type: offline, paired_device, use_online: true },
    { '203.0.113.7': true },
    onlineUrl,
  ],
  ['both ways, while it is off', { connectivity_type: both, paired_device }, {}, undefined],
  ['in an unknown way', {}, { '10.0.0.9': true }, 'CameraStream.error'],
  [
    'online, after the paired device was deleted',
    { connectivity_type: online, paired_device: null },
    { '10.0.0.9': true },
    'CameraStream.unpaired',
  ],
  [
    'both ways, but without a paired device',
    { connectivity_type: both, paired_device: null },
    {},
    lanUrl,
  ],
])('a camera reached %s', async (_, record, open, result) => {
  const address = { protocol: 'rtsp', url: '10.0.0.9', udp_offline_port: 554 };
  const camera = { ...address, udp_online_port: 5540, ...record } as Camera;
  const outcome = pingCamera(camera, async (host) => open[host] ?? false);
  expect(await outcome.catch((reason: unknown) => reason)).toBe(result);
});
