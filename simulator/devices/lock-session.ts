import { createCipheriv, createDecipheriv, randomBytes, randomInt } from 'node:crypto';
import { parseJson } from '../platform.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device } from '../world.ts';
import { isConfiguring, isMute, turnBolt } from './lock.ts';
import type { Lock } from './lock.ts';

type Line = Record<string, unknown>;

/** The way back to the phone that speaks with a lock. */
export interface Link {
  say: (line: Line) => void;
  drop: () => void;
}

const isLine = (value: unknown): value is Line => typeof value === 'object' && value !== null;
const cipher = 'aes-128-cbc';

/** What was encrypted with a key; undefined when it was another one. */
function decrypted(key: Buffer, text: unknown, iv: unknown) {
  try {
    const decipher = createDecipheriv(cipher, key, Buffer.from(String(iv), 'base64'));
    return decipher.update(String(text), 'base64', 'utf8') + decipher.final('utf8');
  } catch {
    return undefined;
  }
}

/** Only the cloud and the device itself can make this of a device's secret. */
const sharedKey = ({ cs }: Device) => Buffer.from(deriveSecret('key', cs).slice(0, 32), 'hex');
const proofOf = ({ cs }: Device, { proof: _, ...message }: Line) =>
  deriveSecret(cs, JSON.stringify(message));

/** A message of the cloud that a phone carries to a lock without reading it. */
export function sealed(lock: Device, order: Line, at: number) {
  const message = { ...order, at };
  return { ...message, proof: proofOf(lock, message) };
}

/** The lock's part of the session key, which it has encrypted for the cloud. */
export const partIn = (lock: Device, bytes: unknown, iv: unknown) =>
  decrypted(sharedKey(lock), bytes, iv);

/** What the cloud has said longer ago is no longer true. */
const freshMs = 60_000;
const sessionMs = { short: 60_000, long: 180_000 };

/** Has a lock of our own hear a line of text. Its answers are lines, too. */
export function hearLine(platform: Platform, lock: Lock, text: string, link: Link) {
  const line = parseJson(text);
  if (!isLine(line)) return;
  if (line.e === 's') return obey(platform, lock, line, link);

  const isKnown = line.proof === proofOf(lock, line);
  const isFresh = Math.abs(platform.clock.now() - Number(line.at)) < freshMs;
  if (!isKnown || !isFresh) return link.say({ ss: 0, success: 0 });
  if (line.action === 'end') return end(lock, link);

  const isStart = line.action !== 'ex_keys1';
  const { lock_trouble } = lock;
  if (isStart && isConfiguring(lock)) return link.say({ ss: 0, m: '110', success: 0 });
  if (lock_trouble === 'ends') return end(lock, link);
  if (isStart) start(platform, lock, line.long ? 'long' : 'short', link);
  const { session } = lock.inside;
  if (!session) return link.say({ success: 0 });

  const isWhole = line.action === 'start_with_bytes';
  if (line.bytes) {
    const part = randomBytes(4).toString('hex');
    session.key = `${String(line.bytes)}${part}`;
    const iv = randomBytes(16);
    const encryption = createCipheriv(cipher, sharedKey(lock), iv);
    const bytes = encryption.update(part, 'utf8', 'base64') + encryption.final('base64');
    const keys = { ss: 1, bytes, iv: iv.toString('base64') };
    link.say(isWhole ? { c: 'KEYS_EXC', ...keys } : keys);
  }
  const started = { ss: 1, sid: session.sid, bt: lock.inside.battery };
  if (isStart) link.say(isWhole ? { c: 'SESS', ...started } : started);
}

function start({ clock }: Platform, lock: Lock, length: keyof typeof sessionMs, link: Link) {
  const session = { sid: randomInt(1, 1e6) };
  lock.inside.session = session;
  clock.runAt(clock.now() + sessionMs[length], () => {
    if (lock.inside.session === session) end(lock, link);
  });
}

function end(lock: Lock, link: Link) {
  delete lock.inside.session;
  link.say({ session: 'end' });
}

const done = { ss: 1 };
const turn = (locked: boolean) => (platform: Platform, lock: Lock, m: unknown) => {
  if (m !== 'S_E') return undefined;
  turnBolt(platform, lock, locked);
  return done;
};
/** The seconds that one leaves between unlocking and locking itself again. */
const autoLock: Record<string, number> = { '0': 0, '1': 10 };

/** What a lock of our own does when it is told, and answers; undefined when it cannot do this. */
const commands: Record<
  string,
  (platform: Platform, lock: Lock, told: unknown) => Line | undefined
> = {
  LOCK: turn(true),
  UNLOCK: turn(false),
  CFG(_, { inside }, text) {
    const { ALR } = Object(parseJson(String(text))) as Line;
    const seconds = autoLock[String(ALR)];
    if (seconds === undefined) return undefined;
    inside.auto_lock = seconds;
    return { ss: 'CFG_DONE' };
  },
  INIT_OFFLINE_PAIR(_, lock, told) {
    const { dev, key } = Object(told) as Line;
    if (!/^[\da-f]{32}$/.test(String(key))) return undefined;
    lock.offline_keys = { ...lock.offline_keys, [String(dev)]: String(key) };
    return done;
  },
};

function obey(platform: Platform, lock: Lock, { p, iv }: Line, link: Link) {
  const key = lock.inside.session?.key;
  const command = key && parseJson(decrypted(Buffer.from(key, 'latin1'), p, iv) ?? '');
  const refusal = { ss: 0 };
  if (!isLine(command)) return link.say(refusal);
  const { lock_trouble = 'none' } = lock;
  if (lock_trouble === 'expires') return end(lock, link);
  if (lock_trouble === 'drops') return link.drop();
  if (lock_trouble === 'silent') return;
  const obeys = lock_trouble === 'none' || isMute(lock);
  const work = obeys ? commands[String(command.c)] : undefined;
  const answer = work?.(platform, lock, command.m ?? command.m1) ?? refusal;
  if (isMute(lock)) link.drop();
  else link.say(answer);
}
