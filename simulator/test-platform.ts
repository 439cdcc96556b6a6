/*
 * Runs a platform for the importing test file and gives its tests short ways to reach it over HTTP
 * and MQTT. Importing it registers the hooks, so `platform` is unset until the first of them has
 * finished. The HTTP helpers all end in `call`, and lookups read a fresh copy of the world each
 * time.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach } from 'node:test';
import mqtt from 'mqtt';
import { startPlatform } from './main.ts';
import type { World } from './world.ts';

/** One simulator per test file, reset before each test. */
export let platform: Awaited<ReturnType<typeof startPlatform>>;
before(async () => {
  platform = await startPlatform({ port: 0, quiet: true });
});
after(() => platform.close());
// The empty object matters: being truthy, it makes the request a POST.
beforeEach(() => sim('reset', {}));

export async function call(
  path: string,
  body?: unknown,
  token?: string,
  method = body ? 'POST' : 'GET',
) {
  const answer = await fetch(`${platform.url}/${path}`, {
    method,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });

  // Parses each answer as JSON, so an empty one rejects.
  return { status: answer.status, body: await answer.json() };
}
export const sim = async (path: string, body?: unknown) => (await call(`sim/${path}`, body)).body;
export const world = () => sim('world') as Promise<World>;
export const api = (path: string, token?: string, body?: unknown, method?: string) =>
  call(`cloud/api/v1/${path}`, body, token, method);

export async function signIn(name: string) {
  const login = { email: `${name}@debrom.example`, password: 'sunflower' };
  const { status, body } = await call('cloud/user/authenticate', login);
  assert.equal(status, 200);
  return body.token as string;
}

export async function findDevice(name: string) {
  return (await world()).devices.find(({ device_name }) => device_name === name)!;
}

export async function connectToBroker(home: string, password?: string) {
  const { mqttPassword } = (await world()).homes.find(({ _id }) => _id === home)!;
  // A period of 0 turns off reconnecting, so a refused or lost connection stays closed.
  const options = { username: home, password: password ?? mqttPassword, reconnectPeriod: 0 };
  return mqtt.connect(`${platform.url.replace('http', 'ws')}/mqtt`, options);
}

/** Resolves to the next message on a topic. */
export function nextMessage(client: mqtt.MqttClient, topic: string) {
  // Does not subscribe; the client must do that itself.
  return new Promise<string>((done) => {
    client.on('message', (on, payload) => on === topic && done(payload.toString()));
  });
}
