import { computed, effect, inject, Service, signal } from '@angular/core';
import { EventsService } from '../events.service';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';

/** Connecting takes a moment. */
const graceMs = 3000;
const reloadIntervalMs = 60_000;

/**
 * While the broker is unreachable but the cloud is not, the state of the devices is taken from the cloud's
 * lists, which are loaded every minute.
 */
@Service()
export class BrokerOutage {
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly isDisconnected = computed(
    () => this.mqtt.mqttClosed() && this.local.getInternetStatus() === 'online',
  );
  readonly isActive = signal(false);

  constructor() {
    effect((cleanUp) => {
      if (!this.isDisconnected()) return this.isActive.set(false);
      const start = setTimeout(() => {
        this.isActive.set(true);
        this.reload();
      }, graceMs);
      const interval = setInterval(() => document.hidden || this.reload(), reloadIntervalMs);
      cleanUp(() => {
        clearTimeout(start);
        clearInterval(interval);
      });
    });
  }

  /** Does nothing while the devices report through the broker. */
  reload() {
    if (this.isActive()) this.events.publish('REFRESH_DEVICES', {});
  }
}
