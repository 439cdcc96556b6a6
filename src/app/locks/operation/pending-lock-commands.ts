import { inject, Service } from '@angular/core';
import { LocalService } from '../../core/storage/local.service';
import { detectSleep } from '../../core/sleep-detector';

/** A command sent to a lock over any channel. */
export interface LockCommand {
  readonly locked: boolean;
  /** By `performance.now()`. */
  readonly sentMs: number;
  /** Whether the phone has slept since: a result is then too old to tell the lock's state. */
  readonly hasSlept: () => boolean;
}

/** The cloud may keep trying to reach the gateway or dongle after the phone's request has ended. */
const maxAgeMs = 3 * 60_000;

/**
 * Commands without a known result, which may still take effect. They outlive the lock's screen and a
 * restart of the application: a lost "Unlock" can still open the door.
 */
@Service()
export class PendingLockCommands {
  private readonly local = inject(LocalService);
  private readonly commands = new Map<string, readonly LockCommand[]>();

  constructor() {
    const startedMs = Date.now() - performance.now();
    for (const [lockId, sent] of Object.entries(this.local.getSentLockCommands()))
      this.commands.set(
        lockId,
        sent.map(({ locked, atMs }) => ({
          locked,
          // The clock may have been set back.
          sentMs: Math.min(atMs - startedMs, performance.now()),
          hasSlept: () => true,
        })),
      );
  }

  /** `lockId` is the `_id` of the lock's record. */
  add(lockId: string, locked: boolean): LockCommand {
    const { hasSlept, stop } = detectSleep();
    setTimeout(stop, maxAgeMs);
    const command = { locked, sentMs: performance.now(), hasSlept };
    this.set(lockId, [...this.getPending(lockId), command]);
    return command;
  }

  /** Call when the command cannot take effect any more. */
  remove(lockId: string, command: LockCommand) {
    this.set(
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

  private set(lockId: string, commands: readonly LockCommand[]) {
    this.commands.set(lockId, commands);
    const startedMs = Date.now() - performance.now();
    const stored = [...this.commands.keys()].map((id) => {
      const sent = this.getPending(id).map(({ locked, sentMs }) => ({
        locked,
        atMs: Math.round(startedMs + sentMs),
      }));
      return [id, sent] as const;
    });
    this.local.setSentLockCommands(
      Object.fromEntries(stored.filter(([, { length }]) => length > 0)),
    );
  }
}
