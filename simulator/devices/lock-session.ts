/*
 * Plays the lock's side of the own brand's Bluetooth protocol, and holds the cloud's helpers for
 * signing messages and reading the lock's key part. receiveLine takes each line: messages signed
 * by the cloud start or end a session and exchange its key, and encrypted ones go to runCommand.
 * The session lives in lock.inside.session, where a new start replaces it. Commands work only
 * after a start and a key exchange, which may come in one message or in two.
 */
import { createCipheriv, createDecipheriv, randomBytes, randomInt } from 'node:crypto';
import { parseJson } from '../platform.ts';
import type { Platform } from '../platform.ts';
import { deriveSecret } from '../world.ts';
import type { Device } from '../world.ts';
import { isConfiguring, isMute, setLocked } from './lock.ts';
import type { Lock } from './lock.ts';

type LockMessage = Record<string, unknown>;

/** The Bluetooth connection from a lock to the phone. */
export interface LockConnection {
  send: (line: LockMessage) => void;
  drop: () => void;
}

const isMessage = (value: unknown): value is LockMessage =>
  typeof value === 'object' && value !== null;
const cipherName = 'aes-128-cbc';

/** Returns undefined if the key is wrong. */
function decrypt(key: Buffer, text: unknown, iv: unknown) {
  try {
    // A key or iv of the wrong length throws here already, and so also ends as undefined.
    const decipher = createDecipheriv(cipherName, key, Buffer.from(String(iv), 'base64'));
    return decipher.update(String(text), 'base64', 'utf8') + decipher.final('utf8');
  } catch {
    return undefined;
  }
}

/** Derived from the device's secret, which only the cloud and the device know. */
const deriveSharedKey = ({ cs }: Device) =>
  Buffer.from(deriveSecret('key', cs).slice(0, 32), 'hex');
/**
 * The proof covers the JSON text of all other fields, so their order counts: a message passed on
 * with reordered fields no longer matches.
 */
const createProof = ({ cs }: Device, { proof: _, ...message }: LockMessage) =>
  deriveSecret(cs, JSON.stringify(message));

/** Creates a signed message from the cloud, which the phone passes on to the lock. */
export function signMessage(lock: Device, command: LockMessage, timestamp: number) {
  // The time is added before signing, so the proof covers it too.
  const message = { ...command, at: timestamp };
  return { ...message, proof: createProof(lock, message) };
}

/** Decrypts the lock's part of the session key for the cloud. */
export const decryptKeyPart = (lock: Device, bytes: unknown, iv: unknown) =>
  decrypt(deriveSharedKey(lock), bytes, iv);

/** Older messages are rejected. */
const maxMessageAgeMs = 60_000;
/**
 * Counted from the start of the session; commands do not extend it.
 */
const sessionTimeoutsMs = { short: 60_000, long: 180_000 };

/** Handles a line of JSON that a phone has sent to a lock of the own brand. */
export function receiveLine(
  platform: Platform,
  lock: Lock,
  text: string,
  connection: LockConnection,
) {
  const message = parseJson(text);
  if (!isMessage(message)) return;
  // These carry no proof. Being readable with the session key takes its place.
  if (message.e === 's') return runCommand(platform, lock, message, connection);

  const isAuthentic = message.proof === createProof(lock, message);
  // Works in both directions: a time 59,999 ms ahead passes, 60,000 ms does not. A missing time
  // becomes NaN and fails the comparison.
  const isFresh = Math.abs(platform.clock.now() - Number(message.at)) < maxMessageAgeMs;
  if (!isAuthentic || !isFresh) return connection.send({ ss: 0, success: 0 });
  if (message.action === 'end') return endSession(lock, connection);

  // Every signed action except the separate key exchange, and 'end' above, opens a session.
  const isStart = message.action !== 'ex_keys1';
  const { lock_trouble } = lock;
  if (isStart && isConfiguring(lock)) return connection.send({ ss: 0, m: '110', success: 0 });
  if (lock_trouble === 'ends') return endSession(lock, connection);
  if (isStart) startSession(platform, lock, message.long ? 'long' : 'short', connection);
  const { session } = lock.inside;
  // Reached when a separate key exchange arrives without a session, for instance after the
  // timeout.
  if (!session) return connection.send({ success: 0 });

  const isSingleStep = message.action === 'start_with_bytes';
  if (message.bytes) {
    const lockPart = randomBytes(4).toString('hex');
    // The characters themselves are the key, not the bytes they encode. The lock adds 8, so the
    // sender must supply 8 to reach the 16 that the cipher needs.
    session.key = `${String(message.bytes)}${lockPart}`;
    const iv = randomBytes(16);
    const encryption = createCipheriv(cipherName, deriveSharedKey(lock), iv);
    const bytes = encryption.update(lockPart, 'utf8', 'base64') + encryption.final('base64');
    const keys = { ss: 1, bytes, iv: iv.toString('base64') };
    // In a single step two answers follow each other, first the key part and then the session, and
    // the field c tells them apart.
    connection.send(isSingleStep ? { c: 'KEYS_EXC', ...keys } : keys);
  }
  const started = { ss: 1, sid: session.sid, bt: lock.inside.battery };
  if (isStart) connection.send(isSingleStep ? { c: 'SESS', ...started } : started);
}

function startSession(
  { clock }: Platform,
  lock: Lock,
  length: keyof typeof sessionTimeoutsMs,
  connection: LockConnection,
) {
  const session = { sid: randomInt(1, 1e6) };
  lock.inside.session = session;
  clock.runAt(clock.now() + sessionTimeoutsMs[length], () => {
    // Compares the object, so the timer of a replaced session does not end its successor.
    if (lock.inside.session === session) endSession(lock, connection);
  });
}

function endSession(lock: Lock, connection: LockConnection) {
  delete lock.inside.session;
  connection.send({ session: 'end' });
}

const success = { ss: 1 };
const createBoltCommand = (locked: boolean) => (platform: Platform, lock: Lock, m: unknown) => {
  // Undefined makes runCommand answer with a failure, and the bolt does not move.
  if (m !== 'S_E') return undefined;
  setLocked(platform, lock, locked);
  return success;
};
/** Seconds until the lock locks itself, by the setting's value. */
const autoLockSeconds: Record<string, number> = { '0': 0, '1': 10 };

/** Commands within a session; undefined means that the lock cannot do this. */
const commandHandlers: Record<
  string,
  (platform: Platform, lock: Lock, argument: unknown) => LockMessage | undefined
> = {
  LOCK: createBoltCommand(true),
  UNLOCK: createBoltCommand(false),
  CFG(_, { inside }, text) {
    // Object() turns null or undefined into an empty object, so the lookup then finds no setting.
    // The text {"ALR":"1"} sets 10 seconds; values other than 0 and 1 are refused.
    const { ALR } = Object(parseJson(String(text))) as LockMessage;
    const seconds = autoLockSeconds[String(ALR)];
    if (seconds === undefined) return undefined;
    inside.auto_lock = seconds;
    return { ss: 'CFG_DONE' };
  },
  INIT_OFFLINE_PAIR(_, lock, argument) {
    const { dev, key } = Object(argument) as LockMessage;
    if (!/^[\da-f]{32}$/.test(String(key))) return undefined;
    // One key per dongle: a new key replaces that dongle's old one and leaves the others.
    // getDongleErrorCode later compares it with the key the dongle holds.
    lock.offline_keys = { ...lock.offline_keys, [String(dev)]: String(key) };
    return success;
  },
};

function runCommand(
  platform: Platform,
  lock: Lock,
  { p, iv }: LockMessage,
  connection: LockConnection,
) {
  const key = lock.inside.session?.key;
  // No session, no key yet or unreadable text all end in the same failure answer, before any
  // simulated trouble is considered.
  const command = key && parseJson(decrypt(Buffer.from(key, 'latin1'), p, iv) ?? '');
  const failure = { ss: 0 };
  if (!isMessage(command)) return connection.send(failure);
  const { lock_trouble = 'none' } = lock;
  if (lock_trouble === 'expires') return endSession(lock, connection);
  if (lock_trouble === 'drops') return connection.drop();
  if (lock_trouble === 'silent') return;
  // A mute lock carries out the command and then drops the connection instead of answering. With
  // the troubles left at this point nothing is executed and the answer is a failure.
  const isExecuted = lock_trouble === 'none' || isMute(lock);
  const handler = isExecuted ? commandHandlers[String(command.c)] : undefined;
  const answer = handler?.(platform, lock, command.m ?? command.m1) ?? failure;
  if (isMute(lock)) connection.drop();
  else connection.send(answer);
}
