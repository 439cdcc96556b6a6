import { lanTimeoutMs } from '../transport/transport';

/** A tap of the user, by the clock and by `performance.now()`. */
export interface Tap {
  readonly atMs: number;
  readonly sinceStartMs: number;
}

export const tapNow = (): Tap => ({ atMs: Date.now(), sinceStartMs: performance.now() });

/** Of a change to a record; it includes waiting for earlier ones and loading the newest record. */
const editLifetimeMs = 40_000;
/** How long the cloud may still execute what it has not answered. */
export const lateExecutionMs = 20_000;
/** Timers pause while the phone sleeps, so that the clock is read at least this often. */
const tickMs = 1000;

/**
 * What the user has changed by a tap: a command to a device, or an edit of a record. When it ends, everything
 * that is still sent for it is aborted.
 */
export class Write {
  /** Commands have a lifetime of their own, and only the newest one counts. */
  readonly isCommand: boolean;
  readonly lifetimeMs: number;
  /**
   * When it was last sent, by `performance.now()`; undefined while it waits. For an edit that still loads the
   * newest record: the latest time at which it is sent.
   */
  sentMs?: number;
  /**
   * A newer one counts, or the user has signed out. A request that is under way may still be answered, but
   * nothing more is sent, and the user need not be told how it ended.
   */
  isReplaced = false;
  /** It took too long, which the user is told. */
  isExpired = false;
  /** One of its requests got no answer from the cloud, which may still execute it. */
  isUnanswered = false;
  private earlier: readonly Write[] = [];
  /** The device has reported that it has executed the command, perhaps before the cloud has answered. */
  isConfirmed = false;
  private readonly confirmation = Promise.withResolvers<undefined>();
  readonly confirmed = this.confirmation.promise;
  /** Ends with requests that cannot be aborted: later writes wait for them. */
  unstoppable: Promise<unknown> = Promise.resolve();
  private readonly ending = new AbortController();
  readonly signal = this.ending.signal;

  constructor(
    commandLifetimeMs?: number,
    readonly tap = tapNow(),
  ) {
    this.isCommand = commandLifetimeMs !== undefined;
    this.lifetimeMs = commandLifetimeMs ?? editLifetimeMs;
  }

  /** Includes the time that the phone slept, and ignores that its clock was set back. */
  get ageMs(): number {
    const { atMs, sinceStartMs } = this.tap;
    return Math.max(Date.now() - atMs, performance.now() - sinceStartMs);
  }

  /** How long a request on the LAN may take for it. */
  get lanLimitMs(): number {
    return Math.min(lanTimeoutMs, this.lifetimeMs - this.ageMs);
  }

  /** Timers pause while the phone sleeps, so that none may have ended it in time. */
  expireIfDue() {
    if (this.ageMs >= this.lifetimeMs) this.expire();
  }

  /** What was sent for it is aborted. */
  get hasEnded(): boolean {
    this.expireIfDue();
    return this.signal.aborted;
  }

  /** Nothing more may be sent for it. */
  get isObsolete(): boolean {
    return this.hasEnded || this.isReplaced || this.isConfirmed;
  }

  /** The device may still execute an earlier command after this one. */
  get isOvertaking(): boolean {
    return this.earlier.some((one) => one.isUnanswered || one.isOvertaking);
  }

  /** Another one about the same thing was tapped shortly before. */
  get hasEarlier(): boolean {
    return !!this.earlier.length;
  }

  /** Call with the earlier writes about the same thing. */
  follow(earlier: readonly Write[]) {
    this.earlier = earlier.filter(({ ageMs }) => ageMs < lateExecutionMs);
  }

  confirm() {
    this.isConfirmed = true;
    this.confirmation.resolve(undefined);
  }

  end() {
    this.ending.abort();
  }

  expire() {
    this.isExpired ||= !this.signal.aborted;
    this.end();
  }

  replace() {
    this.isReplaced = true;
    this.end();
  }

  /** Also replaces the earlier ones, which may still be under way. */
  replaceAll() {
    for (const write of this.earlier) write.replaceAll();
    this.replace();
  }

  /** Calls the handler at this age. */
  at(ageMs: number, handler: () => void) {
    const leftMs = ageMs - this.ageMs;
    if (leftMs <= 0) handler();
    else setTimeout(() => this.at(ageMs, handler), Math.min(leftMs, tickMs));
  }
}
