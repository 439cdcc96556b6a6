import { computed, inject, Service, signal } from '@angular/core';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { deviceFeed } from '../../core/devices/device-feed';
import { remoteId, withId } from '../../core/help/own-id';
import { blasterOf } from '../../core/infrared/key-signal';
import { DeviceInfo } from '../../core/model/device';
import { IrAppliance, IrAppliances } from '../../core/model/infrared';
import { reading } from '../../core/pages/reading';
import { onReturn } from '../../core/pages/when-online';
import { whileShown } from '../../core/pages/while-shown';
import { DataService } from '../../core/rest/data.service';
import { isWhole } from '../../core/rest/shape';
import { LocalService } from '../../core/storage/local.service';
import { SupportModals } from '../../support/support.modals';
import { tabsOf } from './appliances';
import { KeptRemotes } from './kept-remotes';

/** The remotes of the home in use, and which of their blasters can be reached. */
@Service({ autoProvided: false })
export class RemotesState {
  private readonly ds = inject(DataService);
  private readonly kept = inject(KeptRemotes);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly support = inject(SupportModals);

  readonly feed = deviceFeed('remotes');
  readonly online = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly home = signal(this.local.getCurrentHome() ?? '');
  readonly list = reading<IrAppliances>(
    (ok, err) => {
      const [home, waiting] = [this.home(), this.waiting.splice(0)];
      const end = (answered: boolean) => waiting.forEach((done) => done(answered));
      const take = (answer: IrAppliances, origin?: 'server') => {
        if (origin && isWhole(answer)) this.kept.keep(home, answer.appliances);
        ok(answer, origin);
        if (origin || !this.online()) end(true);
      };
      const failed = () => {
        err();
        end(false);
      };
      this.ds.getIrAppliances(home, take, failed, false, !this.list.value());
    },
    (answer) => this.take(answer),
  );
  readonly appliances = computed(() => withId(this.list.value()?.appliances, '_id'));
  readonly tabs = computed(() => tabsOf(this.appliances()));
  /** Id of the home's custom remote; null when it has none. */
  readonly customRemote = reading<string | null>((ok, err) =>
    this.ds.getCustomRemote(
      this.home(),
      (remotes) => ok(withId(remotes, '_id')[0]?._id ?? null),
      err,
    ),
  );
  /** Who waits for the next answer of the cloud. */
  private readonly waiting: ((answered: boolean) => void)[] = [];

  constructor() {
    // Others may take the user out of the home.
    whileShown('__entered_home', () => this.enter());
    onReturn(() => this.enter());
  }

  /** Reads on every entry: other screens add, change and delete remotes. */
  enter() {
    const home = this.local.getCurrentHome() ?? '';
    if (home !== this.home()) {
      this.home.set(home);
      this.feed.know([]);
      this.list.forget();
      this.customRemote.forget();
    }
    if (!home) return;
    this.list.load();
    if (!this.online()) return;
    // One may have been composed since.
    if (!this.customRemote.value()) this.customRemote.forget();
    this.customRemote.load();
    this.support.countUnseen();
  }

  /** As on entry; answers whether the list could be read. */
  reload(): Promise<boolean> {
    return new Promise((done) => {
      this.waiting.push(done);
      this.enter();
    });
  }

  /** By the appliance's own id. */
  find = (id: string) => this.appliances().find((one) => remoteId(one) === id);

  isReachable(appliance: IrAppliance): boolean {
    const blaster = blasterOf(appliance);
    return !!blaster && !!this.feed.device(blaster.wd_id)?.reachable();
  }

  /** What is known of the blasters, by their own ids. */
  devicesInfo = (): Record<string, DeviceInfo> => this.list.value()?.devices ?? {};

  private take({ appliances, devices = {} }: IrAppliances) {
    const blasters = withId(appliances, '_id').flatMap((one) => blasterOf(one) ?? []);
    const named = Object.fromEntries(blasters.map((one) => [one.wd_id, one]));
    const ids = new Set([...Object.keys(devices), ...Object.keys(named)]);
    this.feed.know(
      [...ids].map((id) => {
        const { _id: recordId = '', device_name: name = '' } = named[id] ?? {};
        return { id, recordId, name, info: devices[id] ?? {}, switches: [] };
      }),
    );
    for (const id of ids) this.mqtt.subscribeDevicesForStatus(id);
    this.feed.ask();
  }
}
