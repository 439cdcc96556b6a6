import type { IncomingMessage } from 'node:http';
import { Aedes } from 'aedes';
import { createWebSocketStream } from 'ws';
import type { WebSocket } from 'ws';
import { homeOf, pingTopics } from './devices/message.ts';
import type { Platform } from './platform.ts';

/** A broker client belongs to the home whose id and broker password it gave. */
type Client = Parameters<Aedes['authenticate']>[0] & { home?: string };

/** The message broker with the devices' side of every conversation. */
export async function startBroker(platform: Platform) {
  const clients = new Set<WebSocket>();
  const note = (did: string, what: Record<string, unknown>) =>
    platform.note('broker', { did, ...what });

  /** Whether a home may use a topic: those of its devices, its own ping topics and its members' notifications. */
  function allowed(home: string | undefined, topic: string) {
    const { devices, homes } = platform.world;
    const [realm, id = '', third] = topic.split('/');
    if (realm === 'OP') {
      const its = homes.find(({ _id }) => _id === home);
      return !!its && [its.prim_user, ...its.other_users].includes(id);
    }
    if (realm !== 'WU') return false;
    if (id === '+') return third === home;
    return !!home && devices.some((device) => device.wd_id === id && homeOf(device) === home);
  }

  const broker = await Aedes.createBroker({
    authenticate(client: Client, username, password, done) {
      const home = platform.world.homes.find(({ _id }) => _id === username);
      const right = !!home && home.mqttPassword === password?.toString();
      note('connect', { username, authorized: right });
      if (right) client.home = home._id;
      const refusal = Object.assign(new Error('Wrong home or password'), { returnCode: 4 });
      done(right ? null : refusal, right);
    },
    authorizeSubscribe(client: Client, subscription, done) {
      const { topic, qos } = subscription;
      const authorized = allowed(client.home, topic);
      note('subscribe', { topic, qos, authorized });
      done(null, authorized ? subscription : null);
    },
    authorizePublish(client: Client | null, { topic, payload, qos, retain }, done) {
      const authorized = allowed(client?.home, topic);
      note('publish', { topic, payload: payload.toString(), qos, retain, authorized });
      // MQTT 3.1.1 knows no refusal of a message but the end of the connection.
      done(authorized ? null : new Error(`Not a topic of this home: ${topic}`));
    },
  });

  broker.on('publish', ({ topic }, client) => {
    if (!client) return;
    for (const device of platform.world.devices) {
      if (pingTopics(device).includes(topic)) platform.report(device);
    }
  });

  // One after another: of two at once, a retained one comes late, and is dropped as old news.
  let last: Promise<unknown> = Promise.resolve();
  platform.publish = (topic, text, retain = false) => {
    const payload = Buffer.from(text);
    last = last.then(
      () =>
        new Promise((done) =>
          broker.publish({ cmd: 'publish', topic, payload, qos: 1, retain, dup: false }, done),
        ),
    );
  };

  /** Leaves the presence of every device with the broker, for whoever subscribes later. */
  const showPresence = () => {
    for (const { wd_id, broker: there } of platform.world.devices) {
      platform.publish(`WU/${wd_id}/status`, there ? '1' : '0', true);
    }
  };
  showPresence();
  platform.whenReset.push(showPresence);

  return {
    take(socket: WebSocket, request: IncomingMessage) {
      clients.add(socket);
      socket.on('close', () => clients.delete(socket));
      const stream = createWebSocketStream(socket);
      // The parts of a packet leave in one message, as from any broker.
      stream._writev = (parts, done) =>
        socket.send(Buffer.concat(parts.map(({ chunk }) => chunk as Buffer)), done);
      stream.on('error', () => undefined);
      broker.handle(stream, request);
    },
    /** Drops every connection; new ones are refused where they come in. */
    drop: () => {
      for (const socket of clients) socket.terminate();
    },
    close: () => new Promise<void>((done) => broker.close(done)),
  };
}
