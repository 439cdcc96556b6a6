import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { AlertQuery, CameraPlatform, LiveView, PairedCamera } from './camera-platform';

@Service()
export class BrowserCameraPlatform implements CameraPlatform {
  private readonly surroundings = inject(Surroundings);
  private account?: string | undefined;
  private forgetRings = () => undefined as unknown;

  /** A browser has no such SDK, the phone that it stands for has. */
  get present() {
    return this.surroundings.get('platform') !== 'browser';
  }

  isLoggedIn = async () => !!this.account;

  async signIn({ username }: { username: string }) {
    this.account = username;
    this.surroundings.did('camera-platform', { signedIn: username });
    return `home-of-${username}`;
  }

  async signOut() {
    this.account = undefined;
    this.surroundings.did('camera-platform', { signedIn: null });
  }

  initHome = async (home: string) => this.surroundings.did('camera-platform', { home });
  registerPushes = async (token: string) => this.surroundings.did('camera-platform', { token });
  listDevices = async (home: string) => this.surroundings.did('camera-platform', { list: home });

  renameDevice = async (device: { devId: string; deviceName: string }) =>
    this.surroundings.did('camera-platform', { rename: device });

  removeDevice = async (devId: string) =>
    this.surroundings.did('camera-platform', { remove: devId });

  async pairCamera(
    network: { ssid: string; pass: string; homeId: string },
    show: (code: string) => void,
  ) {
    show(await this.surroundings.ask<string>('camera-code', network));
    return this.surroundings.ask<PairedCamera>('paired-camera', network);
  }
  stopPairing = async () => this.surroundings.did('camera-platform', { pairing: 'stopped' });

  deviceData = (device: { devId: string; homeId: string }) =>
    this.surroundings.ask<string>('camera-data', device);

  setDeviceDps = (change: { devId: string; dps: string }) =>
    this.surroundings.ask<void>('camera-change', change);

  openLiveView = async (view: LiveView) => this.surroundings.did('live-view', view);

  alerts = (query: AlertQuery) => this.surroundings.ask('camera-alerts', query);

  onRing(handler: (devId: string) => void) {
    this.forgetRings();
    this.forgetRings = this.surroundings.on<{ devId?: string }>(
      'push',
      ({ devId }) => devId && handler(devId),
    );
  }
}
