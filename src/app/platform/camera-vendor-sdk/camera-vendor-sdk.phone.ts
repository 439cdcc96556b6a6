/*
 * Tells callers that cameras are not available on phones: the state queries answer false, and the
 * operations share one function from `noPlugin`.
 */
import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { CameraVendorSdk } from './camera-vendor-sdk';

const missing = noPlugin('NoPlugin.cameras');

@Service()
export class PhoneCameraVendorSdk implements CameraVendorSdk {
  readonly isAvailable = false;
  isLoggedIn = () => Promise.resolve(false);
  signIn = missing;
  signOut = missing;
  initHome = missing;
  registerPushes = missing;
  renameDevice = missing;
  pairCamera = missing;
  stopPairing = missing;
  listDevices = missing;
  removeDevice = missing;
  deviceData = missing;
  setDeviceDps = missing;
  openLiveView = missing;
  alerts = missing;
  /**
   * Returns nothing instead of using `missing`, as callers get no promise from `onRing`;
   * registering a handler simply has no effect.
   */
  onRing = () => undefined;
}
