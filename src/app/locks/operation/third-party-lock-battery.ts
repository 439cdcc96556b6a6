import { inject, Service, signal } from '@angular/core';
import { delay } from '../../core/delay';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { LocalService } from '../../core/storage/local.service';
import { LockVendorSdk } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { ShownLock } from '../frame/shown-lock';

const maxAgeMs = 4 * 60_000;
const timeoutMs = 10_000;

/** Battery of a third-party lock, which can only be read over Bluetooth. */
@Service({ autoProvided: false })
export class ThirdPartyLockBattery {
  private readonly ble = inject(BLEService);
  private readonly finder = inject(LockFinder);
  private readonly local = inject(LocalService);
  private readonly lock = inject(ShownLock);
  private readonly id = this.lock.record().wd_id;
  /** Whether this phone can read it. */
  readonly isReadable = inject(LockVendorSdk).isAvailable;

  /** In percent; null until known. */
  readonly level = signal<number | null>(null);
  readonly isReading = signal(false);
  /** Resolves when the current reading has ended or timed out. */
  whenRead: Promise<unknown> = Promise.resolve();

  /** Reuses a recent value. */
  async load() {
    const { battery, timestamp } = this.local.getLockBatteryLevel()?.[this.id] ?? {};
    const readAt = Number(timestamp) || 0;
    if (Date.now() - readAt <= maxAgeMs) this.level.set(Number(battery) || 0);
    // Users with a gateway need no Bluetooth, and are not asked to enable it.
    else if (!this.lock.hasGateway() || (await this.ble.isBluetoothOn())) await this.read();
  }

  async read() {
    if (!this.isReadable || this.isReading()) return;
    this.isReading.set(true);
    const ended = this.readFromLock().catch((error: unknown) =>
      console.info("The lock's battery could not be read", error),
    );
    this.whenRead = Promise.race([ended, delay(timeoutMs)]);
    await this.whenRead;
    this.isReading.set(false);
  }

  private async readFromLock() {
    const access = await this.finder.find(this.id, { quiet: false });
    if (typeof access === 'string') return;
    const { lockData, lockMac } = access;
    const { battery_level } = await this.ble.tongTongLockBattery(lockData, lockMac);
    if (typeof battery_level !== 'number') return;
    this.level.set(battery_level);
    this.local.setLockBatteryLevel(battery_level, this.id, Date.now());
  }
}
