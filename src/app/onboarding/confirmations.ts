import { computed, inject, signal } from '@angular/core';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { HomeConnection } from '../core/devices/home-connection';
import { DeviceMessage } from '../core/model/device-message';
import { SmartConfigDevice } from '../core/model/device-type';
import { timedAttempts } from '../core/pages/timed-attempt';
import { whenOnline } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';

const requestIntervalMs = 15_000;
const maxRequests = 3;
const confirmationTimeoutMs = 180_000;

/**
 * Waits until the joined devices identify themselves over MQTT with the hash that the cloud
 * expects. Stops when the calling page is destroyed.
 */
export function confirmations(onConfirmed: (device: SmartConfigDevice) => unknown) {
  const ds = inject(DataService);
  const mqtt = inject(DeviceMqttService);
  const { SMART_CONFIG_SUCCESS } = mqtt.getEventConstants();
  const devices = signal<SmartConfigDevice[]>([]);
  const confirmed = computed(() => devices().filter(({ configured }) => configured));
  /** Set after the timeout, when missing devices are given up. */
  const isOver = signal(false);
  const isComplete = computed(() => confirmed().length === devices().length);
  /** Deadline; pausing the application does not extend it. */
  let deadlineMs = 0;

  function requestConfirmations() {
    for (const { device_id, configured } of devices()) {
      const nothing = () => undefined;
      if (!configured) ds.postBlinkbDevice({ device_id, action: 'hashcs' }, nothing, nothing);
    }
  }

  function startWaiting() {
    const attempt = startAttempt();
    const now = Date.now();
    // The deadline passed while the phone was offline: allow one more request.
    if (deadlineMs <= now) deadlineMs = now + requestIntervalMs;
    const timeoutMs = deadlineMs - now;
    let requestCount = 0;
    const request = (elapsedMs: number) => {
      requestConfirmations();
      // Replies are lost while the broker is disconnected.
      if (!mqtt.mqttClosed()) requestCount++;
      const nextMs = elapsedMs + requestIntervalMs;
      if (requestCount < maxRequests && nextMs < timeoutMs)
        attempt.after(nextMs, () => request(nextMs));
    };
    request(0);
    attempt.after(timeoutMs, () => isOver.set(true));
  }

  function onMessage(message: DeviceMessage) {
    if (!('ev' in message) || typeof message.ev !== 'object') return;
    const { ev, device_id } = message;
    if (ev.name !== SMART_CONFIG_SUCCESS) return;
    const found = devices().find((one) => one.device_id === device_id && one.hash === ev.val);
    if (!found) return;
    const device = { ...found, cs: ev.cs ?? found.cs, configured: true };
    devices.update((all) => all.map((one) => (one === found ? device : one)));
    onConfirmed(device);
  }

  // Messages may have been missed. Must be subscribed before `timedAttempts` is called, whose
  // overdue timeouts also fire on resume.
  const restartWaiting = () => {
    if (devices().length && !isOver() && !isComplete()) startWaiting();
  };
  onAppEvent('__resumed', restartWaiting);
  whenOnline(restartWaiting);
  onAppEvent('_mqt', onMessage);
  const startAttempt = timedAttempts();
  inject(HomeConnection).open();

  return {
    devices: devices.asReadonly(),
    confirmed,
    /** Whether the waiting has ended. */
    isOver: computed(() => isOver() || isComplete()),
    waitFor(joined: SmartConfigDevice[]) {
      devices.set(joined);
      isOver.set(false);
      deadlineMs = Date.now() + confirmationTimeoutMs;
      startWaiting();
    },
  };
}
