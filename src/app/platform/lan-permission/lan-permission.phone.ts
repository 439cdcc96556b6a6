import { Service } from '@angular/core';
import { Capacitor, PermissionState, registerPlugin } from '@capacitor/core';
import { LanPermission } from './lan-permission';

interface Permissions {
  lan: PermissionState;
}

/** See LanPermissionPlugin.java. */
const plugin = registerPlugin<{
  checkPermissions(): Promise<Permissions>;
  requestPermissions(): Promise<Permissions>;
}>('LanPermission');

@Service()
export class PhoneLanPermission implements LanPermission {
  async state() {
    // iOS asks by itself, and does not tell the answer.
    if (Capacitor.getPlatform() === 'ios') return 'granted';
    const { lan } = await plugin.checkPermissions();
    return lan === 'prompt-with-rationale' ? 'denied' : lan;
  }

  async request() {
    await plugin.requestPermissions();
  }

  async openSettings() {
    const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings');
    await NativeSettings.openAndroid({ option: AndroidSettings.ApplicationDetails });
  }
}
