import { existsSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';
import { brands, parseBrand } from './tools/brands.ts';

const { appId, appName, folder } = brands[parseBrand(process.env.BRAND ?? 'Debrom')];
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
  server: {
    // Devices on the home network use plain HTTP, which Android can only allow for all addresses.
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
