import { computed, ElementRef, inject, signal } from '@angular/core';
import { delay } from '../delay';
import { onAppEventWhileShown } from '../pages/on-app-event';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { timeSliced } from '../transport/time-sliced';
import { BrokerOutage } from './broker-outage';
import { HomeConnection } from './home-connection';
import { ListedDevice } from './listed-device';
import { LiveDevice, LiveSwitch } from './live-device';
import { LiveDevices } from './live-devices';
import { ScreenRules, screenRules } from './screen-rules';
import { hasSensors } from './sensors';

const answerTimeoutMs = 5000;
const searchTimeoutMs = 3000;
const pollIntervalMs = 50;
/** This long after connecting, the broker has reported which devices are online. */
const presenceDelayMs = 1000;

/** The devices of one screen, kept up to date. Call it in the page or in its state service. */
export function screenDevices(name: keyof typeof screenRules): ScreenDevices {
  const devices = new ScreenDevices(screenRules[name]);
  // In another network other devices are reachable.
  onAppEventWhileShown('__nchanged', () => devices.refresh());
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const connection = inject(HomeConnection);
  const local = inject(LocalService);
  page.addEventListener('ionViewWillEnter', () => {
    connection.open();
    // Online, the screen refreshes them when the cloud's list has arrived.
    if (local.getInternetStatus() !== 'online') devices.refresh();
  });
  return devices;
}

export class ScreenDevices {
  private readonly brokerOutage = inject(BrokerOutage);
  private readonly liveDevices = inject(LiveDevices);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private byId = new Map<string, LiveDevice>();

  /** In the order of the cloud's list. */
  readonly devices = signal<readonly LiveDevice[]>([]);

  /** The number of switches by state; those without a known state count as unreachable. */
  readonly counts = computed(() => {
    let total = 0;
    let on = 0;
    let off = 0;
    for (const { hiddenSwitches, listed, switchStates } of this.devices()) {
      total += listed().switches.length - hiddenSwitches().size;
      switchStates().forEach((state, index) => {
        if (hiddenSwitches().has(index + 1)) return;
        if (state) on++;
        else if (state === false) off++;
      });
    }
    return { on, off, unreachable: Math.max(0, total - on - off) };
  });

  constructor(readonly rules: ScreenRules) {}

  /** `askedMs` is when the list was requested; leave it out for a list from the cache. */
  set(devices: ListedDevice[], askedMs = 0) {
    this.byId = new Map(
      devices.map((listed) => [listed.id, this.liveDevices.updateFromList(listed, askedMs)]),
    );
    this.devices.set([...this.byId.values()]);
  }

  find = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** Undefined when the device is not on this screen. */
  findSwitch = (deviceId: string, no: number | string): LiveSwitch | undefined =>
    this.byId.get(deviceId)?.switchAt(Number(no));

  /** Requests the state of the devices; with `force` also of those that have just reported it. */
  refresh(force = false) {
    if (force) this.brokerOutage.reload();
    const asked = this.devices().filter(({ listed, hasAnsweredOnLan }) => {
      const { broker, lan } = this.refreshVia(listed());
      return broker || lan || hasAnsweredOnLan;
    });
    const askedMs = performance.now();
    for (const device of asked) this.requestState([device, force]);
    setTimeout(() => {
      // Then the cloud's list tells which devices are online.
      if (this.brokerOutage.isActive()) return;
      for (const device of asked)
        if (device.lastMessageMs < askedMs) device.isUnresponsive.set(true);
    }, answerTimeoutMs);
  }

  private refreshVia = (device: ListedDevice) =>
    this.rules.refreshVia(device, this.local.getInternetStatus() === 'offline');

  /** For use while the broker is unreachable. */
  refreshViaLan() {
    for (const device of this.devices())
      if (device.listed().switches.length) this.requestStateViaLan(device);
  }

  private readonly requestStateViaLan = timeSliced(
    (device: LiveDevice) => void this.liveDevices.refreshViaLan(device),
  );

  private readonly requestState = timeSliced(([device, force]: [LiveDevice, boolean]) => {
    const { rules, mqtt } = this;
    const { info, switches } = device.listed();
    const { broker, lan } = this.refreshVia(device.listed());
    // Its last message may have contained only some of its sensors and switches.
    const isIncomplete =
      hasSensors(info.device_Type?.sensors_capability) ||
      (switches.length > 0 && !device.relays().length);
    if (broker)
      mqtt.unsafePublish(
        device.id,
        info.encryptKey,
        null,
        rules.skipIfOnline,
        force || isIncomplete,
      );
    // A device that was on the LAN before may have left it or come back.
    if (lan || device.hasAnsweredOnLan) void this.liveDevices.refreshViaLan(device);
  });

  /**
   * Resolves when the device is reachable, or when it was neither found on the LAN nor reported by a
   * broker that has just been connected.
   */
  async waitUntilReachable(device: LiveDevice, timeoutMs = searchTimeoutMs): Promise<void> {
    const endMs = performance.now() + timeoutMs;
    // The broker is of use only together with the cloud, which sends the commands there.
    const isOnline = this.local.getInternetStatus() === 'online';
    const isReachableViaCloud = () => isOnline && device.isOnlineViaBroker();
    const hasBrokerReported = () =>
      this.mqtt.connectedSinceMs + presenceDelayMs < performance.now();
    let isSearchingLan = true;
    this.mqtt.unsafePublish(device.id, device.listed().info.encryptKey, null, false, true);
    void this.liveDevices.findOnLan(device, timeoutMs).then(() => (isSearchingLan = false));
    const mayStillAppear = () =>
      isSearchingLan || (isOnline && !hasBrokerReported() && !device.isOnlineViaLan());
    while (!isReachableViaCloud() && mayStillAppear() && performance.now() < endMs)
      await delay(pollIntervalMs);
    if (isSearchingLan && !isReachableViaCloud()) device.isOnlineViaLan.set(false);
  }
}
