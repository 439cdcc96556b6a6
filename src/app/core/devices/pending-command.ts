import { commandLifetimeMs } from '../rest/calls';
import { Tap, Write } from '../rest/write';

/** For the device to confirm what the cloud has accepted, and for switches with two buttons. */
export const confirmTimeoutMs = 20_000;

/** Returns whether the value has changed since this call; getting a first value is no change. */
export function watchForChange<Value>(read: () => Value | undefined): () => boolean {
  let before = read();
  return () => {
    before ??= read();
    return read() !== before;
  };
}

/**
 * Returns whether a curtain has moved towards the target since this call. Inverted ones open to 0: either end
 * counts, unless the curtain may still have been on its way by an earlier command.
 */
export function watchForMove(
  read: () => number | undefined,
  target: number,
  hasEarlier: boolean,
): () => boolean {
  let before = read();
  return () => {
    const now = read();
    before ??= now;
    if (now === undefined || before === undefined || now === before) return false;
    const isEnd = (position: number) => position === 0 || position === 100;
    const mayBeInverted = isEnd(now) && (!hasEarlier || isEnd(before));
    return mayBeInverted || Math.abs(now - target) < Math.abs(before - target);
  };
}

/** A command on its way to a device, watched until its end is known: the user must see it or read it. */
export class PendingCommand extends Write {
  /** Reports that arrive earlier cannot confirm it. */
  isSent = false;
  /** What the cloud or the device answered; undefined without an answer. */
  accepted?: boolean;
  /** There is nothing to tell the user: it was confirmed, or they have been told. */
  isSettled = false;
  /** Called at each report: whether the device has executed this command, or another one since. */
  isExecuted = () => this.isShown();

  /**
   * `on` is the state that an on/off command sets. `isShown` tells whether the device shows what the user
   * wanted.
   */
  constructor(
    readonly on?: boolean,
    readonly isShown = () => false,
    tap?: Tap,
  ) {
    super(commandLifetimeMs, tap);
  }

  /** Whether reports may still confirm it. */
  get isWatched(): boolean {
    return !this.isReplaced || !this.signal.aborted;
  }

  /** Call when the device reports its state. */
  onReport() {
    if (!this.isSent || !this.isExecuted()) return;
    this.isSettled = true;
    this.accepted = true;
    this.confirm();
  }
}
