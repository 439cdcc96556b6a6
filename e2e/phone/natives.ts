import type { Phone } from './phone.ts';

export type Options = Record<string, unknown>;
/** A plugin method's native implementation: returns the result or throws a `Refusal`. */
export type NativeMethod = (options: Options, phone: Phone) => unknown;
/** By "Plugin.method"; an object is the result itself. */
export type Natives = Record<string, NativeMethod | object>;

/** A native error, mostly with a code. */
export class Refusal extends Error {
  readonly code: string | undefined;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

export const rejectWith =
  (message: string, code?: string): NativeMethod =>
  () => {
    throw new Refusal(message, code);
  };

/** Sends a request to a device on the LAN; an iPhone resolves the device's local name by itself. */
const requestDevice: NativeMethod = async (
  { url, method, headers, data, readTimeout },
  { platform },
) => {
  const { devices } = await platform.world();
  const target = new URL(String(url));
  const device = devices.find(({ wifi_local_name }) => wifi_local_name === target.hostname);
  if (device?.address) target.host = device.address;
  const answer = await fetch(target, {
    method: String(method),
    headers: headers as Record<string, string>,
    ...(method !== 'GET' && { body: data as string }),
    signal: AbortSignal.timeout(Number(readTimeout)),
  });
  const text = await answer.text();
  const isJson = answer.headers.get('content-type')?.includes('application/json');
  // Capacitor parses JSON whatever response type was requested.
  return {
    status: answer.status,
    data: isJson ? (JSON.parse(text) as unknown) : text,
    headers: Object.fromEntries(answer.headers),
    url: answer.url,
  };
};

/** Default results of native methods, on a phone that grants every permission. */
export const defaultNatives: Natives = {
  'SecureStorage.internalGetItem': ({ prefixedKey }, { secrets }) => ({
    data: secrets.get(String(prefixedKey)) ?? null,
  }),
  'SecureStorage.internalSetItem': ({ prefixedKey, data }, { secrets }) =>
    void secrets.set(String(prefixedKey), data),
  'SecureStorage.internalRemoveItem': ({ prefixedKey }, { secrets }) => ({
    success: secrets.delete(String(prefixedKey)),
  }),
  'CapacitorHttp.request': requestDevice,
  'LanPermission.checkPermissions': { lan: 'granted' },
  'Network.getStatus': { connected: true, connectionType: 'wifi' },
  'OneSignalCapacitor.requestPermission': { permission: true },
  'OneSignalCapacitor.getPermission': { permission: true },
  'OneSignalCapacitor.getPushSubscriptionId': { id: 'subscription-1' },
  'PushNotifications.register': (_, phone) =>
    void phone.emit('PushNotifications.registration', { value: 'address-1' }),
  'CapacitorNfc.getStatus': { status: 'NFC_OK' },
};
