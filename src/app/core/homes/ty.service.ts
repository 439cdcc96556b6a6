import { inject, Service } from '@angular/core';
import { CameraPlatform, PairedCamera } from '../../platform/camera-platform/camera-platform';
import { AppIdentity } from '../brand/app-identity';
import { Say } from '../dialogs/say.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';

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
  private readonly sdk = inject(CameraPlatform);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  /** The home's id on the platform. */
  private home?: string | undefined;
  private initialised = false;
  private pushToken?: string;

  isTyEnabled = () => !this.local.isDemoUser() && this.sdk.present;

  isLoggedIn = () => this.sdk.isLoggedIn().catch(() => false);

  /** Does nothing for who is signed in already; says what went wrong. */
  async login(): Promise<void> {
    if (this.home && (await this.isLoggedIn())) return;
    try {
      this.home = await this.sdk.signIn(await this.credentials());
      if (this.pushToken) await this.sdk.registerPushes(this.pushToken);
    } catch (error) {
      if (error instanceof Error) this.say.longToast(error.message);
      throw error;
    }
  }

  /** The next use signs in again, for the home in use then. */
  async logout(_flag?: boolean): Promise<void> {
    this.home = undefined;
    this.initialised = false;
    await this.sdk
      .signOut()
      .catch((error: unknown) => console.info('The camera platform keeps its user', error));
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

  async getTyHomeId(): Promise<string> {
    await this.login();
    return this.home!;
  }

  renameDevice = (devId: string, deviceName: string) =>
    this.explained(() => this.sdk.renameDevice({ devId, deviceName }));

  /** Shows a code for the camera to read, and answers when it has joined the Wi-Fi. */
  smartCameraConfig = (
    network: { ssid: string; pass: string },
    show: (code: string) => void,
  ): Promise<PairedCamera> =>
    this.explained(async () =>
      this.sdk.pairCamera({ ...network, homeId: await this.getTyHomeId() }, show),
    );
  stopCameraConfig = () => this.sdk.stopPairing();

  removeDevice = (devId: string) => this.explained(() => this.sdk.removeDevice(devId), this.alert);

  /** A phone without the platform has nothing to say. */
  async getDeviceData(device: { devId: string; homeId: string }): Promise<TyDevice> {
    if (!this.isTyEnabled()) throw new Error('There is no camera platform');
    return this.explained(async () => JSON.parse(await this.sdk.deviceData(device)) as TyDevice);
  }

  /** Resolves when the device has taken the values. */
  setDeviceDps = ({ devId, dps }: { devId: string; dps: Record<string, unknown> }) =>
    this.explained(() => this.sdk.setDeviceDps({ devId, dps: JSON.stringify(dps) }), this.alert);

  listDevices = (home: string) => this.sdk.listDevices(home);

  async startCameraLivePlay(
    camera: { devId: string; deviceType: string },
    ok: () => void,
    err: () => void,
  ): Promise<void> {
    try {
      await this.login();
      await this.sdk.openLiveView({ ...camera, theme: AppIdentity.theme });
      ok();
    } catch (error) {
      console.error('No live view', error);
      err();
    }
  }

  private alert = (reason: string) => this.say.alert('common.errorOccurred', reason);

  /** Signs in first, and says why when the platform refuses. */
  private async explained<Answer>(
    deed: () => Promise<Answer>,
    tell: (reason: string) => void = (reason) => this.say.longToast(reason),
  ): Promise<Answer> {
    await this.login();
    try {
      return await deed();
    } catch (error) {
      tell(error instanceof Error ? error.message : String(error));
      throw error;
    }
  }

  private credentials = () =>
    new Promise<{ username: string; password: string }>((ok, err) => {
      const home_id = this.local.getCurrentHome() ?? '';
      this.ds.postTyApi({ intent: 1, home_id }, (answer) => ok(answer as never), err);
    });
}
