import { existsSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';
import { findPreparedBrand } from './tools/brands.ts';

const { appId, appName, folder } = findPreparedBrand();
const phoneBuild = `dist/phone/${appName}/browser`;

const config: CapacitorConfig = {
  appId,
  appName,
  // Without a build for phones, tools/after-cap-copy.ts refuses this one and says what is missing.
  webDir: existsSync(phoneBuild) ? phoneBuild : folder,
  backgroundColor: '#101010',
  android: {
    // The oldest supported web view; older ones show `errorPath`.
    minWebViewVersion: 119,
  },
  ios: {
    // OneSignal shows notifications and receives taps on them; the other push plugin is for Android.
    handleApplicationNotifications: false,
  },
  server: {
    // Devices on the LAN use plain HTTP, which Android can only allow for all addresses.
    cleartext: true,
    errorPath: 'old-web-view.html',
  },
  plugins: {
    // The application hides the splash screen when its first screen is ready.
    SplashScreen: { launchAutoHide: false },
    // Light status bar icons on the dark page, whatever theme the phone uses.
    SystemBars: { style: 'DARK' },
  },
};

export default config;
