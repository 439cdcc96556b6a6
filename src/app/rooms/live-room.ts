import { computed, signal } from '@angular/core';
import { ScreenDevices } from '../core/devices/screen-devices';
import { RoomSummary } from '../core/model/device';

/** A room as its tile shows it: the cloud's summary, corrected by the devices' own reports. */
export class LiveRoom {
  readonly record;
  /** Whether a request for the room is running. */
  readonly busy = signal(false);

  readonly devices = computed(() => {
    // Read so that this follows every new device list.
    this.screenDevices.devices();
    return this.deviceInfos().flatMap(({ device_id }) => this.screenDevices.find(device_id) ?? []);
  });
  /** At least one device is reachable; until then the counts are old. */
  readonly isReachable = computed(() => this.devices().some(({ isReachable }) => isReachable()));
  /** Without switches that the user has hidden. */
  readonly switchCount = computed(
    () =>
      this.record().totalAppliances -
      this.devices().reduce((sum, { hiddenSwitches }) => sum + hiddenSwitches().size, 0),
  );
  /** Number of switches that are on. */
  readonly onCount = computed(() => {
    if (!this.devices().some(({ relays }) => relays().length))
      return Math.min(this.record().activeAppliances, this.switchCount());
    return this.deviceInfos().reduce((sum, { device_id, activeAppliances = 0 }) => {
      const { relays, hiddenSwitches } = this.screenDevices.find(device_id) ?? {};
      if (!relays?.().length) return sum + activeAppliances;
      return sum + relays().filter((on, index) => on && !hiddenSwitches!().has(index + 1)).length;
    }, 0);
  });

  constructor(
    record: RoomSummary,
    private readonly screenDevices: ScreenDevices,
  ) {
    this.record = signal(record);
  }

  /** Call it before the room is turned off; the returned function then shows the room as off. */
  prepareTurnOff() {
    const relaysBefore = this.devices().map((device) => [device, device.relays()] as const);
    return () => {
      // A device that has reported a change meanwhile may have been switched on again.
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
