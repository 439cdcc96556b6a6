/*
 * Simulates the vendor's SDK for cameras, so that signing in, pairing and alerts can be tried
 * without a phone. Operations without a result become `camera-platform` or `live-view` reports,
 * and the others are requests whose reply is returned unchanged. The account lives in this object
 * alone and decides whether the user counts as logged in; the other calls do not check it.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AlertQuery, CameraVendorSdk, LiveView, PairedCamera } from './camera-vendor-sdk';

@Service()
export class BrowserCameraVendorSdk implements CameraVendorSdk {
  private readonly simulator = inject(SimulatorLink);
  private account?: string | undefined;
  /**
   * An empty function to begin with, which spares `onRing` a check on its first call.
   */
  private stopListening = () => undefined as unknown;

  /** Available on simulated phones only, not in a plain browser. */
  get isAvailable() {
    // Compares with "browser" alone, so any other value, even a missing one, counts as a phone.
    return this.simulator.get('platform') !== 'browser';
  }

  isLoggedIn = async () => !!this.account;

  /**
   * Any user name is accepted and the password is left unread. The home id follows from the name:
   * "demo" gives "home-of-demo" each time.
   */
  async signIn({ username }: { username: string }) {
    this.account = username;
    this.simulator.report('camera-platform', { signedIn: username });
    return `home-of-${username}`;
  }

  async signOut() {
    this.account = undefined;
    this.simulator.report('camera-platform', { signedIn: null });
  }

  initHome = async (home: string) => this.simulator.report('camera-platform', { home });
  registerPushes = async (token: string) => this.simulator.report('camera-platform', { token });
  listDevices = async (home: string) => this.simulator.report('camera-platform', { list: home });

  renameDevice = async (device: { devId: string; deviceName: string }) =>
    this.simulator.report('camera-platform', { rename: device });

  removeDevice = async (devId: string) =>
    this.simulator.report('camera-platform', { remove: devId });

  async pairCamera(
    network: { ssid: string; pass: string; homeId: string },
    show: (code: string) => void,
  ) {
    // Two steps in a fixed order: the simulator makes a code from the network's data and the
    // caller displays it, then the second request stays open until the simulator answers with the
    // camera.
    show(await this.simulator.request<string>('camera-code', network));
    return this.simulator.request<PairedCamera>('paired-camera', network);
  }
  stopPairing = async () => this.simulator.report('camera-platform', { pairing: 'stopped' });

  deviceData = (device: { devId: string; homeId: string }) =>
    this.simulator.request<string>('camera-data', device);

  setDeviceDps = (change: { devId: string; dps: string }) =>
    this.simulator.request<void>('camera-change', change);

  openLiveView = async (view: LiveView) => this.simulator.report('live-view', view);

  alerts = (query: AlertQuery) => this.simulator.request('camera-alerts', query);

  onRing(handler: (devId: string) => void) {
    // Keeps to one handler at a time, as the interface promises, by ending the earlier
    // subscription first.
    this.stopListening();
    this.stopListening = this.simulator.on<{ devId?: string }>(
      'push',
      ({ devId }) => devId && handler(devId),
    );
  }
}
