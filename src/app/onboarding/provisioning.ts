import { inject, Signal, signal } from '@angular/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { DeviceSecrets } from '../core/homes/device-secrets';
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
/** A device that has its settings needs a moment before it hears anybody, and some time to join. */
const restartMs = 3_000;
const joinTimeoutMs = 90_000;
const pingIntervalMs = 5_000;

/** What failed, and what the user can do about it. */
const failures = {
  silent: ['Configure2SwitchBoardPage.unable', 'Configure2SwitchBoardPage.checkWifi'],
  wrong: ['Configure2SwitchBoardPage.wrong', 'Configure2SwitchBoardPage.wrongText'],
  refused: ['Configure2SwitchBoardPage.setUp', 'Configure2SwitchBoardPage.setUpText'],
  // It may have its settings, whether or not it could say so.
  lost: [
    'Configure2SwitchBoardPage.failed',
    'Configure2SwitchBoardPage.checkWifi',
    'common.mustReset',
  ],
  untold: ['Configure2SwitchBoardPage.failed', 'Configure2SwitchBoardPage.checkInternet'],
} as const;

/** What a device tells in return for its settings, any of it or nothing. */
interface ConfigReply {
  /** The secret by which it proves itself from now on. */
  cs?: string;
  rn?: unknown;
  dn?: unknown;
  rT?: unknown;
}

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/**
 * Takes a device from its own access point to the home's network: finds it, gives it its settings,
 * and waits until it is heard through the broker.
 */
export class Provisioning {
  /**
   * In per cent: 0 looking for the device, 25 choosing its network, 50 sending, 75 waiting for it,
   * 100 done; below 0 the step that failed.
   */
  readonly progress = signal<0 | 25 | 50 | 75 | 100 | -25 | -75 | -100>(0);
  readonly failure = signal<readonly [head: string, text: string, loss?: string]>(['', '']);
  /** The device may only be slow. */
  readonly retry_enabled = signal(false);
  deviceInfo: DeviceIdentity = { device: '', deviceId: '' };
  reply: ConfigReply = {};

  private readonly accessPoint = inject(AccessPoint);
  private readonly alert = inject(AlertService);
  private readonly httpServer = inject(ENVIRONMENT).DEVICE_SERVER;
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly say = inject(Say);
  private readonly secrets = inject(DeviceSecrets);
  private readonly startAttempt = timedAttempts();
  private isConfigured = false;
  private isOnline = false;

  /** A device that is not new already proves itself to this home. */
  constructor(
    private readonly step: SetupStep,
    private readonly details: Signal<AccessPointDevice>,
    private readonly isNew: Signal<boolean>,
  ) {
    onAppEvent('_mqt', (message) => this.onMessage(message));
    // Another network gives the device its time anew, a look at another application does not.
    onAppEvent('__resumed', () => (this.progress() === 75 ? this.ping() : this.resume()));
    onAppEvent('__nchanged', () => this.resume());
    whenOnline(() => this.isOnline && void this.finish());
  }

  async contact() {
    const attempt = this.startAttempt();
    this.progress.set(0);
    const deadline = Date.now() + contactTimeoutMs;
    let found: DeviceIdentity | undefined;
    while (!(found = await this.get<DeviceIdentity>('/ping'))) {
      if (!attempt.isCurrent()) return;
      if (Date.now() >= deadline) return this.fail(-25, 'silent');
      await pause(retryDelayMs);
    }
    if (!attempt.isCurrent()) return;
    const { type_name, device_id = found.deviceId } = this.details();
    const isRight = found.device === type_name && !!device_id && device_id === found.deviceId;
    if (!isRight) return this.rejectWrongDevice();
    this.deviceInfo = found;
    if (!this.isNew()) await this.loadSavedNetworks();
    if (attempt.isCurrent()) this.progress.set(25);
  }

  /** Gives the device its home and its network; `common` are settings of its type. */
  async send(network: ChosenNetwork, common: Record<string, 0 | 1>) {
    const attempt = this.startAttempt();
    this.progress.set(50);
    const { deviceInfo, httpServer } = this;
    const { homeId } = this.step;
    const config = createDeviceConfig(deviceInfo, network, { homeId, httpServer, common });
    this.storeSecret();
    // New devices have no key yet, and know the word that stands here then.
    const path = `/config?apikey=${String(this.details().apikey)}`;
    const onReply = attempt.ifCurrent((reply: unknown) => {
      this.reply = Object(reply) as ConfigReply;
      // From now on the device knows no other one.
      if (!this.isNew() && this.reply.cs) this.secrets.put(deviceInfo.deviceId, this.reply.cs);
      this.isConfigured = true;
      this.progress.set(75);
      void this.waitForDevice();
    });
    const onError = attempt.ifCurrent(({ status }: HttpErrorObject) =>
      this.fail(-75, status === 403 ? 'refused' : 'lost'),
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
    this.progress.set(75);
    const attempt = this.startAttempt();
    this.ping();
    attempt.after(15_000, this.ping);
    attempt.after(30_000, () => this.onTimeout(false));
  }

  /** Who slept, or was away to change the phone's Wi-Fi, has missed what happened meanwhile. */
  private resume() {
    const progress = this.progress();
    const isSilent = progress === -25 && this.failure() === failures.silent;
    if (progress === 0 || isSilent) return void this.contact();
    if (!this.isConfigured) return;
    if (this.isOnline) return void this.finish();
    this.retry_enabled.set(false);
    this.progress.set(75);
    this.ping();
    void this.waitForDevice();
  }

  /** Asks nobody any more. */
  stop = () => this.startAttempt().end();

  private async waitForDevice() {
    const attempt = this.startAttempt();
    attempt.after(restartMs + joinTimeoutMs, () => {
      attempt.end();
      this.onTimeout(true);
    });
    await pause(restartMs + pingIntervalMs);
    while (attempt.isCurrent()) {
      this.ping();
      await pause(pingIntervalMs);
    }
  }

  private readonly ping = () => void this.mqtt.unsafePublish(this.deviceInfo.deviceId);

  private onTimeout(canRetry: boolean) {
    if (this.isOnline) return;
    this.progress.set(-100);
    this.retry_enabled.set(canRetry);
  }

  /** However late, the device is there. */
  private onMessage({ device_id, status }: DeviceMessage) {
    const isOurs = this.isConfigured && device_id === this.deviceInfo.deviceId;
    if (!isOurs || (status !== 1 && status !== 3) || this.progress() === 100) return;
    this.isOnline = true;
    this.retry_enabled.set(false);
    void this.finish();
  }

  /** Without its new secret the home could not use the device: each sign of it tries again. */
  private readonly finish = exclusiveAction(async () => {
    if (this.isNew() || (await this.secrets.send(this.deviceInfo.deviceId))) this.progress.set(100);
    else this.fail(-75, 'untold');
  });

  private async rejectWrongDevice() {
    const { wifi_hot_name, type_alias_name } = this.details();
    this.fail(-25, 'wrong');
    const [head, text] = failures.wrong;
    const alert = await this.alert.showConfirmWithCustomButtons(
      this.say.translate(head),
      this.say.translate(text, { wifi: wifi_hot_name, type: type_alias_name }),
      [{ text: this.say.translate('common.okay') }],
    );
    await alert.onDidDismiss();
    await this.step.back(0);
  }

  /** The networks that the device holds stay beside the new one. */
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

  private fail(progress: -25 | -75, reason: keyof typeof failures) {
    this.failure.set(failures[reason]);
    this.progress.set(progress);
  }
}
