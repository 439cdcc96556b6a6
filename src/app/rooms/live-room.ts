import { computed, signal } from '@angular/core';
import { DeviceFeed } from '../core/devices/device-feed';
import { RoomSummary } from '../core/model/device';

/** One room as its tile shows it: the cloud's summary, corrected by what the devices themselves say. */
export class LiveRoom {
  readonly record;
  /** A request for the room is under way. */
  readonly busy = signal(false);

  readonly devices = computed(() => {
    // Every new list may bring other ones.
    this.feed.devices();
    return this.infos().flatMap(({ device_id }) => this.feed.device(device_id) ?? []);
  });
  /** Somebody in the room is there; before that its numbers are old ones. */
  readonly present = computed(() => this.devices().some(({ reachable }) => reachable()));
  /** How many of its switches are on. */
  readonly on = computed(() => {
    if (!this.devices().some(({ relays }) => relays().length))
      return this.record().activeAppliances;
    return this.infos().reduce((sum, { device_id, activeAppliances = 0 }) => {
      const relays = this.feed.device(device_id)?.relays() ?? [];
      return sum + (relays.length ? relays.filter(Boolean).length : activeAppliances);
    }, 0);
  });

  constructor(
    record: RoomSummary,
    private readonly feed: DeviceFeed,
  ) {
    this.record = signal(record, { equal: () => false });
  }

  /** For the moment when all of it is told to go off; the result shows that it did. */
  turningOff() {
    const before = this.devices().map((device) => [device, device.relays()] as const);
    return () => {
      const record = this.record();
      for (const part of [record, ...this.infos()]) part.activeAppliances = 0;
      // Whoever reported a change since then may have been switched on again.
      for (const [{ relays }, known] of before)
        if (relays() === known) relays.set(known.map(() => false));
      this.record.set(record);
    };
  }

  private infos = () => (this.record().device_info ?? []).filter((info) => info !== null);
}
