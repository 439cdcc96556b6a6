import { commandLifetimeMs } from '../rest/calls';
import { tapNow } from '../rest/write-order';

/** Timers pause while the phone sleeps: a longer gap between two ticks means that it slept. */
const sleepGapMs = 3000;
const tickMs = 1000;

/** Returns whether the value has changed since this call; getting a first value is no change. */
export function watchForChange<Value>(read: () => Value | undefined): () => boolean {
  let before = read();
  return () => {
    before ??= read();
    return read() !== before;
  };
}

/**
 * A command on its way to a device. It may be repeated only while no newer command or report exists and
 * the phone has not slept. It is watched until its end is known: the user must see it or read it.
 */
export class PendingCommand {
  /** Reports that arrive earlier cannot confirm it. */
  isSent = false;
  /** What the cloud or the device answered; undefined without an answer. */
  accepted?: boolean;
  /** Nothing of it is sent any more: it was accepted, confirmed or cancelled. */
  hasEnded = false;
  /** There is nothing to tell the user: it was confirmed or replaced, or they have been told. */
  isSettled = false;
  /** Sends it again; undefined when that was done or must not be. */
  repeat?: (() => void) | undefined;
  /** The newer command that has replaced it. */
  private successor?: PendingCommand;
  /** The last time at which the phone was awake; infinite until the first timeout starts. */
  private awakeMs = Infinity;
  private readonly cancellation = new AbortController();
  readonly signal = this.cancellation.signal;
  private readonly confirmation = Promise.withResolvers<undefined>();
  /** Resolves when a report of the device shows that it has executed the command. */
  readonly confirmed = this.confirmation.promise;

  /**
   * `on` is the state that an on/off command sets. `isConfirmed` is called at each report of the device:
   * whether it has executed this command, or another one since. `isShown` tells whether the device
   * shows what the user wanted.
   */
  constructor(
    readonly on?: boolean,
    private readonly isConfirmed = () => false,
    readonly isShown = isConfirmed,
    readonly tap = tapNow(),
  ) {}

  /** It must not be sent any more. */
  get isObsolete(): boolean {
    return this.hasEnded || this.hasSlept() || this.remainingMs <= 0;
  }

  /** Until the end of its lifetime, by the clock. */
  get remainingMs(): number {
    return this.tap.atMs + commandLifetimeMs - Date.now();
  }

  /** Measures wall-clock time from the tap, including the time that the phone sleeps. */
  startTimeout(timeoutMs: number, onTimeout: () => void = () => undefined) {
    this.awakeMs = Date.now();
    const timer = setInterval(() => {
      if (!this.hasSlept()) this.awakeMs = Date.now();
      if (Date.now() - this.tap.atMs < timeoutMs) return;
      clearInterval(timer);
      onTimeout();
    }, tickMs);
  }

  /** Also aborts its requests. */
  cancel() {
    this.hasEnded = true;
    this.cancellation.abort();
  }

  /** Call when its end is known. */
  settle() {
    this.isSettled = true;
    this.cancel();
  }

  replaceBy(newer: PendingCommand) {
    this.successor = newer;
    this.settle();
  }

  /** Call when the device reports its state. */
  onReport() {
    if (!this.isSent || !this.isConfirmed()) return;
    this.hasEnded = true;
    this.isSettled = true;
    this.accepted = true;
    this.confirmation.resolve(undefined);
  }

  /**
   * Call when it was executed, perhaps after a newer command: that one is then sent again, once and
   * within its lifetime.
   */
  onExecuted() {
    const { newest } = this;
    if (newest === this || !newest.accepted || newest.remainingMs <= 0) return;
    const { repeat } = newest;
    newest.repeat = undefined;
    repeat?.();
  }

  private get newest(): PendingCommand {
    return this.successor?.newest ?? this;
  }

  private hasSlept = () => Date.now() - this.awakeMs > sleepGapMs;
}
