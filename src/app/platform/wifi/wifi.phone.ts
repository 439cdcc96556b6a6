import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Network } from '@capacitor/network';
import { Wifi } from './wifi';

/** Returned by Android instead of a name that the application may not read. */
const hiddenSsid = '<unknown ssid>';

@Service()
export class PhoneWifi implements Wifi {
  async getCurrentNetwork() {
    const { CapacitorWifi } = await import('@capgo/capacitor-wifi');
    const info = await CapacitorWifi.getWifiInfo().catch(() => undefined);
    if (info?.ssid && info.ssid !== hiddenSsid)
      return { ssid: info.ssid, bssid: padBssid(info.bssid ?? '') };
    // The plugin reports the same error without Wi-Fi and without permission.
    const { connectionType } = await Network.getStatus();
    throw new Error(
      connectionType === 'wifi' ? 'The name of the Wi-Fi is unknown' : 'WIFI_NOT_ENABLED',
    );
  }

  async openSettings() {
    // The App Store rejects applications that open the iOS settings.
    if (Capacitor.getPlatform() === 'ios') throw new Error('NoPlugin.wifiSettings');
    const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings');
    await NativeSettings.openAndroid({ option: AndroidSettings.Wifi });
  }
}

/** iOS omits leading zeros in the parts of the address. */
const padBssid = (address: string) => address.replace(/\b[\da-f]\b/gi, '0$&').toLowerCase();
