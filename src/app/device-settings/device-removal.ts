import { inject, Service } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { leftPlatformKey } from '../core/devices/left-platform';
import { LoaderService } from '../core/dialogs/loader.service';
import { Say } from '../core/dialogs/say.service';
import { TyService } from '../core/cameras/ty.service';
import { HomeRecords } from '../core/homes/home-records';
import { BLEService } from '../core/locks/ble.service';
import { LockFinder } from '../core/locks/lock-finder';
import { TT_API_INTENTS } from '../core/locks/lock-intents';
import { UserDevice } from '../core/model/device';
import { Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { answerOf, failureOf } from '../core/requests';
import { LockVendorSdk } from '../platform/lock-vendor-sdk/lock-vendor-sdk';

const { TongTong, Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** The device's id on the platform of its vendor. */
type VendorId = { gatewayId?: unknown } | { lockId?: unknown };

/** Deletes devices. Devices of other vendors are first removed from the vendor's platform. */
@Service()
export class DeviceRemoval {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly loader = inject(LoaderService);
  private readonly local = inject(LocalService);
  private readonly lockPlatform = inject(LockVendorSdk);
  private readonly lockFinder = inject(LockFinder);
  private readonly ps = inject(CacheStoreService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly ty = inject(TyService);

  /** Resolves when the device is deleted or the user was told why not. */
  async remove(device: UserDevice): Promise<void> {
    const { _id: id, wd_id } = device;
    const key = leftPlatformKey(wd_id);
    const storedId = await this.ps.getPlainData<VendorId>(key).catch(() => undefined);
    const vendorId = storedId ?? (await this.removeFromVendor(device));
    if (!vendorId) return;
    // Stored, as the device cannot be removed from the vendor's platform again if the cloud fails
    // now.
    await this.ps
      .setPlainData(key, vendorId)
      .catch((error: unknown) => console.error('Could not store the vendor id', error));
    const failure = await failureOf((ok, err) =>
      this.ds.postDeleteSwitchBoard({ id, ...vendorId }, ok, err),
    );
    if (failure) {
      this.refreshIfGone(failure);
      if (failure.status !== 404) return;
    } else {
      this.records.change('devices', id);
      this.say.toast('SwitchBoardDisplayPage.deleted');
    }
    await this.ps.clearCache([key]).catch(() => undefined);
  }

  private async removeFromVendor(device: UserDevice): Promise<VendorId | undefined> {
    const { third_party_device_type, dev_type = '' } = device.device_info ?? {};
    if (third_party_device_type === Ty) return this.removeCamera(device);
    if (third_party_device_type !== TongTong) return {};
    if (!(dev_type in AppConstants.TT_GATEWAYS)) return this.removeLock(device);
    const body = {
      intent: TT_API_INTENTS.DELETE_GATEWAY,
      home_id: this.getHomeId(),
      UDid: device._id,
    };
    const answer = await answerOf<{ gatewayId?: unknown }>((ok, err) =>
      this.ds.postTongGatewayApi(body, ok as Ok, err, true),
    );
    return answer && { gatewayId: answer.gatewayId };
  }

  private removeCamera = ({ meta }: UserDevice): Promise<VendorId | undefined> =>
    this.loader.during(this.ty.removeDevice(meta?.ty_dev_id ?? '')).then(
      () => ({}),
      () => undefined,
    );

  /** Resets the lock itself over Bluetooth, so the phone has to be near it. */
  private async removeLock({ wd_id }: UserDevice): Promise<VendorId | undefined> {
    if (!this.lockPlatform.isAvailable) {
      this.say.alert('SwitchBoardDisplayPage.bluetooth', 'NoPlugin.locks');
      return undefined;
    }
    // Ignored, as the reset below fails without Bluetooth.
    await this.ble.checkBluetoothAvailability().catch(() => undefined);
    const options = { quiet: false, loader: true, needsBluetooth: false };
    const lock = await this.lockFinder.find(wd_id, options);
    if (lock === 'internet') return undefined;
    if (typeof lock === 'string') {
      this.say.alert('SwitchBoardDisplayPage.noLock', 'SwitchBoardDisplayPage.noLockText');
      return undefined;
    }
    const { lockData, lockMac, lockId } = lock;
    const { ble } = this;
    const reset = ble.tongTongResetLock(lockData, lockMac).then(
      () => true,
      // The lock may already have been reset by another phone, by hand, or by a reset whose
      // response was lost.
      () => ble.tongTongIsReset(wd_id),
    );
    if (await this.loader.during(reset)) return { lockId };
    this.say.alert('SwitchBoardDisplayPage.bluetooth', 'SwitchBoardDisplayPage.bluetoothText');
    return undefined;
  }

  private getHomeId = () => this.local.getCurrentHome() ?? '';
}
