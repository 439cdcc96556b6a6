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
  route = '',
): string {
  const secret = `${encodeURIComponent(user)}:${encodeURIComponent(password)}@`;
  return `${protocol}://${user || password ? secret : ''}${host}:${port}${route}`;
}

/** Whether a camera that is reached at home is reached from outside, too. */
export const isUsedOnline = ({ use_online, connectivity_type }: Camera): boolean =>
  use_online ?? connectivity_type === BOTH;

/**
 * The address of a camera's stream, undefined when it cannot be reached. Rejects with the dictionary
 * key of what is wrong with its record.
 */
export async function pingCamera(
  camera: Camera,
  accepts: (host: string, port: number) => Promise<boolean>,
): Promise<string | undefined> {
  const { connectivity_type = 0, paired_device, protocol } = camera;
  const inside = { host: camera.url, port: camera.udp_offline_port };
  const outside = { host: paired_device?.p_ip ?? '', port: camera.udp_online_port ?? 0 };
  const atHome = isUsedOnline(camera) ? [inside, outside] : [inside];
  const ways = { [ONLINE]: [outside], [OFFLINE]: atHome, [BOTH]: atHome };
  // Without a device that leads there from outside, a camera is still reached at home.
  const known = ways[connectivity_type]?.filter(({ host }) => host);
  if (!known) throw 'CameraStream.error';
  if (connectivity_type === ONLINE && !paired_device) throw 'CameraStream.unpaired';

  // Where there is no choice, the player finds out soonest whether the camera is there.
  const way = known.length > 1 ? await firstOpen(known, accepts) : known[0];
  const { udp_auth_username: user, udp_auth_password: password } = camera;
  return way && makeCameraUrl(protocol, way.host, way.port, user, password);
}

function firstOpen<Way extends { host: string; port: number }>(
  ways: Way[],
  accepts: (host: string, port: number) => Promise<boolean>,
): Promise<Way | undefined> {
  const { promise, resolve } = Promise.withResolvers<Way | undefined>();
  setTimeout(resolve, timeoutMs);
  const tests = ways.map(async (way) => {
    if (await accepts(way.host, way.port)) resolve(way);
  });
  void Promise.allSettled(tests).then(() => resolve(undefined));
  return promise;
}
