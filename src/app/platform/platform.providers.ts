/*
 * Decides which implementation stands behind each platform service. A table pairs abstract
 * classes, which serve as injection tokens, with a class for phones and one for browsers; one
 * check of the platform then picks the column for all rows. Code that injects Nfc thus gets
 * PhoneNfc or BrowserNfc without knowing which. In browsers, the start of the application also
 * waits for the simulator. Both columns are imported statically, so the module-level code of both
 * runs on every platform and must not fail on the other one.
 */
import { inject, provideAppInitializer, Provider, Type } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { AccountLink } from './account-link/account-link';
import { BrowserAccountLink } from './account-link/account-link.browser';
import { PhoneAccountLink } from './account-link/account-link.phone';
import { Analytics } from './analytics/analytics';
import { BrowserAnalytics } from './analytics/analytics.browser';
import { PhoneAnalytics } from './analytics/analytics.phone';
import { AppLifecycle } from './app-lifecycle/app-lifecycle';
import { BrowserAppLifecycle } from './app-lifecycle/app-lifecycle.browser';
import { PhoneAppLifecycle } from './app-lifecycle/app-lifecycle.phone';
import { BarcodeScanner } from './barcode-scanner/barcode-scanner';
import { BrowserBarcodeScanner } from './barcode-scanner/barcode-scanner.browser';
import { PhoneBarcodeScanner } from './barcode-scanner/barcode-scanner.phone';
import { Bluetooth } from './bluetooth/bluetooth';
import { BrowserBluetooth } from './bluetooth/bluetooth.browser';
import { PhoneBluetooth } from './bluetooth/bluetooth.phone';
import { CameraVendorSdk } from './camera-vendor-sdk/camera-vendor-sdk';
import { BrowserCameraVendorSdk } from './camera-vendor-sdk/camera-vendor-sdk.browser';
import { PhoneCameraVendorSdk } from './camera-vendor-sdk/camera-vendor-sdk.phone';
import { CrashReports } from './crash-reports/crash-reports';
import { BrowserCrashReports } from './crash-reports/crash-reports.browser';
import { PhoneCrashReports } from './crash-reports/crash-reports.phone';
import { VendorPushes } from './vendor-pushes/vendor-pushes';
import { BrowserVendorPushes } from './vendor-pushes/vendor-pushes.browser';
import { PhoneVendorPushes } from './vendor-pushes/vendor-pushes.phone';
import { Discovery } from './discovery/discovery';
import { BrowserDiscovery } from './discovery/discovery.browser';
import { PhoneDiscovery } from './discovery/discovery.phone';
import { Geolocation } from './geolocation/geolocation';
import { BrowserGeolocation } from './geolocation/geolocation.browser';
import { PhoneGeolocation } from './geolocation/geolocation.phone';
import { GoogleSignIn } from './google-sign-in/google-sign-in';
import { BrowserGoogleSignIn } from './google-sign-in/google-sign-in.browser';
import { PhoneGoogleSignIn } from './google-sign-in/google-sign-in.phone';
import { LanHttp } from './lan-http/lan-http';
import { BrowserLanHttp } from './lan-http/lan-http.browser';
import { PhoneLanHttp } from './lan-http/lan-http.phone';
import { LanPermission } from './lan-permission/lan-permission';
import { BrowserLanPermission } from './lan-permission/lan-permission.browser';
import { PhoneLanPermission } from './lan-permission/lan-permission.phone';
import { LockVendorSdk } from './lock-vendor-sdk/lock-vendor-sdk';
import { BrowserLockVendorSdk } from './lock-vendor-sdk/lock-vendor-sdk.browser';
import { PhoneLockVendorSdk } from './lock-vendor-sdk/lock-vendor-sdk.phone';
import { Network } from './network/network';
import { BrowserNetwork } from './network/network.browser';
import { PhoneNetwork } from './network/network.phone';
import { Nfc } from './nfc/nfc';
import { BrowserNfc } from './nfc/nfc.browser';
import { PhoneNfc } from './nfc/nfc.phone';
import { ExternalLinks } from './external-links/external-links';
import { BrowserExternalLinks } from './external-links/external-links.browser';
import { PhoneExternalLinks } from './external-links/external-links.phone';
import { Phone } from './phone/phone';
import { BrowserPhone } from './phone/phone.browser';
import { NativePhone } from './phone/phone.phone';
import { ProtectedStorage } from './protected-storage/protected-storage';
import { BrowserProtectedStorage } from './protected-storage/protected-storage.browser';
import { PhoneProtectedStorage } from './protected-storage/protected-storage.phone';
import { PushProvider } from './push/push-provider';
import { BrowserPushProvider } from './push/push-provider.browser';
import { PhonePushProvider } from './push/push-provider.phone';
import { SmartConfig } from './smart-config/smart-config';
import { BrowserSmartConfig } from './smart-config/smart-config.browser';
import { PhoneSmartConfig } from './smart-config/smart-config.phone';
import { Sms } from './sms/sms';
import { BrowserSms } from './sms/sms.browser';
import { PhoneSms } from './sms/sms.phone';
import { Sound } from './sound/sound';
import { BrowserSound } from './sound/sound.browser';
import { PhoneSound } from './sound/sound.phone';
import { SimulatorLink } from './simulator-link';
import { Tcp } from './tcp/tcp';
import { BrowserTcp } from './tcp/tcp.browser';
import { PhoneTcp } from './tcp/tcp.phone';
import { Vibration } from './vibration/vibration';
import { BrowserVibration } from './vibration/vibration.browser';
import { PhoneVibration } from './vibration/vibration.phone';
import { VideoPlayer } from './video-player/video-player';
import { BrowserVideoPlayer } from './video-player/video-player.browser';
import { PhoneVideoPlayer } from './video-player/video-player.phone';
import { VoiceShortcuts } from './voice-shortcuts/voice-shortcuts';
import { BrowserVoiceShortcuts } from './voice-shortcuts/voice-shortcuts.browser';
import { PhoneVoiceShortcuts } from './voice-shortcuts/voice-shortcuts.phone';
import { Wifi } from './wifi/wifi';
import { BrowserWifi } from './wifi/wifi.browser';
import { PhoneWifi } from './wifi/wifi.phone';

/**
 * Accepts abstract classes, which Angular's `Type` does not, as it asks for a constructor that can
 * be called. The table uses it with `object`, so the compiler does not check that an
 * implementation belongs to its row's token, nor that the phone class comes before the browser
 * class. A mix-up compiles and shows only at run time.
 */
type AbstractType<T> = abstract new () => T;

/** Each service with its implementations for phones and browsers. */
const facilities: [AbstractType<object>, onPhone: Type<object>, inBrowser: Type<object>][] = [
  [AccountLink, PhoneAccountLink, BrowserAccountLink],
  [Analytics, PhoneAnalytics, BrowserAnalytics],
  [AppLifecycle, PhoneAppLifecycle, BrowserAppLifecycle],
  [BarcodeScanner, PhoneBarcodeScanner, BrowserBarcodeScanner],
  [Bluetooth, PhoneBluetooth, BrowserBluetooth],
  [CameraVendorSdk, PhoneCameraVendorSdk, BrowserCameraVendorSdk],
  [CrashReports, PhoneCrashReports, BrowserCrashReports],
  [VendorPushes, PhoneVendorPushes, BrowserVendorPushes],
  [Discovery, PhoneDiscovery, BrowserDiscovery],
  [Geolocation, PhoneGeolocation, BrowserGeolocation],
  [GoogleSignIn, PhoneGoogleSignIn, BrowserGoogleSignIn],
  [LanHttp, PhoneLanHttp, BrowserLanHttp],
  [LanPermission, PhoneLanPermission, BrowserLanPermission],
  [LockVendorSdk, PhoneLockVendorSdk, BrowserLockVendorSdk],
  [Network, PhoneNetwork, BrowserNetwork],
  [Nfc, PhoneNfc, BrowserNfc],
  [ExternalLinks, PhoneExternalLinks, BrowserExternalLinks],
  [Phone, NativePhone, BrowserPhone],
  [ProtectedStorage, PhoneProtectedStorage, BrowserProtectedStorage],
  [PushProvider, PhonePushProvider, BrowserPushProvider],
  [SmartConfig, PhoneSmartConfig, BrowserSmartConfig],
  [Sms, PhoneSms, BrowserSms],
  [Sound, PhoneSound, BrowserSound],
  [Tcp, PhoneTcp, BrowserTcp],
  [Vibration, PhoneVibration, BrowserVibration],
  [VideoPlayer, PhoneVideoPlayer, BrowserVideoPlayer],
  [VoiceShortcuts, PhoneVoiceShortcuts, BrowserVoiceShortcuts],
  [Wifi, PhoneWifi, BrowserWifi],
];

export function providePlatform() {
  // True inside the Android and iOS applications, false for a web page, even one opened in a
  // phone's browser. Reading it once keeps phone and browser classes from being mixed.
  const native = Capacitor.isNativePlatform();
  // In a browser, the row of Nfc becomes { provide: Nfc, useExisting: BrowserNfc }. `useExisting`
  // makes the token an alias, so both names give the same instance. BrowserLockVendorSdk needs
  // this, as it injects BrowserBluetooth directly and has to share it with code that injects
  // Bluetooth; `useClass` would create a second one. The initializer holds back the start until
  // the simulator link is ready, since services such as BrowserPhone read its state synchronously.
  // On phones the empty list adds nothing, and SimulatorLink is not created from here.
  return [
    facilities.map(([provide, onPhone, inBrowser]): Provider => ({
      provide,
      useExisting: native ? onPhone : inBrowser,
    })),
    native ? [] : provideAppInitializer(() => inject(SimulatorLink).ready),
  ];
}
