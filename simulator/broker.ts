import type { IncomingMessage } from 'node:http';
import { Aedes } from 'aedes';
import { createWebSocketStream } from 'ws';
import type { WebSocket } from 'ws';
import { getHomeId, getPingTopics } from './devices/messages.ts';
import type { Platform } from './platform.ts';

/** `home` is set once the client has signed in with the home's id and broker password. */
type BrokerClient = Parameters<Aedes['authenticate']>[0] & { home?: string };

/** The MQTT broker, including the devices' side of each conversation. */
export async function startBroker(platform: Platform) {
  const clients = new Set<WebSocket>();
  const log = (did: string, details: Record<string, unknown>) =>
    platform.addLogEntry('broker', { did, ...details });

  /**
   * Homes may use the topics of their devices, their ping topics and their members' notifications.
   */
  function isTopicAllowed(home: string | undefined, topic: string) {
    const { devices, homes } = platform.world;
    const [prefix, id = '', third] = topic.split('/');
    if (prefix === 'OP') {
      const clientHome = homes.find(({ _id }) => _id === home);
      return !!clientHome && [clientHome.prim_user, ...clientHome.other_users].includes(id);
    }
    if (prefix !== 'WU') return false;
    if (id === '+') return third === home;
    return !!home && devices.some((device) => device.wd_id === id && getHomeId(device) === home);
  }

  const broker = await Aedes.createBroker({
    authenticate(client: BrokerClient, username, password, done) {
      const home = platform.world.homes.find(({ _id }) => _id === username);
      const isAuthorized = !!home && home.mqttPassword === password?.toString();
      log('connect', { username, authorized: isAuthorized });
      if (isAuthorized) client.home = home._id;
      const refusal = Object.assign(new Error('Wrong home or password'), { returnCode: 4 });
      done(isAuthorized ? null : refusal, isAuthorized);
    },
    authorizeSubscribe(client: BrokerClient, subscription, done) {
      const { topic, qos } = subscription;
      const authorized = isTopicAllowed(client.home, topic);
      log('subscribe', { topic, qos, authorized });
      done(null, authorized ? subscription : null);
    },
    authorizePublish(client: BrokerClient | null, { topic, payload, qos, retain }, done) {
      const authorized = isTopicAllowed(client?.home, topic);
      log('publish', { topic, payload: payload.toString(), qos, retain, authorized });
      // MQTT 3.1.1 cannot reject a single message: the broker closes the connection.
      done(authorized ? null : new Error(`Not a topic of this home: ${topic}`));
    },
  });

  broker.on('publish', ({ topic }, client) => {
    if (!client) return;
    for (const device of platform.world.devices) {
      if (getPingTopics(device).includes(topic)) platform.report(device);
    }
  });

  // Messages are published one by one; otherwise a retained one may arrive late and be dropped as
  // outdated.
  let lastPublish: Promise<unknown> = Promise.resolve();
  platform.publish = (topic, text, retain = false) => {
    const payload = Buffer.from(text);
    lastPublish = lastPublish.then(
      () =>
        new Promise((done) =>
          broker.publish({ cmd: 'publish', topic, payload, qos: 1, retain, dup: false }, done),
        ),
    );
  };

  /** Publishes each device's presence as a retained message. */
  const publishPresence = () => {
    for (const { wd_id, broker: isOnline } of platform.world.devices) {
      platform.publish(`WU/${wd_id}/status`, isOnline ? '1' : '0', true);
    }
  };
  publishPresence();
  platform.resetListeners.push(publishPresence);

  return {
    accept(socket: WebSocket, request: IncomingMessage) {
      clients.add(socket);
      socket.on('close', () => clients.delete(socket));
      const stream = createWebSocketStream(socket);
      // Sends each packet as one WebSocket message, like other brokers do.
      stream._writev = (parts, done) =>
        socket.send(Buffer.concat(parts.map(({ chunk }) => chunk as Buffer)), done);
      stream.on('error', () => undefined);
      broker.handle(stream, request);
    },
    /** Closes all connections; `main.ts` refuses new ones while the broker is off. */
    dropAll: () => {
      for (const socket of clients) socket.terminate();
    },
    close: () => new Promise<void>((done) => broker.close(done)),
  };
}
