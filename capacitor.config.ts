import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.Debrom.smart',
  appName: 'Debrom',
  webDir: 'dist/Debrom',
  backgroundColor: '#101010',
  // Devices on the home network speak plain HTTP. Android cannot name networks in its rules.
  server: { cleartext: true },
  plugins: {
    // The application takes it away when its first screen can stand.
    SplashScreen: { launchAutoHide: false },
  },
};

export default config;
