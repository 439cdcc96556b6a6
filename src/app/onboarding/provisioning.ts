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
import { ChosenNetwork, deviceConfig, DeviceIdentity } from './device-config';
import { AccessPointDevice } from './new-device';

const contactMs = 60_000;
const againMs = 500;
/** A device that has its settings needs a moment before it hears anybody, and some time to join. */
const quietMs = 3_000;
const joinMs = 90_000;
const pingMs = 5_000;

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
  private readonly start = timedAttempts();
  private isArmed = false;
  private isHeard = false;

  /** A device that is not new already proves itself to this home. */
  constructor(
    private readonly step: SetupStep,
    private readonly details: Signal<AccessPointDevice>,
    private readonly isNew: Signal<boolean>,
  ) {
    onAppEvent('_mqt', (message) => this.hear(message));
    // Another network gives the device its time anew, a look at another application does not.
    onAppEvent('__resumed', () => (this.progress() === 75 ? this.ping() : this.goOn()));
    onAppEvent('__nchanged', () => this.goOn());
    whenOnline(() => this.isHeard && void this.finish());
  }

  async contact() {
    const attempt = this.start();
    this.progress.set(0);
    const deadline = Date.now() + contactMs;
    let found: DeviceIdentity | undefined;
    while (!(found = await this.ask<DeviceIdentity>('/ping'))) {
      if (!attempt.isCurrent()) return;
      if (Date.now() >= deadline) return this.fail(-25, 'silent');
      await pause(againMs);
    }
    if (!attempt.isCurrent()) return;
    const { type_name, device_id = found.deviceId } = this.details();
    const isRight = found.device === type_name && !!device_id && device_id === found.deviceId;
    if (!isRight) return this.refuse();
    this.deviceInfo = found;
    if (!this.isNew()) await this.readNetworks();
    if (attempt.isCurrent()) this.progress.set(25);
  }

  /** Gives the device its home and its network; `common` are settings of its type. */
  async send(network: ChosenNetwork, common: Record<string, 0 | 1>) {
    const attempt = this.start();
    this.progress.set(50);
    const { deviceInfo, httpServer } = this;
    const { homeId } = this.step;
    const config = deviceConfig(deviceInfo, network, { homeId, httpServer, common });
    this.keepSecret();
    // New devices have no key yet, and know the word that stands here then.
    const path = `/config?apikey=${String(this.details().apikey)}`;
    const take = attempt.ifCurrent((reply: unknown) => {
      this.reply = Object(reply) as ConfigReply;
      // From now on the device knows no other one.
      if (!this.isNew() && this.reply.cs) this.secrets.put(deviceInfo.deviceId, this.reply.cs);
      this.isArmed = true;
      this.progress.set(75);
      void this.awaitDevice();
    });
    const fail = attempt.ifCurrent(({ status }: HttpErrorObject) =>
      this.fail(-75, status === 403 ? 'refused' : 'lost'),
    );
    await this.accessPoint.configure(path, config, deviceInfo.deviceId).then(take, fail);
  }

  retry() {
    if (this.local.getInternetStatus() !== 'online')
      return this.say.alert(
        'Configure2SwitchBoardPage.offline',
        'Configure2SwitchBoardPage.offlineText',
      );
    this.retry_enabled.set(false);
    this.progress.set(75);
    const attempt = this.start();
    this.ping();
    attempt.after(15_000, this.ping);
    attempt.after(30_000, () => this.giveUp(false));
  }

  /** Who slept, or was away to change the phone's Wi-Fi, has missed what happened meanwhile. */
  private goOn() {
    const progress = this.progress();
    const isSilent = progress === -25 && this.failure() === failures.silent;
    if (progress === 0 || isSilent) return void this.contact();
    if (!this.isArmed) return;
    if (this.isHeard) return void this.finish();
    this.retry_enabled.set(false);
    this.progress.set(75);
    this.ping();
    void this.awaitDevice();
  }

  /** Asks nobody any more. */
  end = () => this.start().end();

  private async awaitDevice() {
    const attempt = this.start();
    attempt.after(quietMs + joinMs, () => {
      attempt.end();
      this.giveUp(true);
    });
    await pause(quietMs + pingMs);
    while (attempt.isCurrent()) {
      this.ping();
      await pause(pingMs);
    }
  }

  private readonly ping = () => void this.mqtt.unsafePublish(this.deviceInfo.deviceId);

  private giveUp(retry: boolean) {
    if (this.isHeard) return;
    this.progress.set(-100);
    this.retry_enabled.set(retry);
  }

  /** However late, the device is there. */
  private hear({ device_id, status }: DeviceMessage) {
    const isOurs = this.isArmed && device_id === this.deviceInfo.deviceId;
    if (!isOurs || (status !== 1 && status !== 3) || this.progress() === 100) return;
    this.isHeard = true;
    this.retry_enabled.set(false);
    void this.finish();
  }

  /** Without its new secret the home could not use the device: each sign of it tries again. */
  private readonly finish = exclusiveAction(async () => {
    if (this.isNew() || (await this.secrets.send(this.deviceInfo.deviceId))) this.progress.set(100);
    else this.fail(-75, 'untold');
  });

  private async refuse() {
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
  private async readNetworks() {
    const { apikey } = this.details();
    this.keepSecret();
    const path = apikey ? `/config?apikey=${apikey}` : '';
    const held = Object(await this.ask(path, this.deviceInfo.deviceId)) as Partial<DeviceIdentity>;
    const { maxNetworks, wifi } = { ...this.deviceInfo, ...held };
    Object.assign(this.deviceInfo, { maxNetworks, wifi });
  }

  private ask = <Answer>(path: string, deviceId?: string) =>
    this.accessPoint.ask<Answer>(path, deviceId).catch(() => undefined);

  private keepSecret() {
    const { apiSecret } = this.details();
    if (apiSecret) this.local.setSecret(this.deviceInfo.deviceId, apiSecret);
  }

  private fail(progress: -25 | -75, why: keyof typeof failures) {
    this.failure.set(failures[why]);
    this.progress.set(progress);
  }
}
