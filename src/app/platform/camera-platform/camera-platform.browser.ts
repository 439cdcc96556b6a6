/*
 * Plays the camera SDK of a phone by passing its operations to the simulator. Commands are
 * reported and resolve without a reply, while calls that need data wait for the simulator's
 * answer. Only the signed-in account and the current ring listener are held here, in memory, so a
 * reload of the page signs the user out.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AlertQuery, CameraPlatform, LiveView, PairedCamera } from './camera-platform';

@Service()
export class BrowserCameraPlatform implements CameraPlatform {
  private readonly surroundings = inject(SimulatorLink);
  private account?: string | undefined;
  /**
   * Does nothing at first, so `onRing` can call it without checking for an earlier handler.
   */
  private stopListening = () => undefined as unknown;

  /** A browser has no such SDK, the phone that it stands for has. */
  get isAvailable() {
    // Read anew at each access, so a change of the simulated platform takes effect at once.
    return this.surroundings.get('platform') !== 'browser';
  }

  isLoggedIn = async () => !!this.account;

  /**
   * Takes just the user name from the account, so a password does not reach the simulator. Signing
   * in as "demo" returns "home-of-demo".
   */
  async signIn({ username }: { username: string }) {
    this.account = username;
    this.surroundings.report('camera-platform', { signedIn: username });
    return `home-of-${username}`;
  }

  async signOut() {
    this.account = undefined;
    this.surroundings.report('camera-platform', { signedIn: null });
  }

  initHome = async (home: string) => this.surroundings.report('camera-platform', { home });
  registerPushes = async (token: string) => this.surroundings.report('camera-platform', { token });
  listDevices = async (home: string) => this.surroundings.report('camera-platform', { list: home });

  renameDevice = async (device: { devId: string; deviceName: string }) =>
    this.surroundings.report('camera-platform', { rename: device });

  removeDevice = async (devId: string) =>
    this.surroundings.report('camera-platform', { remove: devId });

  async pairCamera(
    network: { ssid: string; pass: string; homeId: string },
    show: (code: string) => void,
  ) {
    // The code has to be shown before the second request, as pairing waits for the camera to have
    // scanned it. If either request fails, the caller gets the error.
    show(await this.surroundings.request<string>('camera-code', network));
    return this.surroundings.request<PairedCamera>('paired-camera', network);
  }
  stopPairing = async () => this.surroundings.report('camera-platform', { pairing: 'stopped' });

  deviceData = (device: { devId: string; homeId: string }) =>
    this.surroundings.request<string>('camera-data', device);

  setDeviceDps = (change: { devId: string; dps: string }) =>
    this.surroundings.request<void>('camera-change', change);

  openLiveView = async (view: LiveView) => this.surroundings.report('live-view', view);

  alerts = (query: AlertQuery) => this.surroundings.request('camera-alerts', query);

  onRing(handler: (devId: string) => void) {
    // Removes the previous listener first; otherwise each push would ring the old handler as well.
    this.stopListening();
    this.stopListening = this.surroundings.on<{ devId?: string }>(
      'push',
      ({ devId }) => devId && handler(devId),
    );
  }
}
