import { inject, Service } from '@angular/core';
import {
  AlertQuery,
  CameraVendorSdk,
  PairedCamera,
} from '../../platform/camera-vendor-sdk/camera-vendor-sdk';
import { Say } from '../dialogs/say.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { taskQueue } from '../task-queue';
import { dataPointsOf } from './ty-data-points';
import { tyErrorText, TyError } from './ty-error';

/** The platform's record of a device; `dps` are its values by the codes of its data points. */
export interface TyDevice {
  devId: string;
  ip?: string;
  timezoneId?: string;
  dps?: Record<string, unknown>;
}

/** The vendor's platform for cameras and door bells. Signs in for the current home when it is needed. */
@Service()
export class TyService {
  private readonly sdk = inject(CameraVendorSdk);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  private tyHomeId?: string | undefined;
  private pendingSignIn?: Promise<string> | undefined;
  private isPendingQuiet = false;
  /** Signs in and out one after another, so that the last call decides the state of the SDK. */
  private readonly runInSequence = taskQueue();
  private initialised = false;
  private pushToken?: string;
  private onRing?: (devId: string) => void;

  isTyEnabled = () => !this.local.isDemoUser() && this.sdk.isAvailable;

  isLoggedIn = () => this.sdk.isLoggedIn().catch(() => false);

  /** Does nothing when already signed in. Tells the user about errors. */
  async login(): Promise<void> {
    await this.getTyHomeId();
  }

  /** The next call signs in again, for the home that is current then. */
  async logout(_flag?: boolean): Promise<void> {
    this.tyHomeId = undefined;
    this.pendingSignIn = undefined;
    this.initialised = false;
    await this.runInSequence(() => this.sdk.signOut()).catch((error: unknown) =>
      console.info('Signing out of the camera platform failed', error),
    );
  }

  /** Resolves to undefined when nothing had to be initialised. */
  async initHome(): Promise<boolean | undefined> {
    if (this.initialised || !this.isTyEnabled() || !(await this.isLoggedIn())) return undefined;
    try {
      await this.sdk.initHome(await this.getTyHomeId());
      return (this.initialised = true);
    } catch (error) {
      console.info('The camera platform could not be initialised', error);
      return false;
    }
  }

  /** Registers this phone for the platform's notifications, now or after the next sign-in. */
  async initNotifications(token: string): Promise<void> {
    this.pushToken = token;
    if (await this.isLoggedIn()) await this.sdk.registerPushes(token);
  }

  /**
   * For iPhones, where the SDK reports rings itself. Works from the next sign-in on, and shows no errors.
   */
  async listenForRings(ring: (devId: string) => void): Promise<void> {
    this.onRing = ring;
    if (this.local.getToken() && this.isTyEnabled()) await this.getTyHomeId(true);
  }

  /** Signs in if necessary, only once for simultaneous calls. */
  async getTyHomeId(quiet = false): Promise<string> {
    if (this.tyHomeId && (await this.isLoggedIn()) && this.tyHomeId) return this.tyHomeId;
    const { pendingSignIn: pending } = this;
    if (pending && this.isPendingQuiet && !quiet) {
      const home = this.local.getCurrentHome();
      // A quiet one does not tell the user about its failure.
      return pending.catch((error: unknown) => {
        if (this.local.getCurrentHome() !== home) throw error;
        return this.getTyHomeId();
      });
    }
    if (pending) return pending;
    this.isPendingQuiet = quiet;
    const signIn = this.signIn(() => this.pendingSignIn === signIn, quiet);
    this.pendingSignIn = signIn;
    const onEnd = () => {
      if (this.pendingSignIn === signIn) this.pendingSignIn = undefined;
    };
    signIn.then(onEnd, onEnd);
    return signIn;
  }

  renameDevice = (devId: string, deviceName: string) =>
    this.callSignedIn(() => this.sdk.renameDevice({ devId, deviceName }));

  /** Passes a QR code for the camera to `show`. Resolves when the camera has joined the Wi-Fi. */
  smartCameraConfig = (
    network: { ssid: string; pass: string },
    show: (code: string) => void,
  ): Promise<PairedCamera> =>
    this.callSignedIn(async () =>
      this.sdk.pairCamera({ ...network, homeId: await this.getTyHomeId() }, show),
    );
  stopCameraConfig = () => this.sdk.stopPairing();

  removeDevice = (devId: string) =>
    this.callSignedIn(() => this.sdk.removeDevice(devId), this.showAlert);

  async getDeviceData(device: { devId: string; homeId: string }): Promise<TyDevice> {
    if (!this.isTyEnabled()) throw new Error('The camera platform is not available');
    return this.callSignedIn(async () => JSON.parse(await this.sdk.deviceData(device)) as TyDevice);
  }

  /** Resolves when the device has accepted the values. */
  setDeviceDps = ({ devId, dps }: { devId: string; dps: Record<string, unknown> }) =>
    this.callSignedIn(
      () => this.sdk.setDeviceDps({ devId, dps: JSON.stringify(dps) }),
      this.showAlert,
    );

  listDevices = (home: string) => this.callSignedIn(() => this.sdk.listDevices(home));

  async startCameraLivePlay(
    { devId, deviceType }: { devId: string; deviceType: string },
    ok: () => void,
    err: () => void,
  ): Promise<void> {
    const dpConfig = JSON.stringify(dataPointsOf(deviceType, this.say.translate));
    await this.callSignedIn(() =>
      this.sdk.openLiveView({ devId, dpConfig, ...themeValues() }),
    ).then(ok, err);
  }

  /** The format of the response differs between iPhone and Android. */
  cameraGetImagesOnMotionDetection = (
    query: AlertQuery,
    ok: (answer: unknown) => void,
    err: () => void,
  ) => void this.callSignedIn(() => this.sdk.alerts(query)).then(ok, err);

  /** `isCurrent` returns false after a sign-out or a change of the home. */
  private async signIn(isCurrent: () => boolean, quiet: boolean): Promise<string> {
    if (!this.local.getToken() || !this.local.getCurrentHome())
      throw new Error('The user is not signed in to a home');
    try {
      const account = await this.loadCredentials(quiet);
      const home = await this.runInSequence(
        async () => isCurrent() && (await this.sdk.signIn(account)),
      );
      if (!home || !isCurrent()) throw new Error('The current home has changed');
      this.tyHomeId = home;
      this.initialised = true;
    } catch (error) {
      // Other failures are errors of the cloud, which the user has already been told about.
      if (isCurrent() && !quiet && error instanceof Error) this.showToast(error);
      throw error;
    }
    if (this.onRing) this.sdk.onRing(this.onRing);
    // Cameras also work without notifications.
    if (this.pushToken)
      this.sdk
        .registerPushes(this.pushToken)
        .catch((error: unknown) =>
          console.info('Registering for camera notifications failed', error),
        );
    return this.tyHomeId;
  }

  private showToast = (error: TyError) => this.say.longToast(this.textOf(error));
  private showAlert = (error: TyError) =>
    this.say.alert('common.errorOccurred', this.textOf(error));

  private textOf(error: TyError) {
    const [text, suffix] = tyErrorText(error);
    return this.say.translate(text) + suffix;
  }

  /** Signs in first, and tells the user about errors. */
  private async callSignedIn<Answer>(
    call: () => Promise<Answer>,
    showError: (error: TyError) => void = this.showToast,
  ): Promise<Answer> {
    await this.login();
    try {
      return await call();
    } catch (error) {
      showError(Object(error) as TyError);
      throw error;
    }
  }

  private loadCredentials = (quiet: boolean) =>
    new Promise<{ username: string; password: string }>((ok, err) => {
      const home_id = this.local.getCurrentHome() ?? '';
      const onResponse = (response: unknown) => {
        const { username, password } = Object(response) as Record<string, string | undefined>;
        // With empty credentials the SDK would create a new account.
        if (username && password) ok({ username, password });
        else err();
      };
      this.ds.postTyApi({ intent: 1, home_id }, onResponse, err, false, quiet);
    });
}

/** The colours for the SDK's own screens. */
function themeValues() {
  const style = getComputedStyle(document.documentElement);
  const valueOf = (name: string) => style.getPropertyValue(name).trim();
  const lightTheme = valueOf('--light-theme');
  const isDark = lightTheme === '0';
  return {
    bgColor: valueOf('--body-bg'),
    primaryColor: valueOf('--orange'),
    itemBgColor: isDark ? valueOf('--item-bg') : '#FFFFFF',
    textColor1: isDark ? '#FFFFFF' : '#000000',
    textColor2: valueOf('--txt-primary'),
    lightTheme,
  };
}
