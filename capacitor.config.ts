import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.Debrom.smart',
  appName: 'Debrom',
  webDir: 'dist/Debrom',
  backgroundColor: '#101010',
};

export default config;
