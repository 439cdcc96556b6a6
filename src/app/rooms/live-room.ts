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
  /** Its switches, but for those that the user has hidden. */
  readonly total = computed(
    () =>
      this.record().totalAppliances -
      this.devices().reduce((sum, { hiddenSwitches: hidden }) => sum + hidden().size, 0),
  );
  /** How many of them are on. */
  readonly on = computed(() => {
    if (!this.devices().some(({ relays }) => relays().length))
      return Math.min(this.record().activeAppliances, this.total());
    return this.infos().reduce((sum, { device_id, activeAppliances = 0 }) => {
      const { relays, hiddenSwitches: hidden } = this.feed.device(device_id) ?? {};
      if (!relays?.().length) return sum + activeAppliances;
      return sum + relays().filter((on, at) => on && !hidden!().has(at + 1)).length;
    }, 0);
  });

  constructor(
    record: RoomSummary,
    private readonly feed: DeviceFeed,
  ) {
    this.record = signal(record);
  }

  /** For the moment when all of it is told to go off; the result shows that it did. */
  turningOff() {
    const before = this.devices().map((device) => [device, device.relays()] as const);
    return () => {
      // Whoever reported a change since then may have been switched on again.
      for (const [{ relays }, known] of before)
        if (relays() === known) relays.set(known.map(() => false));
      this.record.update((record) => ({
        ...record,
        activeAppliances: 0,
        device_info: record.device_info.map((info) => info && { ...info, activeAppliances: 0 }),
      }));
    };
  }

  private infos = () => (this.record().device_info ?? []).filter((info) => info !== null);
}
