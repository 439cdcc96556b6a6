import { Camera } from '../core/model/camera';
import { CAMERA_CONNECTIVITY_TYPES } from './supported-cameras';

const { ONLINE, OFFLINE, BOTH } = CAMERA_CONNECTIVITY_TYPES;
const timeoutMs = 10_000;

/** User name and password are URL-encoded. */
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

/** Whether a camera on the LAN can also be reached from the internet. */
export const usesOnline = ({ use_online, connectivity_type }: Camera): boolean =>
  use_online ?? connectivity_type === BOTH;

/**
 * Resolves to the stream's URL, or to undefined if the camera is unreachable. Rejects with a
 * translation key if its record is invalid.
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
  // Without a paired device, a camera can still be reached on the LAN.
  const addresses = addressesByType[connectivity_type]?.filter(({ host }) => host);
  if (!addresses) throw 'CameraStream.error';
  if (connectivity_type === ONLINE && !paired_device) throw 'CameraStream.unpaired';

  // With a single address, the player finds out soonest whether it works.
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
