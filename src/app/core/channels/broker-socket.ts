/** Kinds of MQTT packets, as they stand in the first four bits of each. */
const CONNECT = 1;
const CONNACK = 2;
const PUBLISH = 3;
const PUBACK = 4;
const PUBREC = 5;
const PUBREL = 6;
const SUBSCRIBE = 8;
const SUBACK = 9;
const PINGREQ = 12;
const DISCONNECT = 14;

const refused = 0x80;
const connectMs = 10_000;
const keepAliveSeconds = 60;

interface Login {
  clientId: string;
  username: string;
  password: string;
}

interface Listener {
  connected: () => void;
  heard: (topic: string, payload: Uint8Array) => void;
  /** Not by `close`; the reason is missing when the connection just ended. */
  closed: (reason?: string) => void;
}

/**
 * One connection to the message broker: MQTT 3.1.1 over a WebSocket, as much of it as devices need.
 * A home may report a thousand times a second, so a message costs little more than its reading, and
 * what goes out within a moment leaves together.
 */
export class BrokerSocket {
  /** How many packets came in. */
  received = 0;

  private readonly socket: WebSocket;
  private readonly timers: ReturnType<typeof setInterval>[];
  private readonly answers = new Map<number, (refusal: Error | null) => void>();
  private outbox: number[] = [];
  private unread = new Uint8Array();
  private lastId = 0;

  constructor(
    address: string,
    login: Login,
    private readonly listener: Listener,
  ) {
    this.socket = new WebSocket(address, 'mqtt');
    this.socket.binaryType = 'arraybuffer';
    this.socket.onopen = () => this.introduce(login);
    this.socket.onmessage = ({ data }) => this.read(new Uint8Array(data as ArrayBuffer));
    this.socket.onclose = () => this.fail();
    let heardBefore = 0;
    this.timers = [
      setTimeout(() => {
        if (!this.received) this.fail('no answer');
      }, connectMs),
      setInterval(() => {
        if (this.received === heardBefore) this.fail('silent');
        heardBefore = this.received;
        this.ping();
      }, keepAliveSeconds * 500),
    ];
  }

  subscribe(filters: string[], done: (refusal: Error | null) => void = () => undefined) {
    const id = this.nextId();
    this.answers.set(id, done);
    // At least once: a report that the network lost comes again.
    this.send(SUBSCRIBE, 2, [...pair(id), ...filters.flatMap((filter) => [...text(filter), 1])]);
  }

  publish(topic: string, payload: string, { qos, retain }: { qos: 0 | 1 | 2; retain: boolean }) {
    const id = qos ? pair(this.nextId()) : [];
    this.send(PUBLISH, (qos << 1) | Number(retain), [
      ...text(topic),
      ...id,
      ...utf8.encode(payload),
    ]);
  }

  ping() {
    this.send(PINGREQ);
  }

  /** Nothing is heard of it any more. */
  close() {
    this.timers.forEach(clearInterval);
    Object.assign(this.socket, { onopen: null, onmessage: null, onclose: null });
    this.send(DISCONNECT);
    this.flush();
    this.socket.close();
  }

  private introduce({ clientId, username, password }: Login) {
    // Nothing may come before.
    this.outbox = [];
    const hasLoginAndNoPast = 0b1100_0010;
    const head = [...text('MQTT'), 4, hasLoginAndNoPast, ...pair(keepAliveSeconds)];
    this.send(CONNECT, 0, [...head, ...text(clientId), ...text(username), ...text(password)]);
  }

  /** Packets may come several at once or in pieces. */
  private read(bytes: Uint8Array<ArrayBuffer>) {
    if (this.unread.length) bytes = joined(this.unread, bytes);
    let at = 0;
    // What a packet brings about may be the end of the connection.
    while (at < bytes.length && this.socket.onmessage) {
      let [length, factor, start, byte] = [0, 1, at + 1, 0x80];
      for (; byte & 0x80 && start < bytes.length; factor *= 0x80) {
        byte = bytes[start++]!;
        length += (byte & 0x7f) * factor;
      }
      const end = start + length;
      if (byte & 0x80 || end > bytes.length) break;
      this.received++;
      this.take(bytes[at]!, bytes.subarray(start, end));
      at = end;
    }
    this.unread = bytes.slice(at);
  }

  private take(head: number, body: Uint8Array) {
    const kind = head >> 4;
    if (kind === PUBLISH) return this.hear((head >> 1) & 3, body);
    const id = numberAt(body, 0);
    if (kind === PUBREC) this.send(PUBREL, 2, pair(id));
    else if (kind === CONNACK) {
      if (body[1]) this.fail(`refused with code ${body[1]}`);
      else this.listener.connected();
    } else if (kind === SUBACK) {
      const isRefused = body.subarray(2).includes(refused);
      this.answers.get(id)?.(isRefused ? new Error('Subscription refused') : null);
      this.answers.delete(id);
    }
  }

  private hear(qos: number, body: Uint8Array) {
    const topicEnd = 2 + numberAt(body, 0);
    if (qos) this.send(PUBACK, 0, pair(numberAt(body, topicEnd)));
    const topic = decoder.decode(body.subarray(2, topicEnd));
    this.listener.heard(topic, body.subarray(qos ? topicEnd + 2 : topicEnd));
  }

  private fail(reason?: string) {
    this.close();
    this.listener.closed(reason);
  }

  private send(kind: number, flags = 0, body: number[] = []) {
    if (!this.outbox.length) setTimeout(() => this.flush());
    this.outbox.push((kind << 4) | flags, ...lengthOf(body), ...body);
  }

  private flush() {
    const { outbox } = this;
    this.outbox = [];
    if (outbox.length && this.socket.readyState === WebSocket.OPEN)
      this.socket.send(Uint8Array.from(outbox));
  }

  private nextId = () => (this.lastId = (this.lastId % 0xffff) + 1);
}

const utf8 = new TextEncoder();
const decoder = new TextDecoder();

const pair = (number: number) => [number >> 8, number & 0xff];
const numberAt = (bytes: Uint8Array, at: number) => (bytes[at]! << 8) | bytes[at + 1]!;

function text(value: string) {
  const bytes = utf8.encode(value);
  return [...pair(bytes.length), ...bytes];
}

/** Seven bits a byte, the lowest first; the eighth tells that more follow. */
function lengthOf({ length }: number[]) {
  const bytes = [];
  for (; length > 0x7f; length = Math.floor(length / 0x80)) bytes.push((length & 0x7f) | 0x80);
  return [...bytes, length];
}

function joined(first: Uint8Array, second: Uint8Array) {
  const both = new Uint8Array(first.length + second.length);
  both.set(first);
  both.set(second, first.length);
  return both;
}
