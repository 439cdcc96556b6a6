import { ElementRef, inject, signal } from '@angular/core';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { DeviceInfo } from '../model/device';
import { DeviceMessage } from '../model/device-message';
import { timedAttempts } from '../pages/timed-attempt';
import { onAppEventWhileShown } from '../pages/on-app-event';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';

const timeoutMs = 20_000;

/** The broker hears the device; what it has to say of one that is gone is no sign of life. */
const isThere = ({ status }: DeviceMessage) => [1, 3].includes(Number(status));

/**
 * Finds out within 20 s whether a device answers, through the broker or on the home network. Only the
 * newest test tells how it ended, and none does once it was given up or the calling page was left.
 */
export function reachabilityTest() {
  const connection = inject(HomeConnection);
  const mqtt = inject(DeviceMqttService);
  const probe = inject(DeviceProbe);
  const begin = timedAttempts();
  const busy = signal(false);
  let hear = (_message: DeviceMessage) => undefined as void;
  let end = () => undefined as void;

  const cancel = () => {
    end();
    hear = () => undefined;
    busy.set(false);
  };
  onAppEventWhileShown('_mqt', (message) => hear(message));
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  page.addEventListener('ionViewDidLeave', cancel);

  return {
    busy: busy.asReadonly(),
    giveUp: cancel,
    /** Without `info` only the broker can find the device. */
    start(deviceId: string, info: DeviceInfo | undefined, done: (answers: boolean) => void) {
      cancel();
      const attempt = begin();
      end = attempt.end;
      busy.set(true);
      const settle = attempt.ifCurrent((answers: boolean) => {
        cancel();
        done(answers);
      });
      hear = (message) => {
        if (message.device_id === deviceId && isThere(message)) settle(true);
      };
      if (mqtt.whatsMyStatus(deviceId)) return settle(true);
      attempt.after(timeoutMs, () => settle(false));
      connection.open();
      if (info) {
        connection.subscribeDevices([{ id: deviceId, info }]);
        probe.findState(deviceId, info).then(
          () => settle(true),
          (failure: unknown) => console.info('Not on the home network', failure),
        );
      }
      mqtt.unsafePublish(deviceId, info?.encryptKey, null, true);
    },
  };
}
