/*
 * Checks the validation of entered connections and the payload built from them. Both tests start
 * from one valid connection and change only the fields that matter for the case.
 */
import { CameraConnection, validateConnection, emptyConnection } from './camera-connection';
import { createSetupPayload } from './setup-payload';
import { CAMERAS } from './supported-cameras';

/**
 * The HTTP port stays at the default of 80 from emptyConnection, which is where http_offline_port
 * in the expected payload comes from.
 */
const valid: CameraConnection = {
  ...emptyConnection,
  ip: ['10', '0', '0', '9'],
  port: '554',
  user: 'eve',
  password: 'secret',
};

// Only the heading, the first item of the error, is compared. The port '5e2' must fail although
// Number would read it as 500.
it.each<[Partial<CameraConnection>, error: string | undefined]>([
  [{}, undefined],
  [{ ip: ['10', '', '0', '9'] }, 'CameraConnection.invalidIp'],
  [{ ip: ['10', 'x', '0', '9'] }, 'CameraConnection.invalidIp'],
  [{ port: '' }, 'CameraConnection.invalidPort'],
  [{ port: '5e2' }, 'CameraConnection.invalidPort'],
  [{ password: '' }, 'CameraConnection.invalidCredentials'],
])('a connection with %o: %s', (changes, error) =>
  expect(validateConnection({ ...valid, ...changes })?.[0]).toBe(error),
);

// The same connection is sent twice: without online data its onlinePort must leave no trace, with
// it 5540 appears as a number.
it('sends the fields for online access only if there is any', () => {
  const [brand] = CAMERAS;
  const [model] = brand!.models;
  const connection = { ...valid, onlinePort: '5540' };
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
