import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Network } from '@capacitor/network';
import { Wifi } from './wifi';

/** What Android calls a network whose name it keeps to itself. */
const hiddenSsid = '<unknown ssid>';

@Service()
export class PhoneWifi implements Wifi {
  async getCurrentNetwork() {
    const { CapacitorWifi } = await import('@capgo/capacitor-wifi');
    const info = await CapacitorWifi.getWifiInfo().catch(() => undefined);
    if (info?.ssid && info.ssid !== hiddenSsid)
      return { ssid: info.ssid, bssid: padBssid(info.bssid ?? '') };
    // The plugin fails alike whether there is no Wi-Fi or nobody may know it.
    const { connectionType } = await Network.getStatus();
    throw new Error(connectionType === 'wifi' ? 'The Wi-Fi has no name' : 'WIFI_NOT_ENABLED');
  }

  async openSettings() {
    // The App Store refuses applications that open an iPhone's own settings.
    if (Capacitor.getPlatform() === 'ios') throw new Error('NoPlugin.wifiSettings');
    const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings');
    await NativeSettings.openAndroid({ option: AndroidSettings.Wifi });
  }
}

/** An iPhone leaves out the zeros with which parts of the address begin. */
const padBssid = (address: string) => address.replace(/\b[\da-f]\b/gi, '0$&').toLowerCase();
