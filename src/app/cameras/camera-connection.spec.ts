import { CameraConnection, validateConnection, emptyConnection } from './camera-connection';
import { createSetupPayload } from './setup-payload';
import { CAMERAS } from './supported-cameras';

const typed: CameraConnection = {
  ...emptyConnection,
  ip: ['10', '0', '0', '9'],
  port: '554',
  user: 'eve',
  password: 'secret',
};

it.each<[Partial<CameraConnection>, fault: string | undefined]>([
  [{}, undefined],
  [{ ip: ['10', '', '0', '9'] }, 'CameraConnection.invalidIp'],
  [{ ip: ['10', 'x', '0', '9'] }, 'CameraConnection.invalidIp'],
  [{ port: '' }, 'CameraConnection.invalidPort'],
  [{ port: '5e2' }, 'CameraConnection.invalidPort'],
  [{ password: '' }, 'CameraConnection.invalidCredentials'],
])('a connection with %o: %s', (change, fault) =>
  expect(validateConnection({ ...typed, ...change })?.[0]).toBe(fault),
);

it('tells the cloud of ways from outside only where there is one', () => {
  const [brand] = CAMERAS;
  const [model] = brand!.models;
  const connection = { ...typed, onlinePort: '5540' };
  const home = {
    camera_type: 1,
    connectivity_type: 2,
    meta: {
      brand: 'HIKVISION',
      model: 'EXIR FIXED DOME Network Camera',
      model_number: 'DS-2CD2121G0-IW',
    },
    protocol: 'rtsp',
    url: '10.0.0.9',
    udp_offline_port: 554,
    http_offline_port: 80,
    udp_auth_username: 'eve',
    udp_auth_password: 'secret',
  };
  expect(createSetupPayload(brand!, model!, connection, undefined)).toEqual(home);
  expect(createSetupPayload(brand!, model!, connection, { paired_device: 'plug' })).toEqual({
    ...home,
    connectivity_type: 3,
    use_online: true,
    udp_online_port: 5540,
    http_online_port: 80,
    paired_device: 'plug',
  });
});
