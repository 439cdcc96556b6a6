/*
 * Simulates the native side of the Bluetooth plugin by forwarding its calls over a WebSocket to
 * the platform. Plugin calls become numbered requests whose answers settle the matching promises,
 * while unrequested messages become plugin events for the page. Connecting stores the
 * characteristics that a later service query reports, and starting notifications stores the key
 * under which incoming values are emitted.
 */
import type { Natives } from './natives.ts';
import type { Phone } from './phone.ts';

interface CharacteristicInfo {
  service: string;
  characteristic: string;
  properties: string[];
}
interface Message {
  id?: number;
  answer?: unknown;
  error?: string;
  happening?: string;
  value?: { id: string; bytes: number[] };
}

/**
 * Expands a short UUID: "180f" becomes "0000180f-0000-1000-8000-00805f9b34fb".
 */
const toFullUuid = (uuid: string) => `${uuid.padStart(8, '0')}-0000-1000-8000-00805f9b34fb`;
const hex = (bytes: number[]) => Buffer.from(bytes).toString('hex');
const decapitalize = (name: string) => name[0]!.toLowerCase() + name.slice(1);

/** Connects the phone's Bluetooth plugin with the devices of the local platform. */
export async function connectBluetooth(phone: Phone) {
  const { url } = phone.platform;
  const emit = (event: string, data?: object) => void phone.emit(`BluetoothLe.${event}`, data);
  // Replacing only the leading "http" also turns "https" into "wss".
  const socket = new WebSocket(`${url.replace('http', 'ws')}/sim/phone?phone=bluetooth`);
  // Sending on a socket that is still connecting throws, so no native is registered before it
  // opens.
  await new Promise((opened) => (socket.onopen = opened));
  // A request's id is its index here, so entries must not be removed or reordered.
  const requests: PromiseWithResolvers<unknown>[] = [];
  /** The characteristic with notifications of each peripheral. */
  const subscribed = new Map<string, string>();
  let offeredCharacteristics: CharacteristicInfo[] = [];

  socket.onmessage = ({ data }) => {
    const { id, answer, error, happening, value } = JSON.parse(String(data)) as Message;
    if (id !== undefined && error) requests[id]?.reject(new Error(error));
    else if (id !== undefined) requests[id]?.resolve(answer);
    if (happening === 'bluetooth-heard' && value)
      emit(`notification|${value.id}|${subscribed.get(value.id)}`, { value: hex(value.bytes) });
    if (happening === 'bluetooth-dropped' && value) emit(`disconnected|${value.id}`);
  };
  const request = <Answer>(command: string, more: object = {}) => {
    const pending = Promise.withResolvers<unknown>();
    const id = requests.push(pending) - 1;
    socket.send(JSON.stringify({ ask: `bluetooth-${command}`, id, ...more }));
    return pending.promise as Promise<Answer>;
  };

  const natives: Natives = {
    isEnabled: { value: true },
    requestLEScan: async () => {
      for (const { id, data } of await request<{ id: string; data: number[] }[]>('scan')) {
        // The first two bytes are the key, low byte first: [1, 2, 255] gives { 513: "ff" }.
        const [low = 0, high = 0, ...rest] = data;
        const manufacturerData = { [low + 256 * high]: hex(rest) };
        emit('onScanResult', { device: { deviceId: id }, manufacturerData });
      }
    },
    connect: async ({ deviceId: peripheral }) => {
      offeredCharacteristics = await request('connect', { peripheral });
      await request('packets', { peripheral, bytes: 512 });
    },
    // Answers from the list of the latest connect, with one service entry per characteristic.
    getServices: () => ({
      services: offeredCharacteristics.map(({ service, characteristic, properties }) => ({
        uuid: toFullUuid(service),
        characteristics: [
          {
            uuid: toFullUuid(characteristic),
            descriptors: [],
            properties: Object.fromEntries(properties.map((name) => [decapitalize(name), true])),
          },
        ],
      })),
    }),
    // A second subscription on the same peripheral replaces the first.
    startNotifications: ({ deviceId, service, characteristic }) =>
      void subscribed.set(String(deviceId), [service, characteristic].join('|')),
    writeWithoutResponse: ({ deviceId: peripheral, value }) =>
      request('write', { peripheral, bytes: [...Buffer.from(String(value), 'hex')] }),
    disconnect: async ({ deviceId: peripheral }) => {
      await request('disconnect', { peripheral });
      emit(`disconnected|${String(peripheral)}`);
    },
  };
  // The phone looks here before its default natives, so these take precedence.
  for (const [name, native] of Object.entries(natives))
    phone.natives[`BluetoothLe.${name}`] = native;
  return { close: () => socket.close() };
}
