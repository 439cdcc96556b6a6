import { inject, Service } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { delay } from '../delay';
import { Write } from './write';

/** How long a write may take while a newer one waits, counted from when it was sent. */
const abortCommandAfterMs = 3000;
const abortEditAfterMs = 8000;
/** An edit first loads the newest record, and asks a second time after 8 s without a response. */
const readingMs = 10_000;

interface Entry {
  write: Write;
  started: Promise<void>;
  ended: Promise<void>;
}

/**
 * Sends writes about the same thing one after another, in the order of their taps. Of commands to a device only
 * the newest one waits.
 */
@Service()
export class WriteQueue {
  /** The newest write about each thing, also after its end. */
  private readonly newest = new Map<string, Entry>();
  private readonly pending = new Set<Entry>();

  constructor() {
    // Timers pause while the phone sleeps: what has expired must not be sent now.
    inject(AppLifecycle).onResume(() => this.pending.forEach(({ write }) => write.expireIfDue()));
  }

  /**
   * Calls `send` when the earlier writes have ended; an urgent write replaces them. Resolves to undefined as soon
   * as the write ends without a result, or is confirmed.
   */
  async run<Result>(
    about: readonly string[],
    write: Write,
    send: () => Promise<Result>,
    isUrgent = false,
  ): Promise<Result | undefined> {
    const earlier = [...new Set(about.flatMap((thing) => this.newest.get(thing) ?? []))];
    const wasTappedLater = ({ tap }: Write) => tap.sinceStartMs > write.tap.sinceStartMs;
    if (write.isCommand && earlier.some((one) => wasTappedLater(one.write))) write.replace();
    if (write.hasEnded) return undefined;
    write.follow(earlier.map((one) => one.write));
    if (write.isCommand) for (const one of earlier) this.replaceEarlier(one, isUrgent);
    const waiting = isUrgent ? [] : earlier.filter((one) => this.pending.has(one));

    const { promise: started, resolve: start } = Promise.withResolvers<void>();
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    const entry = { write, started, ended };
    for (const thing of about) this.newest.set(thing, entry);
    this.pending.add(entry);
    write.at(write.lifetimeMs, () => (this.pending.has(entry) ? write.expire() : write.end()));
    const aborted = new Promise<undefined>((resolve) =>
      write.signal.addEventListener('abort', () => resolve(undefined)),
    );
    const sendInTurn = async () => {
      // Without a wait it is sent at once, in the handler of the tap.
      if (waiting.length) await Promise.all(waiting.map((one) => this.waitFor(one)));
      start();
      if (write.hasEnded) return undefined;
      write.sentMs = performance.now() + (write.isCommand ? 0 : readingMs);
      return Promise.race([send(), write.confirmed, aborted]);
    };
    const result = sendInTurn();
    const leave = async () => {
      await write.unstoppable;
      this.pending.delete(entry);
      end();
    };
    void result.then(leave, leave);
    return Promise.race([result, aborted]);
  }

  /** An earlier command that is under way may still be answered, unless the newer one is urgent. */
  private replaceEarlier(entry: Entry, isUrgent: boolean) {
    const { write } = entry;
    write.isReplaced = true;
    const isUnderWay = write.sentMs !== undefined && this.pending.has(entry);
    if (isUrgent) write.replaceAll();
    else if (!isUnderWay) write.replace();
  }

  /** Waits for the end of an earlier write, and aborts it when it takes too long. */
  private async waitFor(entry: Entry) {
    const { write, started, ended } = entry;
    await started;
    const isPending = () => this.pending.has(entry);
    const abortAfterMs = write.isCommand ? abortCommandAfterMs : abortEditAfterMs;
    const leftMs = () => (write.sentMs ?? 0) + abortAfterMs - performance.now();
    while (isPending() && leftMs() > 0) await Promise.race([ended, delay(leftMs())]);
    if (write.isCommand) {
      // One that its device has confirmed may still wait for the cloud's answer.
      write.isUnanswered ||= write.sentMs !== undefined && isPending() && !write.isConfirmed;
      write.replace();
    } else if (isPending()) write.expire();
    await ended;
  }

  /** Resolves when the newest write about a thing has ended. */
  whenFree = async (thing: string): Promise<void> => this.newest.get(thing)?.ended;

  /** Resolves to whether everything that the user has changed was sent within this time. */
  finish(timeoutMs: number): Promise<boolean> {
    const all = Promise.all([...this.pending].map(({ ended }) => ended));
    return Promise.race([all.then(() => true), delay(timeoutMs).then(() => false)]);
  }

  /** Ends all writes when the user signs out. */
  clear() {
    for (const { write } of this.pending) write.replace();
  }
}
