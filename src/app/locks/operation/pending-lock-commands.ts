import { Service } from '@angular/core';

/** A command sent to a lock over any channel. */
export interface LockCommand {
  readonly locked: boolean;
  /** By `performance.now()`. */
  readonly sentMs: number;
}

/** The phone waits 40 s for the cloud, which may keep trying to reach the gateway or dongle. */
const maxAgeMs = 3 * 60_000;

/**
 * Commands without a known result, which may still take effect. They outlive the lock's screen: a
 * lost "Unlock" can still open the door.
 */
@Service()
export class PendingLockCommands {
  private readonly commands = new Map<string, readonly LockCommand[]>();

  /** `lockId` is the `_id` of the lock's record. */
  add(lockId: string, locked: boolean): LockCommand {
    const command = { locked, sentMs: performance.now() };
    this.commands.set(lockId, [...this.getPending(lockId), command]);
    return command;
  }

  /** Call when the command cannot take effect any more. */
  remove(lockId: string, command: LockCommand) {
    this.commands.set(
      lockId,
      this.getPending(lockId).filter((one) => one !== command),
    );
  }

  /**
   * The lock has carried it out. It stays pending if a later command overlapped: either may have
   * come last.
   */
  confirm(lockId: string, command: LockCommand) {
    if (this.getPending(lockId).at(-1) === command) this.remove(lockId, command);
  }

  /** Whether a pending command may still change the lock from this state. */
  mayStillChange = (lockId: string, locked: boolean) =>
    this.getPending(lockId).some((command) => command.locked !== locked);

  private getPending = (lockId: string) =>
    (this.commands.get(lockId) ?? []).filter(({ sentMs }) => performance.now() - sentMs < maxAgeMs);
}
