/** Packet types of MQTT 3.1.1. */
const packetTypes = {
  connect: 1,
  connack: 2,
  publish: 3,
  puback: 4,
  subscribe: 8,
  suback: 9,
  unsubscribe: 10,
  ping: 12,
  disconnect: 14,
} as const;

/**
 * In seconds, as the CONNECT packet needs it. The heartbeat runs at half of it: 60 * 500 ms is 30
 * seconds.
 */
const keepAliveS = 60;
/**
 * Covers the time from construction to the CONNACK, not just the opening of the socket.
 */
const connectTimeoutMs = 10_000;
/** DUP flag: the message may have been delivered before. */
const duplicateFlag = 0b1000;
/** SUBACK return code for a rejected subscription. */
const subscriptionFailure = 0x80;

/** 0: at most once; 1: at least once. */
export type QoS = 0 | 1;

/**
 * After a failure `onFailure` runs first and `onClosed` follows; `onClosed` runs at most once per
 * connection.
 */
export interface MqttHandlers {
  onConnected(): void;
  onMessage(topic: string, payload: Uint8Array): void;
  /** Runs for every packet, as a sign that the connection works. */
  onPacket(): void;
  onFailure(reason: string): void;
  onClosed(): void;
}

export interface MqttCredentials {
  clientId: string;
  username: string;
  password: string;
}

/** Published messages without a PUBACK, by packet id. The next connection sends them again. */
export type Unconfirmed = Map<number, { flags: number; body: Uint8Array }>;

const encoder = new TextEncoder();
const decoder = new TextDecoder();
/**
 * High byte first: 300 becomes [1, 44]. The value must fit in 16 bits.
 */
const uint16 = (value: number) => [value >> 8, value & 255];
/**
 * The prefix counts bytes, not characters: 'é' becomes [0, 2, 195, 169].
 */
const encodeText = (value: string) => {
  const bytes = encoder.encode(value);
  return [...uint16(bytes.length), ...bytes];
};
const readUint16 = (bytes: Uint8Array, at: number) => (bytes[at]! << 8) + bytes[at + 1]!;

/**
 * A single MQTT connection over a WebSocket. It does not reconnect. A library would delay the
 * application's start: it is many times larger.
 */
export class MqttClient {
  private readonly socket: WebSocket;
  private readonly confirmations = new Map<number, (refusal: Error | null) => void>();
  private readonly connectTimer = setTimeout(() => this.fail('Timeout'), connectTimeoutMs);
  private heartbeat?: ReturnType<typeof setInterval>;
  private partialPacket = new Uint8Array();
  private isClosed = false;
  /**
   * Starts as true so that the first heartbeat sends a ping instead of reporting a timeout.
   */
  private hasAnswered = true;

  constructor(
    address: string,
    { clientId, username, password }: MqttCredentials,
    private readonly unconfirmed: Unconfirmed,
    private readonly handlers: MqttHandlers,
  ) {
    this.socket = new WebSocket(address, ['mqtt']);
    // By default a WebSocket delivers Blobs, which `receive` cannot read synchronously.
    this.socket.binaryType = 'arraybuffer';
    // Clean session with user name and password: the broker stores nothing for an offline phone.
    const flags = 0b1100_0010;
    this.socket.onopen = () =>
      this.send(packetTypes.connect, 0, [
        ...[...encodeText('MQTT'), 4, flags, ...uint16(keepAliveS)],
        ...[...encodeText(clientId), ...encodeText(username), ...encodeText(password)],
      ]);
    this.socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => this.receive(data);
    this.socket.onclose = () => this.handleClose();
  }

  publish(topic: string, payload: string, { qos, retain }: { qos: QoS; retain: boolean }) {
    const flags = (qos << 1) | Number(retain);
    const content = encoder.encode(payload);
    if (!qos) return this.send(packetTypes.publish, flags, [...encodeText(topic), ...content]);
    const id = this.nextId();
    const body = Uint8Array.from([...encodeText(topic), ...uint16(id), ...content]);
    // Stored before sending: if the socket is not open, `send` drops the packet, and the entry
    // lets the next connection deliver it. Messages with QoS 0 are lost in that case.
    this.unconfirmed.set(id, { flags, body });
    return this.send(packetTypes.publish, flags, body);
  }

  /** Subscribes with QoS 1, so that reports lost by the network are delivered again. */
  subscribe(topics: string[], done: (refusal: Error | null) => void = () => undefined) {
    const id = this.nextId();
    this.confirmations.set(id, done);
    // MQTT requires the flag bits 0010 for SUBSCRIBE and UNSUBSCRIBE; a broker must close the
    // connection on others.
    this.send(packetTypes.subscribe, 2, [
      ...uint16(id),
      ...topics.flatMap((topic) => [...encodeText(topic), 1]),
    ]);
  }

  unsubscribe(topics: string[]) {
    this.send(packetTypes.unsubscribe, 2, [
      ...uint16(this.nextId()),
      ...topics.flatMap(encodeText),
    ]);
  }

  ping = () => this.send(packetTypes.ping);

  /** Closes the connection without calling `onClosed`. */
  disconnect() {
    // Set before the socket closes, because its close event would otherwise reach `onClosed`.
    this.isClosed = true;
    this.send(packetTypes.disconnect);
    this.cleanUp();
  }

  private fail(reason: string) {
    this.handlers.onFailure(reason);
    this.handleClose();
  }

  private handleClose() {
    if (this.isClosed) return;
    this.isClosed = true;
    this.cleanUp();
    this.handlers.onClosed();
  }

  private cleanUp() {
    clearTimeout(this.connectTimer);
    clearInterval(this.heartbeat);
    this.socket.close();
  }

  /** The lowest packet id that is not in use. */
  private nextId(): number {
    // MQTT forbids the id 0. Publishes and subscriptions share one range, so both maps are
    // checked: with 1 unconfirmed and 2 awaiting a SUBACK, the result is 3.
    let id = 1;
    while (this.unconfirmed.has(id) || this.confirmations.has(id)) id++;
    return id;
  }

  private send(type: number, flags = 0, body: ArrayLike<number> = []) {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    const length = [];
    // Writes the length in groups of 7 bits, lowest first, with the top bit set while more follow:
    // 321 becomes [193, 2]. The second condition gives an empty body its single 0 byte.
    for (let rest = body.length; rest || !length.length; rest >>= 7)
      length.push((rest & 127) | (rest > 127 ? 128 : 0));
    const packet = new Uint8Array(1 + length.length + body.length);
    packet.set([(type << 4) | flags, ...length]);
    packet.set(body, 1 + length.length);
    this.socket.send(packet);
  }

  /** WebSocket messages can contain several packets, or parts of them. */
  private receive(data: ArrayBuffer) {
    const bytes = new Uint8Array(this.partialPacket.length + data.byteLength);
    bytes.set(this.partialPacket);
    bytes.set(new Uint8Array(data), this.partialPacket.length);
    let start = 0;
    // A handler or a refused connection can close the client between two packets; the rest is then
    // not handled.
    while (!this.isClosed) {
      let at = start + 1;
      let length = 0;
      let shift = 0;
      // Reverses the encoding in `send`: [193, 2] gives 65 + (2 << 7) = 321.
      while (at < bytes.length && bytes[at]! > 127) {
        length |= (bytes[at++]! & 127) << shift;
        shift += 7;
      }
      if (at >= bytes.length) break;
      length |= bytes[at++]! << shift;
      // The body is incomplete. `start` still points at the header, so the packet is parsed again
      // from there once more data has arrived.
      if (at + length > bytes.length) break;
      this.handlePacket(bytes[start]!, bytes.subarray(at, at + length));
      start = at + length;
    }
    this.partialPacket = bytes.slice(start);
  }

  private handlePacket(header: number, body: Uint8Array) {
    // Any packet counts as an answer, not just the reply to a ping.
    this.hasAnswered = true;
    this.handlers.onPacket();
    // This is a packet id only for PUBACK and SUBACK; the other cases do not use it.
    const id = body.length > 1 ? readUint16(body, 0) : 0;
    switch (header >> 4) {
      case packetTypes.connack:
        return body[1] ? this.fail(`Refused (${body[1]})`) : this.handleConnected();
      case packetTypes.publish:
        return this.handlePublish(header, body);
      case packetTypes.puback:
        return void this.unconfirmed.delete(id);
      case packetTypes.suback: {
        const done = this.confirmations.get(id);
        // Removed before the callback runs, so a callback that subscribes again cannot have its
        // new entry deleted.
        this.confirmations.delete(id);
        // The codes after the id stand for one topic each; a single rejected topic makes the whole
        // call a refusal.
        return done?.(body.subarray(2).includes(subscriptionFailure) ? new Error('Refused') : null);
      }
    }
  }

  private handleConnected() {
    clearTimeout(this.connectTimer);
    // Sent before `onConnected`, so older messages go out ahead of those that the handler
    // publishes. They keep their ids, which the PUBACK then clears.
    for (const { flags, body } of this.unconfirmed.values())
      this.send(packetTypes.publish, flags | duplicateFlag, body);
    // A tick without any packet since the previous ping ends the connection, so silence is noticed
    // after about 30 to 60 seconds.
    this.heartbeat = setInterval(() => {
      if (!this.hasAnswered) return this.fail('Ping timeout');
      this.hasAnswered = false;
      this.ping();
    }, keepAliveS * 500);
    this.handlers.onConnected();
  }

  private handlePublish(header: number, body: Uint8Array) {
    const end = 2 + readUint16(body, 0);
    // These two bits hold the QoS. With QoS 0 there is no packet id, and the payload starts right
    // after the topic.
    const hasPacketId = !!(header & 6);
    if (hasPacketId) this.send(packetTypes.puback, 0, body.subarray(end, end + 2));
    const topic = decoder.decode(body.subarray(2, end));
    // `slice` copies the payload, so a handler can keep it without holding on to the receive
    // buffer.
    this.handlers.onMessage(topic, body.slice(hasPacketId ? end + 2 : end));
  }
}
