import { Service } from '@angular/core';

/** What a lock was told to do, by whichever road. */
export interface LockOrder {
  readonly locked: boolean;
  /** By `performance.now()`. */
  readonly sentMs: number;
}

/** The phone waits 40 s for the cloud, which may then still have a gateway or a dongle at work. */
const lifeMs = 3 * 60_000;

/**
 * What this phone told the locks and may still happen, since nobody has said what became of it. It
 * outlives the lock's screen: an "Unlock" that was lost there can still open the door.
 */
@Service()
export class LockOrders {
  private readonly orders = new Map<string, readonly LockOrder[]>();

  /** `lock` is the id of its record. */
  send(lock: string, locked: boolean): LockOrder {
    const order = { locked, sentMs: performance.now() };
    this.orders.set(lock, [...this.openOf(lock), order]);
    return order;
  }

  /** It will not happen any more. */
  withdraw(lock: string, order: LockOrder) {
    this.orders.set(
      lock,
      this.openOf(lock).filter((one) => one !== order),
    );
  }

  /** The lock has obeyed. One that overlapped with a later order stays open: either may have come last. */
  settle(lock: string, order: LockOrder) {
    if (this.openOf(lock).at(-1) === order) this.withdraw(lock, order);
  }

  /** Whether the lock may still be brought, or have been brought, into the other state. */
  isInDoubt = (lock: string, locked: boolean) =>
    this.openOf(lock).some((order) => order.locked !== locked);

  private openOf = (lock: string) =>
    (this.orders.get(lock) ?? []).filter(({ sentMs }) => performance.now() - sentMs < lifeMs);
}
