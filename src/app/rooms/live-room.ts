import { computed, signal } from '@angular/core';
import { ScreenDevices } from '../core/devices/screen-devices';
import { RoomSummary } from '../core/model/device';

/** One room as its tile shows it: the cloud's summary, corrected by what the devices themselves say. */
export class LiveRoom {
  readonly record;
  /** A request for the room is under way. */
  readonly busy = signal(false);

  readonly devices = computed(() => {
    // Every new list may bring other ones.
    this.screenDevices.devices();
    return this.deviceInfos().flatMap(({ device_id }) => this.screenDevices.find(device_id) ?? []);
  });
  /** Somebody in the room is there; before that its numbers are old ones. */
  readonly isReachable = computed(() => this.devices().some(({ isReachable }) => isReachable()));
  /** Its switches, but for those that the user has hidden. */
  readonly switchCount = computed(
    () =>
      this.record().totalAppliances -
      this.devices().reduce((sum, { hiddenSwitches: hidden }) => sum + hidden().size, 0),
  );
  /** How many of them are on. */
  readonly onCount = computed(() => {
    if (!this.devices().some(({ relays }) => relays().length))
      return Math.min(this.record().activeAppliances, this.switchCount());
    return this.deviceInfos().reduce((sum, { device_id, activeAppliances = 0 }) => {
      const { relays, hiddenSwitches: hidden } = this.screenDevices.find(device_id) ?? {};
      if (!relays?.().length) return sum + activeAppliances;
      return sum + relays().filter((on, at) => on && !hidden!().has(at + 1)).length;
    }, 0);
  });

  constructor(
    record: RoomSummary,
    private readonly screenDevices: ScreenDevices,
  ) {
    this.record = signal(record);
  }

  /** For the moment when all of it is told to go off; the result shows that it did. */
  prepareTurnOff() {
    const relaysBefore = this.devices().map((device) => [device, device.relays()] as const);
    return () => {
      // Whoever reported a change since then may have been switched on again.
      for (const [{ relays }, previous] of relaysBefore)
        if (relays() === previous) relays.set(previous.map(() => false));
      this.record.update((record) => ({
        ...record,
        activeAppliances: 0,
        device_info: record.device_info.map((info) => info && { ...info, activeAppliances: 0 }),
      }));
    };
  }

  private deviceInfos = () => (this.record().device_info ?? []).filter((info) => info !== null);
}
