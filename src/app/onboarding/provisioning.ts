import { inject, Signal, signal } from '@angular/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { delay } from '../core/delay';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { WifiPasswords } from '../core/devices/wifi-passwords';
import { LanAccess } from '../core/transport/lan-access';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { DeviceSecrets } from '../core/homes/device-secrets';
import { HomeRecords } from '../core/homes/home-records';
import { DeviceMessage } from '../core/model/device-message';
import { HttpErrorObject } from '../core/model/http-error';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { timedAttempts } from '../core/pages/timed-attempt';
import { whenOnline } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { LocalService } from '../core/storage/local.service';
import { SetupStep } from '../ui/setup/setup-step';
import { AccessPoint } from './access-point';
import { ChosenNetwork, createDeviceConfig, DeviceIdentity } from './device-config';
import { AccessPointDevice } from './new-device';

const contactTimeoutMs = 60_000;
const retryDelayMs = 500;
/** After receiving its settings, a device first restarts, then joins the network. */
const restartMs = 3_000;
const joinTimeoutMs = 90_000;
const pingIntervalMs = 5_000;

/** Phases with their progress in percent; negative after a failure. */
export const provisioningProgress = {
  searching: 0,
  choosingNetwork: 25,
  configuring: 50,
  joining: 75,
  done: 100,
  searchFailed: -25,
  configFailed: -75,
  joinFailed: -100,
};
export type ProvisioningPhase = keyof typeof provisioningProgress;

/** Heading, text and consequence by failure. */
const failures = {
  silent: ['Configure2SwitchBoardPage.unable', 'Configure2SwitchBoardPage.checkWifi'],
  wrong: ['Configure2SwitchBoardPage.wrong', 'Configure2SwitchBoardPage.wrongText'],
  refused: ['Configure2SwitchBoardPage.setUp', 'Configure2SwitchBoardPage.setUpText'],
  // The device may already have its settings.
  lost: [
    'Configure2SwitchBoardPage.failed',
    'Configure2SwitchBoardPage.checkWifi',
    'common.mustReset',
  ],
  secretNotSaved: ['Configure2SwitchBoardPage.failed', 'Configure2SwitchBoardPage.checkInternet'],
} as const;

/** A device's reply to its settings; any field may be missing. */
interface ConfigReply {
  /** The device's new secret. */
  cs?: string;
  rn?: unknown;
  dn?: unknown;
  rT?: unknown;
}

/**
 * Moves a device from its access point to the home's network: finds it, sends its settings, and
 * waits until it is online.
 */
export class Provisioning {
  readonly phase = signal<ProvisioningPhase>('searching');
  readonly failure = signal<readonly [head: string, text: string, loss?: string]>(['', '']);
  /** Offered because the device may just be slow. */
  readonly retry_enabled = signal(false);
  deviceInfo: DeviceIdentity = { device: '', deviceId: '' };
  reply: ConfigReply = {};

  private readonly accessPoint = inject(AccessPoint);
  private readonly alert = inject(AlertService);
  private readonly httpServer = inject(ENVIRONMENT).DEVICE_SERVER;
  private readonly lanAccess = inject(LanAccess);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly passwords = inject(WifiPasswords);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly secrets = inject(DeviceSecrets);
  private readonly startAttempt = timedAttempts();
  private isConfigured = false;
  /** Undefined if the device also knows others: it may join any of them. */
  private onlyNetwork: ChosenNetwork | undefined;
  private isOnline = false;

  /** `isNew` is false for a device of the home, which already has a secret. */
  constructor(
    private readonly step: SetupStep,
    private readonly details: Signal<AccessPointDevice>,
    private readonly isNew: Signal<boolean>,
  ) {
    onAppEvent('_mqt', (message) => this.onMessage(message));
    // Changing the network restarts the timeout; returning from another application does not.
    onAppEvent('__resumed', () => (this.phase() === 'joining' ? this.ping() : this.resume()));
    onAppEvent('__nchanged', () => this.resume());
    whenOnline(() => this.isOnline && void this.finish());
  }

  async contact() {
    const attempt = this.startAttempt();
    this.phase.set('searching');
    const deadline = Date.now() + contactTimeoutMs;
    let found: DeviceIdentity | undefined;
    while (!(found = await this.get<DeviceIdentity>('/ping'))) {
      if (!attempt.isCurrent()) return;
      if (Date.now() >= deadline || (await this.lanAccess.explainRefusal()))
        return this.fail('searchFailed', 'silent');
      await delay(retryDelayMs);
    }
    if (!attempt.isCurrent()) return;
    const { type_name, device_id = found.deviceId } = this.details();
    const isRight = found.device === type_name && !!device_id && device_id === found.deviceId;
    if (!isRight) return this.rejectWrongDevice();
    this.deviceInfo = found;
    if (!this.isNew()) await this.loadSavedNetworks();
    if (attempt.isCurrent()) this.phase.set('choosingNetwork');
  }

  /** Sends the device its home and network. `common` are settings specific to its type. */
  async send(network: ChosenNetwork, common: Record<string, 0 | 1>) {
    const attempt = this.startAttempt();
    this.phase.set('configuring');
    const { deviceInfo, httpServer } = this;
    const { homeId } = this.step;
    const config = createDeviceConfig(deviceInfo, network, { homeId, httpServer, common });
    this.onlyNetwork = config.wifi.length === 1 ? network : undefined;
    this.storeSecret();
    // New devices have no key yet, and expect "undefined" here.
    const path = `/config?apikey=${String(this.details().apikey)}`;
    const onReply = attempt.ifCurrent((reply: unknown) => {
      this.reply = Object(reply) as ConfigReply;
      // The device accepts no other secret from now on, also if it is added to its home again.
      const { deviceId } = deviceInfo;
      const listed = [...this.records.index().devices.values()];
      const isInHome = !this.isNew() || listed.some(({ wd_id }) => wd_id === deviceId);
      if (isInHome && this.reply.cs) this.secrets.put(deviceId, this.reply.cs);
      this.isConfigured = true;
      this.phase.set('joining');
      void this.waitForDevice();
    });
    const onError = attempt.ifCurrent(({ status }: HttpErrorObject) =>
      this.fail('configFailed', status === 403 ? 'refused' : 'lost'),
    );
    await this.accessPoint.configure(path, config, deviceInfo.deviceId).then(onReply, onError);
  }

  retry() {
    if (this.local.getInternetStatus() !== 'online')
      return this.say.alert(
        'Configure2SwitchBoardPage.offline',
        'Configure2SwitchBoardPage.offlineText',
      );
    this.retry_enabled.set(false);
    this.phase.set('joining');
    const attempt = this.startAttempt();
    this.ping();
    attempt.after(15_000, this.ping);
    attempt.after(30_000, () => this.onTimeout(false));
  }

  /** Whether no device has responded on the access point. */
  isSilent = () => this.phase() === 'searchFailed' && this.failure() === failures.silent;

  /** Continues after the phone slept or changed networks, when messages were missed. */
  private resume() {
    if (this.phase() === 'searching' || this.isSilent()) return void this.contact();
    if (!this.isConfigured) return;
    if (this.isOnline) return void this.finish();
    this.retry_enabled.set(false);
    this.phase.set('joining');
    this.ping();
    void this.waitForDevice();
  }

  /** Ends all requests to the device. */
  stop = () => this.startAttempt().end();

  private async waitForDevice() {
    const attempt = this.startAttempt();
    attempt.after(restartMs + joinTimeoutMs, () => {
      attempt.end();
      this.onTimeout(true);
    });
    await delay(restartMs + pingIntervalMs);
    while (attempt.isCurrent()) {
      this.ping();
      await delay(pingIntervalMs);
    }
  }

  private readonly ping = () => void this.mqtt.unsafePublish(this.deviceInfo.deviceId);

  private onTimeout(canRetry: boolean) {
    if (this.isOnline) return;
    this.phase.set('joinFailed');
    this.retry_enabled.set(canRetry);
  }

  /** Devices that respond late are accepted, too. */
  private onMessage({ device_id, status }: DeviceMessage) {
    const isOurs = this.isConfigured && device_id === this.deviceInfo.deviceId;
    if (!isOurs || (status !== 1 && status !== 3) || this.phase() === 'done') return;
    if (this.onlyNetwork && !this.isOnline)
      this.passwords.save(this.onlyNetwork.name, this.onlyNetwork.password);
    this.isOnline = true;
    this.retry_enabled.set(false);
    void this.finish();
  }

  /** The home needs the device's new secret: each message from the device tries again. */
  private readonly finish = exclusiveAction(async () => {
    const sending = this.secrets.send(this.deviceInfo.deviceId);
    if (this.isNew() || (await sending)) this.phase.set('done');
    else this.fail('configFailed', 'secretNotSaved');
  });

  private async rejectWrongDevice() {
    const { wifi_hot_name, type_alias_name } = this.details();
    this.fail('searchFailed', 'wrong');
    const [head, text] = failures.wrong;
    const alert = await this.alert.showConfirmWithCustomButtons(
      this.say.translate(head),
      this.say.translate(text, { wifi: wifi_hot_name, type: type_alias_name }),
      [{ text: this.say.translate('common.okay') }],
    );
    await alert.onDidDismiss();
    await this.step.back(0);
  }

  /** Networks saved on the device are kept besides the new one. */
  private async loadSavedNetworks() {
    const { apikey } = this.details();
    this.storeSecret();
    const path = apikey ? `/config?apikey=${apikey}` : '';
    const reported = Object(
      await this.get(path, this.deviceInfo.deviceId),
    ) as Partial<DeviceIdentity>;
    const { maxNetworks, wifi } = { ...this.deviceInfo, ...reported };
    Object.assign(this.deviceInfo, { maxNetworks, wifi });
  }

  private get = <Answer>(path: string, deviceId?: string) =>
    this.accessPoint.get<Answer>(path, deviceId).catch(() => undefined);

  private storeSecret() {
    const { apiSecret } = this.details();
    if (apiSecret) this.local.setSecret(this.deviceInfo.deviceId, apiSecret);
  }

  private fail(phase: 'searchFailed' | 'configFailed', reason: keyof typeof failures) {
    this.failure.set(failures[reason]);
    this.phase.set(phase);
  }
}
