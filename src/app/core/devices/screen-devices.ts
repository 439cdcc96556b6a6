import { computed, ElementRef, inject, signal } from '@angular/core';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { timeSliced } from '../transport/time-sliced';
import { onAppEventWhileShown } from '../pages/on-app-event';
import { LocalService } from '../storage/local.service';
import { HomeConnection } from './home-connection';
import { ListedDevice } from './listed-device';
import { LiveDevice, LiveSwitch } from './live-device';
import { LiveDevices } from './live-devices';
import { ScreenRules, screenRules } from './screen-rules';
import { hasSensors } from './sensors';

const silenceMs = 5000;
const searchMs = 3000;
/** After that, a broker that was just reached has told who is there. */
const welcomeMs = 1000;

/** The devices of one screen, which are asked how they are. Ask for it in the page or in its state service. */
export function screenDevices(name: keyof typeof screenRules): ScreenDevices {
  const screen = new ScreenDevices(screenRules[name]);
  // At home or away, others answer now than did before.
  onAppEventWhileShown('__nchanged', () => screen.refresh());
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const connection = inject(HomeConnection);
  const local = inject(LocalService);
  page.addEventListener('ionViewWillEnter', () => {
    connection.open();
    // No list of the cloud will come to have them asked.
    if (local.getInternetStatus() !== 'online') screen.refresh();
  });
  return screen;
}

export class ScreenDevices {
  private readonly live = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private byId = new Map<string, LiveDevice>();

  /** In the order of the cloud's list. */
  readonly devices = signal<readonly LiveDevice[]>([]);

  /** Outputs by what their devices say; those of which nobody knows count as unreachable. */
  readonly counts = computed(() => {
    let [all, on, off] = [0, 0, 0];
    for (const device of this.devices()) {
      const { hiddenSwitches: hidden, listed, switchStates: states } = device;
      all += listed().switches.length - hidden().size;
      states().forEach((state, at) => {
        if (hidden().has(at + 1)) return;
        if (state) on++;
        else if (state === false) off++;
      });
    }
    return { on, off, unreachable: Math.max(0, all - on - off) };
  });

  constructor(readonly rules: ScreenRules) {}

  /**
   * Shows these devices, as a list of the cloud describes them. `askedMs` is when that was asked for, by
   * `performance.now()`; a list from the cache has none.
   */
  set(devices: ListedDevice[], askedMs = 0) {
    this.byId = new Map(
      devices.map((about) => [about.id, this.live.updateFromList(about, askedMs)]),
    );
    this.devices.set([...this.byId.values()]);
  }

  find = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** Nothing when the device is not in the list. */
  findSwitch = (deviceId: string, no: number | string): LiveSwitch | undefined =>
    this.byId.get(deviceId)?.switchAt(Number(no));

  /** Has the devices tell how they are; `force` also those that were heard just now. */
  refresh(force = false) {
    const asked = this.devices().filter(({ listed, hasAnsweredOnLan }) => {
      const { broker, lan } = this.rules.refreshVia(listed());
      return broker || lan || hasAnsweredOnLan;
    });
    const sinceMs = performance.now();
    for (const device of asked) this.askInTurn([device, force]);
    setTimeout(() => {
      for (const device of asked)
        if (device.lastMessageMs < sinceMs) device.isUnresponsive.set(true);
    }, silenceMs);
  }

  /** For when the broker is away: who is at home can tell all the same. */
  refreshViaLan() {
    for (const device of this.devices())
      if (device.listed().switches.length) this.askAtHomeInTurn(device);
  }

  private readonly askAtHomeInTurn = timeSliced(
    (device: LiveDevice) => void this.live.refreshViaLan(device),
  );

  private readonly askInTurn = timeSliced(([device, force]: [LiveDevice, boolean]) => {
    const { rules, mqtt } = this;
    const { info, switches } = device.listed();
    const { broker, lan } = rules.refreshVia(device.listed());
    // One that was heard may have told of other things than its outputs.
    const senses = hasSensors(info.device_Type?.sensors_capability);
    const must = force || senses || (switches.length > 0 && !device.relays().length);
    if (broker) mqtt.unsafePublish(device.id, info.encryptKey, null, rules.skipIfOnline, must);
    // One that answered there before may have gone, or have come back, whatever the screen asks by itself.
    if (lan || device.hasAnsweredOnLan) void this.live.refreshViaLan(device);
  });

  /**
   * Gives a device a few seconds to turn up: on the home network, where it may have another address, or
   * with a broker that is only being reached.
   */
  async waitUntilReachable(device: LiveDevice, timeoutMs = searchMs): Promise<void> {
    const endMs = performance.now() + timeoutMs;
    const online = this.local.getInternetStatus() === 'online';
    // Without the cloud no command takes the way by the broker.
    const isHeard = () => online && device.isOnlineViaBroker();
    const isReached = () => this.mqtt.connectedSinceMs + welcomeMs < performance.now();
    let looking = true;
    this.mqtt.unsafePublish(device.id, device.listed().info.encryptKey, null, false, true);
    void this.live.findOnLan(device, timeoutMs).then(() => (looking = false));
    const isOpen = () => looking || (online && !isReached() && !device.isOnlineViaLan());
    while (!isHeard() && isOpen() && performance.now() < endMs) await pause();
    if (looking && !isHeard()) device.isOnlineViaLan.set(false);
  }
}

const pause = () => new Promise((done) => setTimeout(done, 50));
