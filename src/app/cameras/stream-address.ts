import { Camera } from '../core/model/camera';
import { CAMERA_CONNECTIVITY_TYPES } from './supported-cameras';

const { ONLINE, OFFLINE, BOTH } = CAMERA_CONNECTIVITY_TYPES;
const timeoutMs = 10_000;

/** User name and password are escaped, so that no sign in them ends them early. */
export function makeCameraUrl(
  protocol: string,
  host: string,
  port: number | string,
  user = '',
  password = '',
  path = '',
): string {
  const credentials = `${encodeURIComponent(user)}:${encodeURIComponent(password)}@`;
  return `${protocol}://${user || password ? credentials : ''}${host}:${port}${path}`;
}

/** Whether a camera that is reached at home is reached from outside, too. */
export const usesOnline = ({ use_online, connectivity_type }: Camera): boolean =>
  use_online ?? connectivity_type === BOTH;

/**
 * The address of a camera's stream, undefined when it cannot be reached. Rejects with the dictionary
 * key of what is wrong with its record.
 */
export async function pingCamera(
  camera: Camera,
  canConnect: (host: string, port: number) => Promise<boolean>,
): Promise<string | undefined> {
  const { connectivity_type = 0, paired_device, protocol } = camera;
  const lanAddress = { host: camera.url, port: camera.udp_offline_port };
  const onlineAddress = { host: paired_device?.p_ip ?? '', port: camera.udp_online_port ?? 0 };
  const lanFirst = usesOnline(camera) ? [lanAddress, onlineAddress] : [lanAddress];
  const addressesByType = { [ONLINE]: [onlineAddress], [OFFLINE]: lanFirst, [BOTH]: lanFirst };
  // Without a device that leads there from outside, a camera is still reached at home.
  const addresses = addressesByType[connectivity_type]?.filter(({ host }) => host);
  if (!addresses) throw 'CameraStream.error';
  if (connectivity_type === ONLINE && !paired_device) throw 'CameraStream.unpaired';

  // Where there is no choice, the player finds out soonest whether the camera is there.
  const address = addresses.length > 1 ? await findFirstOpen(addresses, canConnect) : addresses[0];
  const { udp_auth_username: user, udp_auth_password: password } = camera;
  return address && makeCameraUrl(protocol, address.host, address.port, user, password);
}

function findFirstOpen<Address extends { host: string; port: number }>(
  addresses: Address[],
  canConnect: (host: string, port: number) => Promise<boolean>,
): Promise<Address | undefined> {
  const { promise, resolve } = Promise.withResolvers<Address | undefined>();
  setTimeout(resolve, timeoutMs);
  const tests = addresses.map(async (address) => {
    if (await canConnect(address.host, address.port)) resolve(address);
  });
  void Promise.allSettled(tests).then(() => resolve(undefined));
  return promise;
}
