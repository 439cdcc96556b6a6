import type { Natives } from './native.ts';
import type { Phone } from './phone.ts';

interface Offered {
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

const inFull = (uuid: string) => `${uuid.padStart(8, '0')}-0000-1000-8000-00805f9b34fb`;
const hex = (bytes: number[]) => Buffer.from(bytes).toString('hex');
const lower = (name: string) => name[0]!.toLowerCase() + name.slice(1);

/** Connects the phone's Bluetooth plugin with the devices of the local platform. */
export async function bluetoothAround(phone: Phone) {
  const { url } = phone.platform;
  const tell = (event: string, data?: object) => void phone.tell(`BluetoothLe.${event}`, data);
  const socket = new WebSocket(`${url.replace('http', 'ws')}/sim/phone?phone=bluetooth`);
  await new Promise((opened) => (socket.onopen = opened));
  const questions: PromiseWithResolvers<unknown>[] = [];
  /** The characteristic with notifications of each peripheral. */
  const lines = new Map<string, string>();
  let offered: Offered[] = [];

  socket.onmessage = ({ data }) => {
    const { id, answer, error, happening, value } = JSON.parse(String(data)) as Message;
    if (id !== undefined && error) questions[id]?.reject(new Error(error));
    else if (id !== undefined) questions[id]?.resolve(answer);
    if (happening === 'bluetooth-heard' && value)
      tell(`notification|${value.id}|${lines.get(value.id)}`, { value: hex(value.bytes) });
    if (happening === 'bluetooth-dropped' && value) tell(`disconnected|${value.id}`);
  };
  const ask = <Answer>(question: string, more: object = {}) => {
    const pending = Promise.withResolvers<unknown>();
    const id = questions.push(pending) - 1;
    socket.send(JSON.stringify({ ask: `bluetooth-${question}`, id, ...more }));
    return pending.promise as Promise<Answer>;
  };

  const natives: Natives = {
    isEnabled: { value: true },
    requestLEScan: async () => {
      for (const { id, data } of await ask<{ id: string; data: number[] }[]>('scan')) {
        const [low = 0, high = 0, ...rest] = data;
        const manufacturerData = { [low + 256 * high]: hex(rest) };
        tell('onScanResult', { device: { deviceId: id }, manufacturerData });
      }
    },
    connect: async ({ deviceId: peripheral }) => {
      offered = await ask('connect', { peripheral });
      await ask('packets', { peripheral, bytes: 512 });
    },
    getServices: () => ({
      services: offered.map(({ service, characteristic, properties }) => ({
        uuid: inFull(service),
        characteristics: [
          {
            uuid: inFull(characteristic),
            descriptors: [],
            properties: Object.fromEntries(properties.map((name) => [lower(name), true])),
          },
        ],
      })),
    }),
    startNotifications: ({ deviceId, service, characteristic }) =>
      void lines.set(String(deviceId), [service, characteristic].join('|')),
    writeWithoutResponse: ({ deviceId: peripheral, value }) =>
      ask('write', { peripheral, bytes: [...Buffer.from(String(value), 'hex')] }),
    disconnect: async ({ deviceId: peripheral }) => {
      await ask('disconnect', { peripheral });
      tell(`disconnected|${String(peripheral)}`);
    },
  };
  for (const [name, native] of Object.entries(natives))
    phone.natives[`BluetoothLe.${name}`] = native;
  return { close: () => socket.close() };
}
