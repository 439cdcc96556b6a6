import { existsSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';
import { parseBrand, brands } from './tools/build.ts';

const { appId, appName, folder } = brands[parseBrand(process.env.BRAND ?? 'Debrom')];
const forPhones = `dist/phone/${appName}/browser`;

const config: CapacitorConfig = {
  appId,
  appName,
  // The browser's build is refused when it is copied, with a word about what is missing.
  webDir: existsSync(forPhones) ? forPhones : folder,
  backgroundColor: '#101010',
  android: {
    // The oldest web view that runs the application; older ones show the page named below.
    minWebViewVersion: 119,
  },
  server: {
    // Devices on the home network speak plain HTTP. Android cannot name networks in its rules.
    cleartext: true,
    errorPath: 'old-web-view.html',
  },
  plugins: {
    // The application takes it away when its first screen can stand.
    SplashScreen: { launchAutoHide: false },
    // Light signs on the dark page, whatever the phone's own theme is.
    SystemBars: { style: 'DARK' },
  },
};

export default config;
