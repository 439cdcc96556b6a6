import { inject, Service } from '@angular/core';
import {
  AlertQuery,
  CameraVendorSdk,
  PairedCamera,
} from '../../platform/camera-vendor-sdk/camera-vendor-sdk';
import { Say } from '../dialogs/say.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { dataPointsOf } from './ty-data-points';
import { tyErrorText, TyError } from './ty-error';

/** What the platform knows of a device, and what the device says, by the codes of its data points. */
export interface TyDevice {
  devId: string;
  ip?: string;
  timezoneId?: string;
  dps?: Record<string, unknown>;
}

/** The outside platform for cameras and door bells, signed in for the home in use whenever it is needed. */
@Service()
export class TyService {
  private readonly sdk = inject(CameraVendorSdk);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  /** The home's id on the platform. */
  private tyHomeId?: string | undefined;
  private pendingSignIn?: Promise<string> | undefined;
  /** Signing in and out wait for each other: the SDK ends as the last one of them wants it. */
  private lastSignInOrOut: Promise<unknown> = Promise.resolve();
  private initialised = false;
  private pushToken?: string;
  private onRing?: (devId: string) => void;

  isTyEnabled = () => !this.local.isDemoUser() && this.sdk.isAvailable;

  isLoggedIn = () => this.sdk.isLoggedIn().catch(() => false);

  /** Does nothing for who is signed in already; says what went wrong. */
  async login(): Promise<void> {
    await this.getTyHomeId();
  }

  /** The next use signs in again, for the home in use then. */
  async logout(_flag?: boolean): Promise<void> {
    this.tyHomeId = undefined;
    this.pendingSignIn = undefined;
    this.initialised = false;
    await this.runInSequence(() => this.sdk.signOut()).catch((error: unknown) =>
      console.info('The camera platform keeps its user', error),
    );
  }

  /** Undefined when there is nothing to prepare. */
  async initHome(): Promise<boolean | undefined> {
    if (this.initialised || !this.isTyEnabled() || !(await this.isLoggedIn())) return undefined;
    try {
      await this.sdk.initHome(await this.getTyHomeId());
      return (this.initialised = true);
    } catch (error) {
      console.info('The camera platform is not ready', error);
      return false;
    }
  }

  /** Lets the platform's pushes come to this phone, now or as soon as somebody signs in. */
  async initNotifications(token: string): Promise<void> {
    this.pushToken = token;
    if (await this.isLoggedIn()) await this.sdk.registerPushes(token);
  }

  /**
   * On an iPhone the SDK hears the rings itself, from now on or as soon as somebody signs in. The user
   * has not asked for it, and reads nothing when it fails.
   */
  async listenForRings(ring: (devId: string) => void): Promise<void> {
    this.onRing = ring;
    if (this.local.getToken() && this.isTyEnabled()) await this.getTyHomeId(true);
  }

  /** Whoever asks while a sign-in is under way waits for that one. */
  async getTyHomeId(quiet = false): Promise<string> {
    if (this.tyHomeId && (await this.isLoggedIn()) && this.tyHomeId) return this.tyHomeId;
    if (this.pendingSignIn) return this.pendingSignIn;
    const attempt = this.signIn(() => this.pendingSignIn === attempt, quiet);
    this.pendingSignIn = attempt;
    const ended = () => {
      if (this.pendingSignIn === attempt) this.pendingSignIn = undefined;
    };
    attempt.then(ended, ended);
    return attempt;
  }

  renameDevice = (devId: string, deviceName: string) =>
    this.callSignedIn(() => this.sdk.renameDevice({ devId, deviceName }));

  /** Shows a code for the camera to read, and answers when it has joined the Wi-Fi. */
  smartCameraConfig = (
    network: { ssid: string; pass: string },
    show: (code: string) => void,
  ): Promise<PairedCamera> =>
    this.callSignedIn(async () =>
      this.sdk.pairCamera({ ...network, homeId: await this.getTyHomeId() }, show),
    );
  stopCameraConfig = () => this.sdk.stopPairing();

  removeDevice = (devId: string) =>
    this.callSignedIn(() => this.sdk.removeDevice(devId), this.alert);

  /** A phone without the platform has nothing to say. */
  async getDeviceData(device: { devId: string; homeId: string }): Promise<TyDevice> {
    if (!this.isTyEnabled()) throw new Error('There is no camera platform');
    return this.callSignedIn(async () => JSON.parse(await this.sdk.deviceData(device)) as TyDevice);
  }

  /** Resolves when the device has taken the values. */
  setDeviceDps = ({ devId, dps }: { devId: string; dps: Record<string, unknown> }) =>
    this.callSignedIn(() => this.sdk.setDeviceDps({ devId, dps: JSON.stringify(dps) }), this.alert);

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

  /** Answers the platform's messages as they come, which differs between phones. */
  cameraGetImagesOnMotionDetection = (
    query: AlertQuery,
    ok: (answer: unknown) => void,
    err: () => void,
  ) => void this.callSignedIn(() => this.sdk.alerts(query)).then(ok, err);

  /** `isCurrent` tells whether the home that it was begun for is still in use. */
  private async signIn(isCurrent: () => boolean, quiet: boolean): Promise<string> {
    if (!this.local.getToken() || !this.local.getCurrentHome())
      throw new Error('Nobody is signed in to a home');
    try {
      const account = await this.loadCredentials(quiet);
      const home = await this.runInSequence(
        async () => isCurrent() && (await this.sdk.signIn(account)),
      );
      if (!home || !isCurrent()) throw new Error('Another home is in use now');
      this.tyHomeId = home;
      this.initialised = true;
    } catch (error) {
      // The cloud's refusals have been explained already.
      if (isCurrent() && !quiet && error instanceof Error) this.toast(error);
      throw error;
    }
    if (this.onRing) this.sdk.onRing(this.onRing);
    // Without pushes the cameras can still be seen.
    if (this.pushToken)
      this.sdk
        .registerPushes(this.pushToken)
        .catch((error: unknown) => console.info('No pushes of the camera platform', error));
    return this.tyHomeId;
  }

  private runInSequence<Answer>(deed: () => Promise<Answer>): Promise<Answer> {
    const turn = this.lastSignInOrOut.then(deed);
    this.lastSignInOrOut = turn.catch(() => undefined);
    return turn;
  }

  private toast = (refusal: TyError) => this.say.longToast(this.textOf(refusal));
  private alert = (refusal: TyError) =>
    this.say.alert('common.errorOccurred', this.textOf(refusal));

  private textOf(refusal: TyError) {
    const [text, mark] = tyErrorText(refusal);
    return this.say.translate(text) + mark;
  }

  /** Signs in first, and says why when the platform refuses. */
  private async callSignedIn<Answer>(
    deed: () => Promise<Answer>,
    tell: (refusal: TyError) => void = this.toast,
  ): Promise<Answer> {
    await this.login();
    try {
      return await deed();
    } catch (error) {
      tell(Object(error) as TyError);
      throw error;
    }
  }

  private loadCredentials = (quiet: boolean) =>
    new Promise<{ username: string; password: string }>((ok, err) => {
      const home_id = this.local.getCurrentHome() ?? '';
      const take = (answer: unknown) => {
        const { username, password } = Object(answer) as Record<string, string | undefined>;
        // The SDK would make an account for whoever has no name.
        if (username && password) ok({ username, password });
        else err();
      };
      this.ds.postTyApi({ intent: 1, home_id }, take, err, false, quiet);
    });
}

/** The SDK draws its screens in the application's colours. */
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
