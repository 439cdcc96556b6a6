import { computed, inject, InjectionToken, Injector, Service } from '@angular/core';
import { AppConstants } from '../../core/brand/app-constants';
import { deviceName } from '../../core/utils/devices';
import { HomeRecords } from '../../core/homes/home-records';
import { OtherDevice, UserDevice } from '../../core/model/device';
import { LockRecord } from '../../core/model/lock';

/** With what a lock's screen is opened: the lock and its address, and the gateways of its home. */
export interface LockParams {
  mac_id: string;
  lock_obj: LockRecord;
  gateway_list: OtherDevice[];
}
export const LOCK_PARAMS = new InjectionToken<LockParams>('opened lock');

/**
 * The lock that the open screens are about, as the home has it now. Until the home's devices are read
 * anew, whoever opened the screens knows best.
 */
@Service({ autoProvided: false })
export class ShownLock {
  private readonly params = inject(LOCK_PARAMS);
  private readonly records = inject(HomeRecords);
  private readonly initialDevices = this.records.devices.value();
  private readonly isReloaded = computed(
    () => this.records.devices.value() !== this.initialDevices,
  );
  /** Id of its home, also when another one is in use since. */
  readonly homeId = this.records.home();
  /** By which the phone's Bluetooth knows it. */
  readonly bluetoothAddress = this.params.mac_id;
  /** With it the lock's other screens are opened. */
  readonly injector = inject(Injector);

  readonly record = computed<LockRecord>(() => {
    const { lock_obj } = this.params;
    const homeRecord = this.isReloaded() ? this.records.find('devices', lock_obj._id) : undefined;
    const device_info = homeRecord?.device_info ?? lock_obj.device_info;
    return { ...lock_obj, ...homeRecord, device_info };
  });
  readonly name = computed(() => deviceName(this.record() as UserDevice));
  /** Through a gateway the home's locks of the outside platform are operated from afar. */
  readonly hasGateway = computed(() => {
    const all = this.isReloaded()
      ? [...this.records.index().devices.values()]
      : this.params.gateway_list;
    return all.some(({ device_type = '' }) => device_type in AppConstants.TT_GATEWAYS);
  });
  /** Why its screens close by themselves: a key of the dictionary. */
  readonly goneReason = computed(() => {
    if (this.records.home() !== this.homeId) return 'Gone.home';
    const isGone = this.isReloaded() && this.records.isGone('devices', this.params.lock_obj._id);
    return isGone ? 'Gone.device' : undefined;
  });
}
