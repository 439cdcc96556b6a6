import { ElementRef, inject, signal } from '@angular/core';
import { DeviceInfo } from '../model/device';
import { DeviceMessage } from '../model/device-message';
import { onAppEventWhileShown } from '../pages/on-app-event';
import { timedAttempts } from '../pages/timed-attempt';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';

const timeoutMs = 20_000;

/** The broker also sends messages about devices that have gone offline. */
const isOnline = ({ status }: DeviceMessage) => [1, 3].includes(Number(status));

/**
 * Tests whether a device is reachable through the broker or on the LAN. A new test cancels the one
 * before; so does leaving the calling page.
 */
export function reachabilityTest() {
  const connection = inject(HomeConnection);
  const mqtt = inject(DeviceMqttService);
  const probe = inject(DeviceProbe);
  const startAttempt = timedAttempts();
  const busy = signal(false);
  let onMessage = (_message: DeviceMessage) => undefined as void;
  let endAttempt = () => undefined as void;

  const cancel = () => {
    endAttempt();
    onMessage = () => undefined;
    busy.set(false);
  };
  onAppEventWhileShown('_mqt', (message) => onMessage(message));
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  page.addEventListener('ionViewDidLeave', cancel);

  return {
    busy: busy.asReadonly(),
    cancel,
    /** Without `info` the device is only searched through the broker. */
    start(
      deviceId: string,
      info: DeviceInfo | undefined,
      onResult: (isReachable: boolean) => void,
    ) {
      cancel();
      const attempt = startAttempt();
      endAttempt = attempt.end;
      busy.set(true);
      const finish = attempt.ifCurrent((isReachable: boolean) => {
        cancel();
        onResult(isReachable);
      });
      onMessage = (message) => {
        if (message.device_id === deviceId && isOnline(message)) finish(true);
      };
      if (mqtt.whatsMyStatus(deviceId)) return finish(true);
      attempt.after(timeoutMs, () => finish(false));
      connection.open();
      if (info) {
        connection.subscribeDevices([{ id: deviceId, info }]);
        probe.findState(deviceId, info).then(
          () => finish(true),
          (failure: unknown) => console.info('The device is not on the LAN', failure),
        );
      }
      mqtt.unsafePublish(deviceId, info?.encryptKey, null, true);
    },
  };
}
