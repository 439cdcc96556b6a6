import { Service } from '@angular/core';

/** A tap of the user: its sequence number and its time. */
export interface Tap {
  readonly sequence: number;
  readonly atMs: number;
}

let taps = 0;
export const tapNow = (): Tap => ({ sequence: ++taps, atMs: Date.now() });

/** A write that was sent, tracked until no older one can overwrite its effect. */
export class PendingWrite {
  isAccepted = false;
  private readonly supersession = Promise.withResolvers<undefined>();
  /** Resolves when later writes cover everything that it is about. */
  readonly superseded = this.supersession.promise;
  isSuperseded = false;

  constructor(
    readonly about: readonly string[],
    readonly tap: Tap,
    /** Sends it again; undefined once that was done or is no longer needed. */
    public repeat: (() => void) | undefined,
  ) {}

  supersede() {
    this.isSuperseded = true;
    this.supersession.resolve(undefined);
  }
}

/**
 * The order of writes about the same thing: the one that was tapped last counts, whichever was sent first.
 * If the cloud accepts an older one after it, the last one is sent again.
 */
@Service()
export class WriteOrder {
  /** The write that was tapped last, by what it is about. */
  private readonly latest = new Map<string, PendingWrite>();
  private readonly pending = new Set<PendingWrite>();

  /** Registers a write; false when later ones cover everything that it is about. */
  register(write: PendingWrite): boolean {
    const isLatest = (subject: string) =>
      (this.latest.get(subject)?.tap.sequence ?? 0) < write.tap.sequence;
    const subjects = write.about.filter(isLatest);
    if (!subjects.length) return false;
    for (const subject of subjects) this.latest.set(subject, write);
    for (const older of this.pending)
      if (!older.about.some((subject) => this.latest.get(subject) === older)) older.supersede();
    this.pending.add(write);
    return true;
  }

  /** The write has ended; `isAccepted` when the cloud has made the change. */
  settle(write: PendingWrite, isAccepted: boolean) {
    write.isAccepted = isAccepted;
    this.pending.delete(write);
    const related = new Set(write.about.map((subject) => this.latest.get(subject)!));
    for (const latest of related) {
      if (latest !== write && latest.isAccepted && isAccepted) this.repeat(latest);
      if (!this.hasOlder(latest)) latest.repeat = undefined;
    }
  }

  private repeat(write: PendingWrite) {
    const { repeat } = write;
    write.repeat = undefined;
    repeat?.();
  }

  /** Whether an older write about the same may still be accepted. */
  private hasOlder = (write: PendingWrite) =>
    [...this.pending].some((other) => other.about.some((subject) => write.about.includes(subject)));
}
