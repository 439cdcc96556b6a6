/*
 * Collects the warnings for locking a home or a single room from the device records, the live
 * devices and the notification setting. Only the setting is loaded here, at the start and whenever
 * a refresh is due. `findWarnings` loads nothing and judges by what is known when it is called, so
 * its result can change between calls.
 */
import { inject } from '@angular/core';
import { AppConstants } from '../brand/app-constants';
import { roomEntries } from '../homes/home-index';
import { HomeRecords } from '../homes/home-records';
import { UserDevice } from '../model/device';
import { NotificationStatus } from '../notification-status';
import { afterFrame } from '../pages/after-frame';
import { onRefreshDue } from '../pages/refresh';
import { deviceInfoOf, deviceTypeOf } from '../utils/devices';
import { LiveDevices } from './live-devices';

const { LOCKS, TY_SMART_CAM } = AppConstants;

/** What users may wrongly expect of a locked home or room, which only reports motion and switches. */
export function homeLockWarnings() {
  const liveDevices = inject(LiveDevices);
  const records = inject(HomeRecords);
  const notifications = inject(NotificationStatus);
  const loadSetting = () => notifications.setting.load();
  afterFrame(loadSetting);
  onRefreshDue(loadSetting);

  // A camera counts even when it does not respond. A sensor counts unless its live device is
  // unresponsive; one without a live device still counts.
  const detectsMotion = (device: UserDevice) => {
    if (deviceTypeOf(device) in TY_SMART_CAM) return true;
    const { sensors_capability, device_Type } = deviceInfoOf(device) ?? {};
    // Capabilities of the device itself replace those of its type as a whole: if they lack `mot`,
    // the type's are not consulted.
    const hasSensor = !!(sensors_capability ?? device_Type?.sensors_capability)?.mot;
    return hasSensor && !liveDevices.find(device.wd_id)?.isUnresponsive();
  };
  const hasDoorLock = () =>
    [...records.index().devices.values()].some((device) => deviceTypeOf(device) in LOCKS);

  /** Dictionary keys, of the home without `roomId`. Nothing is added for what is not known yet. */
  const findWarnings = (roomId?: string): string[] => {
    const list = records.devices.value();
    const rooms = list
      ? roomEntries(list).filter(({ room_id }) => !roomId || room_id === roomId)
      : [];
    // Without a list or a matching room nothing is known, so no warning is given. A listed room
    // without devices does cause one.
    const canDetect = !rooms.length || rooms.some(({ devices }) => devices.some(detectsMotion));
    const motionText = roomId ? 'HomeLockWarnings.motionInRoom' : 'HomeLockWarnings.motionInHome';
    return [
      ...(!roomId && hasDoorLock() ? ['HomeLockWarnings.doors'] : []),
      ...(notifications.isOff() ? ['HomeLockWarnings.notifications'] : []),
      ...(canDetect ? [] : [motionText]),
    ];
  };
  return { findWarnings, hasDoorLock };
}
