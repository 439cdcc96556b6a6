/*
 * Converts between the connection form, which holds only texts, and the numeric fields of a stored
 * camera. toConnection fills the form from a camera; after validateConnection has found no error,
 * toOfflineFields and toOnlineFields turn the texts back into fields to send.
 */
import { Camera } from '../core/model/camera';

/** How a camera is reached, as entered by the user. */
export interface CameraConnection {
  /** The four parts of the IPv4 address on the LAN. */
  ip: string[];
  port: string;
  httpPort: string;
  user: string;
  password: string;
  /** For access from the internet. */
  onlinePort: string;
  onlineHttpPort: string;
}

export const emptyConnection: CameraConnection = {
  ip: ['', '', '', ''],
  port: '',
  httpPort: '80',
  user: '',
  password: '',
  onlinePort: '',
  onlineHttpPort: '80',
};

/**
 * Missing values become empty texts, not the defaults of emptyConnection. The address is cut or
 * padded to four parts, so '10.0.0' gives '10', '0', '0' and ''.
 */
export function toConnection(camera: Camera): CameraConnection {
  const parts = (camera.url ?? '').split('.');
  return {
    ip: emptyConnection.ip.map((_, index) => parts[index] ?? ''),
    port: String(camera.udp_offline_port ?? ''),
    httpPort: String(camera.http_offline_port ?? ''),
    user: camera.udp_auth_username ?? '',
    password: camera.udp_auth_password ?? '',
    onlinePort: String(camera.udp_online_port ?? ''),
    onlineHttpPort: String(camera.http_online_port ?? ''),
  };
}

/**
 * Accepts digits only, with spaces around them. An empty text gives undefined, where Number alone
 * would give 0.
 */
const parseNumber = (text: string) => (/^\d+$/.test(text.trim()) ? Number(text) : undefined);

/**
 * A part that is no number becomes empty, as join does with undefined, so validate first.
 */
export const toHost = ({ ip }: CameraConnection) => ip.map(parseNumber).join('.');
export const hasAddress = ({ ip, port }: CameraConnection) => ip.every(Boolean) && !!port;

/** Heading and text of the first error, as translation keys. */
export function validateConnection({
  ip,
  port,
  user,
  password,
}: CameraConnection): [string, string] | undefined {
  // 256 stands in for a part that is no number, so one comparison rejects both 'x' and '300'.
  if (ip.some((part) => (parseNumber(part) ?? 256) > 255))
    return ['CameraConnection.invalidIp', 'CameraConnection.invalidIpText'];
  // Rejects port 0 too, since 0 is falsy.
  if (!parseNumber(port))
    return ['CameraConnection.invalidPort', 'CameraConnection.invalidPortText'];
  if (!user || !password)
    return ['CameraConnection.invalidCredentials', 'CameraConnection.invalidCredentialsText'];
  return undefined;
}

/**
 * Expects a validated connection. Only the HTTP port may still be unreadable here, and then it is
 * undefined.
 */
export const toOfflineFields = (connection: CameraConnection) => ({
  url: toHost(connection),
  udp_offline_port: Number(connection.port),
  http_offline_port: parseNumber(connection.httpPort),
  udp_auth_username: connection.user,
  udp_auth_password: connection.password,
});

export const toOnlineFields = ({ onlinePort, onlineHttpPort }: CameraConnection) => ({
  udp_online_port: parseNumber(onlinePort),
  http_online_port: parseNumber(onlineHttpPort),
});
