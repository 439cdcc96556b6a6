/** The kinds of packets of MQTT 3.1.1, the message broker's protocol. */
const kinds = {
  connect: 1,
  accepted: 2,
  publish: 3,
  published: 4,
  subscribe: 8,
  subscribed: 9,
  unsubscribe: 10,
  ping: 12,
  farewell: 14,
} as const;

const keepAliveS = 60;
const openMs = 10_000;
/** Marks a message that may have arrived before. */
const repeated = 0b1000;
/** What a broker answers to a subscription that it refuses. */
const refused = 0x80;

/** 0: perhaps; 1: at least once. */
export type Quality = 0 | 1;

export interface MqttHears {
  started(): void;
  message(topic: string, payload: Uint8Array): void;
  /** Any sign of life. */
  packet(): void;
  failed(reason: string): void;
  closed(): void;
}

export interface MqttLogin {
  clientId: string;
  username: string;
  password: string;
}

/** Messages that the broker has not confirmed, by their numbers: they go out again with the next connection. */
export type Unconfirmed = Map<number, { flags: number; body: Uint8Array }>;

const encoder = new TextEncoder();
const decoder = new TextDecoder();
const word = (value: number) => [value >> 8, value & 255];
const text = (value: string) => {
  const bytes = encoder.encode(value);
  return [...word(bytes.length), ...bytes];
};
const wordAt = (bytes: Uint8Array, at: number) => (bytes[at]! << 8) + bytes[at + 1]!;

/** One connection to a broker over a web socket. It ends once, and tells so. */
export class MqttClient {
  private readonly socket: WebSocket;
  private readonly confirmations = new Map<number, (refusal: Error | null) => void>();
  private readonly limit = setTimeout(() => this.fail('No answer'), openMs);
  private heartbeat?: ReturnType<typeof setInterval>;
  private begun = new Uint8Array();
  private isOver = false;
  private isAnswered = true;

  constructor(
    address: string,
    { clientId, username, password }: MqttLogin,
    private readonly unconfirmed: Unconfirmed,
    private readonly hears: MqttHears,
  ) {
    this.socket = new WebSocket(address, ['mqtt']);
    this.socket.binaryType = 'arraybuffer';
    // A new session with a user name and a password: the broker keeps nothing for an absent phone.
    const flags = 0b1100_0010;
    this.socket.onopen = () =>
      this.send(kinds.connect, 0, [
        ...[...text('MQTT'), 4, flags, ...word(keepAliveS)],
        ...[...text(clientId), ...text(username), ...text(password)],
      ]);
    this.socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => this.take(data);
    this.socket.onclose = () => this.end();
  }

  publish(topic: string, payload: string, { qos, retain }: { qos: Quality; retain: boolean }) {
    const flags = (qos << 1) | Number(retain);
    const content = encoder.encode(payload);
    if (!qos) return this.send(kinds.publish, flags, [...text(topic), ...content]);
    const id = this.nextId();
    const body = Uint8Array.from([...text(topic), ...word(id), ...content]);
    this.unconfirmed.set(id, { flags, body });
    return this.send(kinds.publish, flags, body);
  }

  /** At least once: a report that the network lost comes again. */
  subscribe(topics: string[], done: (refusal: Error | null) => void = () => undefined) {
    const id = this.nextId();
    this.confirmations.set(id, done);
    this.send(kinds.subscribe, 2, [...word(id), ...topics.flatMap((topic) => [...text(topic), 1])]);
  }

  unsubscribe(topics: string[]) {
    this.send(kinds.unsubscribe, 2, [...word(this.nextId()), ...topics.flatMap(text)]);
  }

  ping = () => this.send(kinds.ping);

  /** Ends it from this side: nothing of it is heard any more. */
  leave() {
    this.isOver = true;
    this.send(kinds.farewell);
    this.stop();
  }

  private fail(reason: string) {
    this.hears.failed(reason);
    this.end();
  }

  private end() {
    if (this.isOver) return;
    this.isOver = true;
    this.stop();
    this.hears.closed();
  }

  private stop() {
    clearTimeout(this.limit);
    clearInterval(this.heartbeat);
    this.socket.close();
  }

  /** The numbers of what is under way are taken. */
  private nextId(): number {
    let id = 1;
    while (this.unconfirmed.has(id) || this.confirmations.has(id)) id++;
    return id;
  }

  private send(kind: number, flags = 0, body: ArrayLike<number> = []) {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    const length = [];
    for (let rest = body.length; rest || !length.length; rest >>= 7)
      length.push((rest & 127) | (rest > 127 ? 128 : 0));
    const packet = new Uint8Array(1 + length.length + body.length);
    packet.set([(kind << 4) | flags, ...length]);
    packet.set(body, 1 + length.length);
    this.socket.send(packet);
  }

  /** Packets and messages of the socket need not begin and end together. */
  private take(data: ArrayBuffer) {
    const bytes = new Uint8Array(this.begun.length + data.byteLength);
    bytes.set(this.begun);
    bytes.set(new Uint8Array(data), this.begun.length);
    let start = 0;
    while (!this.isOver) {
      let [at, length, shift] = [start + 1, 0, 0];
      while (at < bytes.length && bytes[at]! > 127) {
        length |= (bytes[at++]! & 127) << shift;
        shift += 7;
      }
      if (at >= bytes.length) break;
      length |= bytes[at++]! << shift;
      if (at + length > bytes.length) break;
      this.read(bytes[start]!, bytes.subarray(at, at + length));
      start = at + length;
    }
    this.begun = bytes.slice(start);
  }

  private read(head: number, body: Uint8Array) {
    this.isAnswered = true;
    this.hears.packet();
    const id = body.length > 1 ? wordAt(body, 0) : 0;
    switch (head >> 4) {
      case kinds.accepted:
        return body[1] ? this.fail(`Refused (${body[1]})`) : this.start();
      case kinds.publish:
        return this.hear(head, body);
      case kinds.published:
        return void this.unconfirmed.delete(id);
      case kinds.subscribed: {
        const done = this.confirmations.get(id);
        this.confirmations.delete(id);
        return done?.(body.subarray(2).includes(refused) ? new Error('Refused') : null);
      }
    }
  }

  private start() {
    clearTimeout(this.limit);
    for (const { flags, body } of this.unconfirmed.values())
      this.send(kinds.publish, flags | repeated, body);
    this.heartbeat = setInterval(() => {
      if (!this.isAnswered) return this.fail('It fell silent');
      this.isAnswered = false;
      this.ping();
    }, keepAliveS * 500);
    this.hears.started();
  }

  private hear(head: number, body: Uint8Array) {
    const end = 2 + wordAt(body, 0);
    const isCounted = !!(head & 6);
    if (isCounted) this.send(kinds.published, 0, body.subarray(end, end + 2));
    const topic = decoder.decode(body.subarray(2, end));
    this.hears.message(topic, body.slice(isCounted ? end + 2 : end));
  }
}
