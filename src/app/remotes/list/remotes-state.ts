/*
 * Holds the data behind the page of remotes: the appliances, their grouping by room, the blasters'
 * devices and the id of the custom remote. Entering the page, a due refresh and an app event all
 * lead to the same load, which first drops what belongs to a previous home. A separate effect
 * watches the list of remotes; when a list is there, it rebuilds the devices, and then it releases
 * callers waiting in `refresh`.
 */
import { computed, effect, inject, Service, untracked } from '@angular/core';
import { screenDevices } from '../../core/devices/screen-devices';
import { homeRecords } from '../../core/homes/home-records';
import { blasterOf } from '../../core/infrared/key-signal';
import { IrAppliance, IrAppliances } from '../../core/model/infrared';
import { undefinedOnTimeout } from '../../core/pages/undefined-on-timeout';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { cloudData } from '../../core/pages/cloud-data';
import { onRefreshDue } from '../../core/pages/refresh';
import { onAppEventWhileShown } from '../../core/pages/on-app-event';
import { LocalService } from '../../core/storage/local.service';
import { DeviceMqttService } from '../../core/transport/device-mqtt.service';
import { NotificationsModals } from '../../notifications/notifications.modals';
import { CustomRemoteLoader } from '../custom/custom-remote-loader';
import { groupAppliancesByRoom } from './group-appliances';

/** The remotes of the current home, and whether their blasters are reachable. */
@Service({ autoProvided: false })
export class RemotesState {
  private readonly customRemotes = inject(CustomRemoteLoader);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly notifications = inject(NotificationsModals);

  readonly screenDevices = screenDevices('remotes');
  readonly records = homeRecords(['remotes']);
  /**
   * Any status other than 'offline' counts as online.
   */
  readonly isOnline = computed(() => this.local.getInternetStatus() !== 'offline');
  /**
   * Also empty while the list is not loaded, so an empty result alone does not mean that the home
   * has no remotes.
   */
  readonly appliances = computed(() => this.records.remotes.value()?.appliances ?? []);
  readonly tabs = computed(() => groupAppliancesByRoom(this.appliances()));
  /** The id of the home's custom remote; null if it has none. */
  readonly customRemote = cloudData<string | null>((ok, err) =>
    this.customRemotes.findId(this.records.home(), ok, err),
  );
  /** Called when the list of remotes has been loaded. */
  private readonly refreshListeners: (() => void)[] = [];
  /**
   * The home that the devices and the custom remote belong to, compared on each load to notice a
   * switch.
   */
  private home = '';

  constructor() {
    // Only the list is tracked. Signals read while the blasters are updated are wrapped in
    // `untracked`, or their changes would run the whole update again.
    effect(() => {
      const list = this.records.remotes.value();
      untracked(() => {
        if (list) this.updateBlasters(list);
        for (const done of this.refreshListeners.splice(0)) done();
      });
    });
    const load = () => this.loadForCurrentHome();
    onPageEnter(load);
    onRefreshDue(load);
    // Another user may have removed this one from the home.
    onAppEventWhileShown('__entered_home', load);
  }

  /** Reloads everything; resolves when the list is loaded, or after a few seconds. */
  refresh(): Promise<unknown> {
    // Registered before the reload is requested, so that it is already waiting when the new list
    // arrives. The effect empties the array as it calls the listeners, so each is called once.
    const listLoaded = new Promise<void>((done) => this.refreshListeners.push(done));
    this.records.refresh(['remotes']);
    this.loadForCurrentHome();
    return undefinedOnTimeout(listLoaded);
  }

  /**
   * False as well for an appliance without a blaster and for a blaster that is not among the
   * screen devices.
   */
  isReachable(appliance: IrAppliance): boolean {
    const blaster = blasterOf(appliance);
    return !!blaster && !!this.screenDevices.find(blaster.wd_id)?.isReachable();
  }

  private loadForCurrentHome() {
    const home = this.records.home();
    if (home !== this.home) {
      this.home = home;
      // Done before the check for being online, so that data of the previous home disappears even
      // when nothing new can be loaded.
      this.screenDevices.set([]);
      this.customRemote.reset();
    }
    if (!home || !this.isOnline()) return;
    // One may have been created meanwhile.
    if (!this.customRemote.value()) this.customRemote.reset();
    this.customRemote.load();
    this.notifications.countUnseen();
  }

  private updateBlasters({ appliances, devices = {} }: IrAppliances) {
    // The empty array makes `flatMap` leave out appliances without a blaster.
    const blasters = appliances.flatMap((appliance) => blasterOf(appliance) ?? []);
    // Several appliances can share a blaster; keying by its id leaves one entry for it.
    const blastersById = Object.fromEntries(blasters.map((blaster) => [blaster.wd_id, blaster]));
    // Either source may know ids that the other lacks: devices a and b with blasters b and c give
    // a, b and c.
    const ids = new Set([...Object.keys(devices), ...Object.keys(blastersById)]);
    this.screenDevices.set(
      [...ids].map((id) => {
        // An id that occurs only in `devices` has no blaster entry and gets a blank record id and
        // name.
        const { _id: recordId = '', device_name: name = '' } = blastersById[id] ?? {};
        return { id, recordId, name, info: devices[id] ?? {}, switches: [] };
      }),
    );
    for (const id of ids) this.mqtt.subscribeDevicesForStatus(id);
    this.screenDevices.refresh();
  }
}
