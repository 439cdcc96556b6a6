/*
 * Gets the LAN permission from a native plugin, except that on iOS the state is reported as
 * granted without asking it.
 */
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

const isIphone = () => Capacitor.getPlatform() === 'ios';

@Service()
export class PhoneLanPermission implements LanPermission {
  async state() {
    // iOS asks by itself, and does not tell the answer.
    if (isIphone()) return 'granted';
    const { lan } = await plugin.checkPermissions();
    // Android gives this state after a refusal. "prompt" is kept for users who have not been asked
    // yet, so it counts as denied.
    return lan === 'prompt-with-rationale' ? 'denied' : lan;
  }

  async request() {
    // The answer is dropped; callers learn it from state().
    await plugin.requestPermissions();
  }

  async openSettings() {
    const { AndroidSettings, IOSSettings, NativeSettings } =
      await import('capacitor-native-settings');
    if (isIphone()) await NativeSettings.openIOS({ option: IOSSettings.App });
    else await NativeSettings.openAndroid({ option: AndroidSettings.ApplicationDetails });
  }
}
