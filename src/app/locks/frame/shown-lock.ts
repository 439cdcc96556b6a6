import { computed, inject, InjectionToken, Injector, Service } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { deviceName } from '../../core/utils/devices';
import { HomeRecords } from '../../core/homes/home-records';
import { OtherDevice, UserDevice } from '../../core/model/device';
import { LockRecord } from '../../core/model/lock';

/** What the lock's screens are opened with: the lock, its address and the home's gateways. */
export interface LockParams {
  mac_id: string;
  lock_obj: LockRecord;
  gateway_list: OtherDevice[];
}
export const LOCK_PARAMS = new InjectionToken<LockParams>('lock parameters');

/** The lock of the open screens: from the parameters until the home's devices are reloaded. */
@Service({ autoProvided: false })
export class ShownLock {
  private readonly params = inject(LOCK_PARAMS);
  private readonly records = inject(HomeRecords);
  private readonly initialDevices = this.records.devices.value();
  private readonly isReloaded = computed(
    () => this.records.devices.value() !== this.initialDevices,
  );
  /** The lock's home, even if the user has switched to another one. */
  readonly homeId = this.records.home();
  readonly bluetoothAddress = this.params.mac_id;
  /** For opening the lock's other screens. */
  readonly injector = inject(Injector);

  readonly record = computed<LockRecord>(() => {
    const { lock_obj } = this.params;
    const homeRecord = this.isReloaded() ? this.records.find('devices', lock_obj._id) : undefined;
    const device_info = homeRecord?.device_info ?? lock_obj.device_info;
    return { ...lock_obj, ...homeRecord, device_info };
  });
  readonly name = computed(() => deviceName(this.record() as UserDevice));
  /** Third-party locks can be operated remotely through a gateway. */
  readonly hasGateway = computed(() => {
    const all = this.isReloaded()
      ? [...this.records.index().devices.values()]
      : this.params.gateway_list;
    return all.some(({ device_type = '' }) => device_type in AppConstants.TT_GATEWAYS);
  });
  /** Translation key of why the lock's screens close by themselves. */
  readonly goneReason = computed(() => {
    if (this.records.home() !== this.homeId) return 'Gone.home';
    const isGone = this.isReloaded() && this.records.isGone('devices', this.params.lock_obj._id);
    return isGone ? 'Gone.device' : undefined;
  });
}
