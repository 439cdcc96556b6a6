import { Service } from '@angular/core';

/** What a lock was told to do, by whichever road. */
export interface LockCommand {
  readonly locked: boolean;
  /** By `performance.now()`. */
  readonly sentMs: number;
}

/** The phone waits 40 s for the cloud, which may then still have a gateway or a dongle at work. */
const maxAgeMs = 3 * 60_000;

/**
 * What this phone told the locks and may still happen, since nobody has said what became of it. It
 * outlives the lock's screen: an "Unlock" that was lost there can still open the door.
 */
@Service()
export class PendingLockCommands {
  private readonly commands = new Map<string, readonly LockCommand[]>();

  /** `lock` is the id of its record. */
  add(lockId: string, locked: boolean): LockCommand {
    const command = { locked, sentMs: performance.now() };
    this.commands.set(lockId, [...this.getPending(lockId), command]);
    return command;
  }

  /** It will not happen any more. */
  remove(lockId: string, command: LockCommand) {
    this.commands.set(
      lockId,
      this.getPending(lockId).filter((one) => one !== command),
    );
  }

  /** The lock has obeyed. One that overlapped with a later order stays open: either may have come last. */
  confirm(lockId: string, command: LockCommand) {
    if (this.getPending(lockId).at(-1) === command) this.remove(lockId, command);
  }

  /** Whether the lock may still be brought, or have been brought, into the other state. */
  mayStillChange = (lockId: string, locked: boolean) =>
    this.getPending(lockId).some((command) => command.locked !== locked);

  private getPending = (lockId: string) =>
    (this.commands.get(lockId) ?? []).filter(({ sentMs }) => performance.now() - sentMs < maxAgeMs);
}
