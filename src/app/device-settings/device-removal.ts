/*
 * Deletes a device in a fixed order: its schedules, its registration with the vendor, then its
 * cloud record. The vendor step depends on the device type and yields the id to send with the
 * cloud request, or undefined, which ends the deletion with the cloud record untouched. That id is
 * kept in the cache store between the last two steps, so a repeated attempt after a cloud failure
 * goes straight to the cloud request. The stored id is cleared once the device is known to be
 * gone.
 */
import { inject, Service } from '@angular/core';
import { ScheduleRemoval } from '../core/automation/schedule-removal';
import { AppConstants } from '../core/brand/app-constants';
import { deviceListCheck, refreshIfDeviceGone } from '../core/devices/device-gone';
import { leftPlatformKey } from '../core/devices/left-platform';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { LoaderService } from '../core/dialogs/loader.service';
import { Say } from '../core/dialogs/say.service';
import { TyService } from '../core/cameras/ty.service';
import { HomeRecords } from '../core/homes/home-records';
import { BLEService } from '../core/locks/ble.service';
import { LockFinder } from '../core/locks/lock-finder';
import { accessLostText, isAccessRefused } from '../core/locks/lock-refusals';
import { TT_API_INTENTS } from '../core/locks/lock-intents';
import { UserDevice } from '../core/model/device';
import { isResponseLost, Ok } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { answerOf, failureOf } from '../core/requests';
import { LockVendorSdk } from '../platform/lock-vendor-sdk/lock-vendor-sdk';

/**
 * Other values of third_party_device_type, or none, mean that there is no vendor step.
 */
const { TongTong, Ty } = AppConstants.THIRD_PARTY_DEVICE_TYPES;

/** The device's id on the platform of its vendor. */
type VendorId = { gatewayId?: unknown } | { lockId?: unknown };

/**
 * Result of the vendor step. Undefined in its place means that the deletion must stop.
 */
interface Removal {
  /**
   * Spread into the cloud request; an empty object adds nothing to it.
   */
  vendorId: VendorId;
  /** False for a lock that is deleted only in the cloud: a later deletion must reset it. */
  isReset?: boolean;
}

/** Deletes devices. Devices of other vendors are first removed from the vendor's platform. */
@Service()
export class DeviceRemoval {
  private readonly ble = inject(BLEService);
  private readonly confirm = confirmDialog();
  private readonly ds = inject(DataService);
  private readonly isListed = deviceListCheck();
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly loader = inject(LoaderService);
  private readonly local = inject(LocalService);
  private readonly lockSdk = inject(LockVendorSdk);
  private readonly lockFinder = inject(LockFinder);
  private readonly ps = inject(CacheStoreService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly schedules = inject(ScheduleRemoval);
  private readonly ty = inject(TyService);

  /** Resolves when the device is deleted or the user was told why not. */
  async remove(device: UserDevice): Promise<void> {
    const { _id: id, wd_id } = device;
    // Comes first, so that a refusal here leaves the vendor's platform and the cloud record as
    // they were.
    if (!(await this.schedules.removeOfDevice(device))) return;
    const key = leftPlatformKey(wd_id);
    // A failed read counts as no stored id, and the vendor step simply runs again.
    const storedId = await this.ps.getPlainData<VendorId>(key).catch(() => undefined);
    // Even a stored empty object is truthy and skips the vendor step. It carries no isReset, so
    // the default of true below applies.
    const removal = storedId ? { vendorId: storedId } : await this.removeFromVendor(device);
    if (!removal) return;
    const { vendorId, isReset = true } = removal;
    // Stored, as the device cannot be removed from the vendor's platform again if the cloud fails
    // now.
    if (isReset)
      await this.ps
        .setPlainData(key, vendorId)
        .catch((error: unknown) => console.error('Could not store the vendor id', error));
    const failure = await failureOf((ok, err) =>
      this.ds.postDeleteSwitchBoard({ id, ...vendorId }, ok, err),
    );
    if (failure) {
      this.refreshIfGone(failure);
      // Without a response the deletion may still have worked, so the device list decides. Only an
      // explicit false counts as gone; an unknown result does not. With a response, 404 means that
      // the record no longer exists.
      const isGone = isResponseLost(failure)
        ? (await this.isListed(id)) === false
        : failure.status === 404;
      // Leaves the stored id in place for the next attempt.
      if (!isGone) return;
    } else {
      this.records.change('devices', id);
      this.say.toast('SwitchBoardDisplayPage.deleted');
    }
    // A leftover id would make a later deletion of a device with the same wd_id skip the vendor
    // step.
    await this.ps.clearCache([key]).catch(() => undefined);
  }

  private async removeFromVendor(device: UserDevice): Promise<Removal | undefined> {
    const { third_party_device_type, dev_type = '' } = device.device_info ?? {};
    if (third_party_device_type === Ty) return this.removeCamera(device);
    if (third_party_device_type !== TongTong) return { vendorId: {} };
    // The keys of TT_GATEWAYS decide: a type that is not among them is handled as a lock.
    if (!(dev_type in AppConstants.TT_GATEWAYS)) return this.removeLock(device);
    const body = {
      intent: TT_API_INTENTS.DELETE_GATEWAY,
      home_id: this.getHomeId(),
      UDid: device._id,
    };
    const answer = await answerOf<{ gatewayId?: unknown }>((ok, err) =>
      this.ds.postTongGatewayApi(body, ok as Ok, err, true),
    );
    // No answer passes through as undefined and stops the deletion.
    return answer && { vendorId: { gatewayId: answer.gatewayId } };
  }

  /**
   * A failure becomes undefined, so the cloud record stays while the camera is still registered
   * with its vendor.
   */
  private removeCamera = ({ meta }: UserDevice): Promise<Removal | undefined> =>
    this.loader.during(this.ty.removeDevice(meta?.ty_dev_id ?? '')).then(
      () => ({ vendorId: {} }),
      () => undefined,
    );

  /** Resets the lock itself over Bluetooth, so the phone has to be near it. */
  private async removeLock({ wd_id }: UserDevice): Promise<Removal | undefined> {
    const canReset = this.lockSdk.isAvailable;
    // Looked up before the reset but used only after a failed one, to tell a lock that did not
    // respond from a phone without Bluetooth.
    const hasBluetooth =
      canReset &&
      (await this.ble.checkBluetoothAvailability().then(
        () => true,
        () => false,
      ));
    // Bluetooth and the SDK are not demanded, because a lock that cannot be reset can still be
    // deleted in the cloud.
    const options = { quiet: false, loader: true, needsBluetooth: false, needsSdk: false };
    const lock = await this.lockFinder.find(wd_id, options);
    if (lock === 'internet') return undefined;
    // Any other text in place of a lock means that no lockId is known, so the cloud request would
    // carry only the device's id.
    if (typeof lock === 'string') return this.confirmWithoutReset({});
    const { lockData, lockMac, lockId } = lock;
    if (!canReset) return this.confirmWithoutReset({ lockId });
    const { ble } = this;
    // A function, so that the lock is contacted only if the reset was refused.
    const readTime = () => ble.tongTongGetLockTime(lockData, lockMac);
    const reset = ble.tongTongResetLock(lockData, lockMac).then(
      () => 'done' as const,
      async (error: Error) => {
        // The lock may already have been reset by another phone, by hand, or by a reset whose
        // response was lost.
        if (await ble.tongTongIsReset(wd_id)) return 'done';
        // Access counts as lost only if reading the time is refused too. If the time can be read,
        // or fails for another reason, the general text is used.
        const isLost =
          isAccessRefused(error) && (await readTime().then(() => false, isAccessRefused));
        return isLost ? accessLostText : 'SwitchBoardDisplayPage.notReset';
      },
    );
    const outcome = await this.loader.during(reset);
    if (outcome === 'done') return { vendorId: { lockId } };
    // With Bluetooth on, trying again may not help, so deletion without a reset is offered with
    // the reason. Otherwise the user is asked about Bluetooth first.
    if (hasBluetooth) return this.confirmWithoutReset({ lockId }, outcome);
    this.say.alert('SwitchBoardDisplayPage.bluetooth', 'SwitchBoardDisplayPage.bluetoothText');
    return undefined;
  }

  /** A lock that is broken, stolen or left behind can only be deleted in the cloud. */
  private async confirmWithoutReset(vendorId: VendorId, reason = ''): Promise<Removal | undefined> {
    const isConfirmed = await this.confirm({
      head: 'SwitchBoardDisplayPage.anyway',
      text: reason,
      notes: ['SwitchBoardDisplayPage.codesStay'],
      ok: 'common.delete',
    });
    // With isReset false the id is not stored, so another attempt tries the reset again.
    return isConfirmed ? { vendorId, isReset: false } : undefined;
  }

  private getHomeId = () => this.local.getCurrentHome() ?? '';
}
