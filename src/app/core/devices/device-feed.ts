import { computed, ElementRef, inject, signal } from '@angular/core';
import { DeviceMqttService } from '../channels/device-mqtt.service';
import { inTurns } from '../channels/in-turns';
import { LanDeviceState } from '../channels/local-comm.service';
import { DeviceReachability } from '../model/device';
import { DeviceMessage, DeviceStateMessage } from '../model/device-message';
import { whileShown } from '../pages/while-shown';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';
import { KnownDevice } from './known-device';
import { LiveDevice, LiveSwitch } from './live-device';
import { ScreenRules, screenRules } from './screen-rules';
import { sensesSomething } from './sensors';

const silenceMs = 5000;
/** What the broker says of a device that has gone. */
const absent = 2;

/** The devices of one screen, kept up to date while it is shown. Ask for it in the page or in its state service. */
export function deviceFeed(screen: keyof typeof screenRules): DeviceFeed {
  const feed = new DeviceFeed(screenRules[screen]);
  whileShown('_mqt', feed.hear);
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const connection = inject(HomeConnection);
  page.addEventListener('ionViewWillEnter', () => {
    connection.open();
    feed.catchUp();
  });
  return feed;
}

export class DeviceFeed {
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private byId = new Map<string, LiveDevice>();

  /** In the order of the cloud's list. */
  readonly devices = signal<readonly LiveDevice[]>([]);

  /** Outputs by what their devices say; those of which nobody knows count as unreachable. */
  readonly counts = computed(() => {
    let [all, on, off] = [0, 0, 0];
    for (const device of this.devices()) {
      all += device.about().switches.length;
      for (const state of device.states()) {
        if (state) on++;
        else if (state === false) off++;
      }
    }
    return { on, off, unreachable: Math.max(0, all - on - off) };
  });

  constructor(readonly rules: ScreenRules) {}

  /**
   * Takes a list of the cloud. What a device said itself outlives the list; `statuses` are what the
   * screen before knew and count for devices that are new here.
   */
  know(devices: KnownDevice[], statuses: Record<string, DeviceReachability> = {}) {
    const before = this.byId;
    this.byId = new Map();
    for (const about of devices) {
      const known = before.get(about.id);
      known?.about.set(about);
      this.byId.set(about.id, known ?? this.meet(about, statuses[about.id]));
    }
    this.devices.set([...this.byId.values()]);
  }

  device = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** Nothing when the device is not in the list. */
  switchOf = (deviceId: string, no: number | string): LiveSwitch | undefined =>
    this.byId.get(deviceId)?.switchAt(Number(no));

  /** Has the devices tell how they are; `force` also those that were heard just now. */
  ask(force = false) {
    const asked = this.devices().filter(({ about, answers }) => {
      const { broker, lan } = this.rules.asks(about());
      return broker || lan || answers();
    });
    const sinceMs = Date.now();
    for (const device of asked) this.askInTurn([device, force]);
    setTimeout(() => {
      for (const device of asked) if (device.lastWordMs < sinceMs) device.silent.set(true);
    }, silenceMs);
  }

  private readonly askInTurn = inTurns(([device, force]: [LiveDevice, boolean]) => {
    const { rules, mqtt } = this;
    const { info, switches } = device.about();
    const { broker, lan } = rules.asks(device.about());
    // One that was heard may have told of other things than its outputs.
    const senses = sensesSomething(info.device_Type?.sensors_capability);
    const must = force || senses || (switches.length > 0 && !device.relays().length);
    if (broker) mqtt.unsafePublish(device.id, info.encryptKey, null, rules.trustsPresence, must);
    // One that answered there before may have gone, whatever the screen asks by itself.
    if (lan || device.answers()) this.askAtHome(device);
  });

  private askAtHome(device: LiveDevice) {
    const { info } = device.about();
    if (this.probe.knows(info)) void this.takeAnswer(device, this.probe.ask(device.id, info));
  }

  /** A device may be on the home network although nobody asked there yet. */
  search = (device: LiveDevice): Promise<void> =>
    this.takeAnswer(device, this.probe.search(device.id, device.about().info));

  private takeAnswer(device: LiveDevice, answer: Promise<LanDeviceState>): Promise<void> {
    const askedMs = performance.now();
    return answer.then(
      (state) => device.answered(state, askedMs),
      () => device.missed(askedMs),
    );
  }

  /** Shows records again that were changed in place. */
  changed() {
    for (const device of this.byId.values()) device.about.update((about) => about);
  }

  /** For the next screen's `know`. */
  statuses = (): Record<string, DeviceReachability> =>
    Object.fromEntries(
      this.devices().map(({ id, heard, answers, relays }) => [
        id,
        { on_available: heard(), off_available: answers(), relays: [...relays()] },
      ]),
    );

  readonly hear = (message: DeviceMessage) => {
    const device = this.byId.get(message.device_id ?? '');
    if (!device) return;
    const before = device.heard();
    device.heard.set(this.rules.hears(message, before, device.about()));
    const { data, heardMs } = message as Partial<DeviceStateMessage>;
    if (data) device.take(data, heardMs);
    if (Number(message.status) === absent) {
      device.silent.set(true);
      if (device.answers()) this.askAtHome(device);
    } else if (!before && device.heard()) device.silent.set(false);
  };

  /** Takes what was said while nobody listened here. */
  catchUp(devices: Iterable<LiveDevice> = this.byId.values()) {
    for (const device of devices) {
      const { data = {}, status, heardMs } = this.mqtt.lastMessage(device.id) ?? {};
      device.heard.set(this.mqtt.whatsMyStatus(device.id));
      device.take(data, heardMs);
      if (status === absent) device.silent.set(true);
    }
  }

  private meet(about: KnownDevice, status: DeviceReachability = {}) {
    const device = new LiveDevice(about);
    device.answers.set(!!status.off_available);
    device.relays.set(status.relays ?? []);
    this.catchUp([device]);
    return device;
  }
}
