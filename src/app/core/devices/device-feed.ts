import { computed, ElementRef, inject, signal } from '@angular/core';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { inTurns } from '../transport/in-turns';
import { LanDeviceState } from '../transport/local-comm.service';
import { DeviceMessage, DeviceStateMessage } from '../model/device-message';
import { whileShown } from '../pages/while-shown';
import { LocalService } from '../storage/local.service';
import { DeviceProbe } from './device-probe';
import { HomeConnection } from './home-connection';
import { KnownDevice } from './known-device';
import { KnownOutputs } from './known-outputs';
import { LiveDevice, LiveSwitch } from './live-device';
import { ScreenRules, screenRules } from './screen-rules';
import { sensesSomething } from './sensors';

const silenceMs = 5000;
const searchMs = 3000;
/** After that, a broker that was just reached has told who is there. */
const welcomeMs = 1000;
/** What the broker says of a device that has gone. */
const absent = 2;

/** The devices of one screen, kept up to date while it is shown. Ask for it in the page or in its state service. */
export function deviceFeed(screen: keyof typeof screenRules): DeviceFeed {
  const feed = new DeviceFeed(screenRules[screen]);
  whileShown('_mqt', feed.hear);
  // At home or away, others answer now than did before.
  whileShown('__nchanged', () => feed.ask());
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const connection = inject(HomeConnection);
  const local = inject(LocalService);
  page.addEventListener('ionViewWillEnter', () => {
    connection.open();
    feed.catchUp();
    // No list of the cloud will come to have them asked.
    if (local.getInternetStatus() !== 'online') feed.ask();
  });
  return feed;
}

export class DeviceFeed {
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly outputs = inject(KnownOutputs);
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
   * Takes a list of the cloud, which was asked for it at that time, by `performance.now()`; none for a
   * list of the cache. What a device said itself outlives the list unless the connection broke since.
   */
  know(devices: KnownDevice[], askedMs = 0) {
    const before = this.byId;
    this.byId = new Map();
    const newerMs = Math.min(askedMs, this.mqtt.connectedMs);
    for (const about of devices) {
      const known = before.get(about.id);
      known?.about.set(about);
      const device = known ?? this.meet(about);
      device.outdate(newerMs);
      this.byId.set(about.id, device);
    }
    this.devices.set([...this.byId.values()]);
  }

  device = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** Nothing when the device is not in the list. */
  switchOf = (deviceId: string, no: number | string): LiveSwitch | undefined =>
    this.byId.get(deviceId)?.switchAt(Number(no));

  /** Has the devices tell how they are; `force` also those that were heard just now. */
  ask(force = false) {
    const asked = this.devices().filter(({ about, wasAtHome }) => {
      const { broker, lan } = this.rules.asks(about());
      return broker || lan || wasAtHome;
    });
    const sinceMs = performance.now();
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
    // One that answered there before may have gone, or have come back, whatever the screen asks by itself.
    if (lan || device.wasAtHome) this.askAtHome(device);
  });

  private askAtHome = (device: LiveDevice) =>
    void this.takeAnswer(device, this.probe.ask(device.id, device.about().info));

  /**
   * Gives a device a few seconds to turn up: on the home network, where it may have another address, or
   * with a broker that is only being reached.
   */
  async search(device: LiveDevice, limitMs = searchMs): Promise<void> {
    this.catchUp([device]);
    const endMs = performance.now() + limitMs;
    const online = this.local.getInternetStatus() === 'online';
    // Without the cloud no command takes the way by the broker.
    const isHeard = () => online && device.heard();
    const isReached = () => this.mqtt.connectedMs + welcomeMs < performance.now();
    let looking = true;
    const asked = this.probe.search(device.id, device.about().info, limitMs);
    void this.takeAnswer(device, asked).then(() => (looking = false));
    const isOpen = () => looking || (online && !isReached() && !device.answers());
    while (!isHeard() && isOpen() && performance.now() < endMs) await pause();
    if (looking && !isHeard()) device.answers.set(false);
  }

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

  private meet(about: KnownDevice) {
    const device = new LiveDevice(about, this.outputs.of(about.id));
    this.catchUp([device]);
    return device;
  }
}

const pause = () => new Promise((done) => setTimeout(done, 50));
