import { Camera } from '../core/model/camera';

/** How a camera is reached, as the user types it. */
export interface Connection {
  /** The four parts of its address on the home network. */
  ip: string[];
  port: string;
  httpPort: string;
  user: string;
  password: string;
  /** From outside. */
  onlinePort: string;
  onlineHttpPort: string;
}

export const newConnection: Connection = {
  ip: ['', '', '', ''],
  port: '',
  httpPort: '80',
  user: '',
  password: '',
  onlinePort: '',
  onlineHttpPort: '80',
};

export function connectionOf(camera: Camera): Connection {
  const parts = (camera.url ?? '').split('.');
  return {
    ip: newConnection.ip.map((_, at) => parts[at] ?? ''),
    port: String(camera.udp_offline_port ?? ''),
    httpPort: String(camera.http_offline_port ?? ''),
    user: camera.udp_auth_username ?? '',
    password: camera.udp_auth_password ?? '',
    onlinePort: String(camera.udp_online_port ?? ''),
    onlineHttpPort: String(camera.http_online_port ?? ''),
  };
}

const numberIn = (text: string) => (/^\d+$/.test(text.trim()) ? Number(text) : undefined);

export const hostOf = ({ ip }: Connection) => ip.map(numberIn).join('.');
export const hasAddress = ({ ip, port }: Connection) => ip.every(Boolean) && !!port;

/** Head and text, as dictionary keys, of what keeps the camera from being reached. */
export function faultIn({ ip, port, user, password }: Connection): [string, string] | undefined {
  if (ip.some((part) => (numberIn(part) ?? 256) > 255))
    return ['CameraConnection.invalidIp', 'CameraConnection.invalidIpText'];
  if (!numberIn(port)) return ['CameraConnection.invalidPort', 'CameraConnection.invalidPortText'];
  if (!user || !password)
    return ['CameraConnection.invalidCredentials', 'CameraConnection.invalidCredentialsText'];
  return undefined;
}

export const offlineFields = (connection: Connection) => ({
  url: hostOf(connection),
  udp_offline_port: Number(connection.port),
  http_offline_port: numberIn(connection.httpPort),
  udp_auth_username: connection.user,
  udp_auth_password: connection.password,
});

export const onlineFields = ({ onlinePort, onlineHttpPort }: Connection) => ({
  udp_online_port: numberIn(onlinePort),
  http_online_port: numberIn(onlineHttpPort),
});
