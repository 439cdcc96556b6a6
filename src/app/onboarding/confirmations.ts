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
 * Waits until devices that joined the Wi-Fi have proved themselves over the broker: each says the
 * hash that the cloud gave for it, and its secret; `proven` hears of each. The waiting ends with the
 * calling page.
 */
export function confirmations(onConfirmed: (device: SmartConfigDevice) => unknown) {
  const ds = inject(DataService);
  const mqtt = inject(DeviceMqttService);
  const { SMART_CONFIG_SUCCESS } = mqtt.getEventConstants();
  const devices = signal<SmartConfigDevice[]>([]);
  const confirmed = computed(() => devices().filter(({ configured }) => configured));
  /** Whoever is silent now is not waited for any longer. */
  const isOver = signal(false);
  const isComplete = computed(() => confirmed().length === devices().length);
  /** However often the user looks away. */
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
    // The time ran out while nobody could hear: one more question is still answered.
    if (deadlineMs <= now) deadlineMs = now + requestIntervalMs;
    const timeoutMs = deadlineMs - now;
    let requestCount = 0;
    const request = (delayMs: number) => {
      requestConfirmations();
      // What devices say while the broker is away is lost.
      if (!mqtt.mqttClosed()) requestCount++;
      const next = delayMs + requestIntervalMs;
      if (requestCount < maxRequests && next < timeoutMs) attempt.after(next, () => request(next));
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

  // Who slept or had no cloud has heard nothing. This must come before the limits that passed meanwhile.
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
    confirmed: confirmed,
    /** Nobody is waited for any more. */
    isOver: computed(() => isOver() || isComplete()),
    waitFor(joined: SmartConfigDevice[]) {
      devices.set(joined);
      isOver.set(false);
      deadlineMs = Date.now() + confirmationTimeoutMs;
      startWaiting();
    },
  };
}
