import { inject, Service } from '@angular/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { NfcService } from '../core/automation/nfc.service';
import { OfflineBuffer } from '../core/transport/offline-buffer.service';
import { QuickSwitch } from '../core/devices/quick-switch';
import { SiriShortcutsService } from '../core/devices/siri-shortcuts.service';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { overlayControllers } from '../core/dialogs/overlays';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { HelpService } from '../core/utils/help.service';
import { TyService } from '../core/cameras/ty.service';
import { DeviceSecrets } from '../core/homes/device-secrets';
import { LockAccess } from '../core/locks/lock-access';
import { HttpErrorObject } from '../core/model/http-error';
import { CloudConnection } from '../core/rest/cloud-connection';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { isRetryable, backoffMs } from '../core/rest/backoff';
import { LocalService } from '../core/storage/local.service';
import { QuickAction } from '../core/app-events';
import { AccountLink } from '../platform/account-link/account-link';
import { AppLifecycle } from '../platform/app-lifecycle/app-lifecycle';
import { Discovery, FoundService } from '../platform/discovery/discovery';
import { Network } from '../platform/network/network';
import { Phone } from '../platform/phone/phone';
import { AnalyticsService } from './analytics.service';
import { NfcTagsService } from './nfc-tags.service';
import { PushMessagesService } from './push-messages.service';
import { ShellModals } from './shell.modals';

/** What runs beside the screens: lets the world outside them reach the application. */
@Service()
export class BackgroundService {
  private readonly environment = inject(ENVIRONMENT);
  private readonly say = inject(Say);
  private readonly ask = confirmDialog();
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly help = inject(HelpService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly buffer = inject(OfflineBuffer);
  private readonly switches = inject(QuickSwitch);
  private readonly shortcuts = inject(SiriShortcutsService);
  private readonly ty = inject(TyService);
  private readonly deviceSecrets = inject(DeviceSecrets);
  private readonly lockAccess = inject(LockAccess);
  private readonly accountLink = inject(AccountLink);
  private readonly lifecycle = inject(AppLifecycle);
  private readonly discovery = inject(Discovery);
  private readonly network = inject(Network);
  private readonly phone = inject(Phone);
  private readonly analytics = inject(AnalyticsService);
  private readonly nfcService = inject(NfcService);
  private readonly nfcTags = inject(NfcTagsService);
  private readonly pushes = inject(PushMessagesService);
  private readonly modals = inject(ShellModals);
  private readonly cloud = inject(CloudConnection);
  private uploadTimer?: ReturnType<typeof setTimeout>;
  private isConnected = true;

  /** Each step starts without waiting for the one before, and none keeps the others from starting. */
  start() {
    this.lifecycle.onPause(() => this.events.publish('__paused', {}));
    this.lifecycle.onResume(() => this.resume());
    if (!this.environment.partner) void this.checkForUpdate();
    this.openAccountLink().catch(logError('No account is linked'));
    this.nfcTags.listen();
    this.events.subscribe('__DSACtion', (action) => this.runQuickAction(action));
    this.pushes.startFCM();
    void this.ty.initHome();
    void this.analytics.init();
    this.uploadOfflineActions();
    void this.deviceSecrets.flush();
    void this.lockAccess.flush();
    this.events.subscribe('signed-in', () => {
      this.uploadOfflineActions();
      this.discoverDevices();
    });
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online') this.uploadOfflineActions();
    });
    this.discoverDevices();
    this.network.onChange((connected) => void this.onNetworkChange(connected));
    if (this.phone.kind !== 'browser')
      this.pushes.initiateNotifications().catch(logError('No notifications'));
    this.shortcuts.handleAction();
    // They may be called for when the server of their code is no longer reached.
    for (const load of [...Object.values(overlayControllers), this.modals.loadOffline])
      load().catch(logError('An overlay is not there yet'));
  }

  private resume() {
    this.events.publish('__resumed', {});
    this.nfcService.fixListeners();
  }

  private async checkForUpdate() {
    const update = await this.meta.getMetaService('APP_UPDATE');
    if (update === -1) return;
    if (Number(update.meta_data.server_maintenance) === 1) return this.modals.openUpdate(true);
    if (!update.update_available) return;
    if (Number(update.mandatory) === 1) return this.modals.openUpdate();
    await this.ask(
      {
        head: 'AppComponent.updateAvailable',
        text: 'AppComponent.updateText',
        ok: 'AppComponent.update',
      },
      () => this.help.goToStore(),
    );
  }

  private async openAccountLink() {
    if (this.phone.kind !== 'android' || !(await this.accountLink.isRequested())) return;
    const open = () => {
      this.events.unsubscribe('signed-in', open);
      void this.modals.openAccountLink();
    };
    // Whose accounts they are shows when somebody has signed in.
    if (this.local.getToken()) open();
    else this.events.subscribe('signed-in', open);
  }

  private runQuickAction({ type, payload, successTxt = '' }: QuickAction) {
    const done = () => this.say.alert('AppComponent.success', successTxt);
    if (type === 'switchAction')
      void this.switches.turn(payload).then((obeyed) => obeyed && done());
    if (type === 'scene') this.ds.postTriggerScene(false, payload, done, () => undefined);
  }

  private async onNetworkChange(connected: boolean) {
    const isReconnected = connected && !this.isConnected;
    this.isConnected = connected;
    this.events.publish('__nchanged', {});
    if (!connected) return;
    this.discoverDevices();
    if (!(await this.cloud.isReachable())) return;
    // The screens may not have missed the cloud, but know nothing of what others did there meanwhile.
    if (isReconnected) this.events.publish('wubo_internet', 'online');
    else this.uploadOfflineActions();
  }

  /** What the cloud did not take is offered again. */
  private uploadOfflineActions(failures = 0) {
    clearTimeout(this.uploadTimer);
    this.buffer
      .upload((body, ok, err) => this.ds.postOfflineSync(body, ok, err))
      .catch((failure: HttpErrorObject) => {
        console.info('What was done offline waits for the cloud', failure);
        if (!this.cloud.online() || !isRetryable(failure)) return;
        this.uploadTimer = setTimeout(
          () => this.uploadOfflineActions(failures + 1),
          backoffMs(failures),
        );
      });
  }

  /** Devices tell their addresses on the home network, which may be another one by now. */
  private discoverDevices() {
    const onServiceFound = ({ action, service }: FoundService) => {
      const address = service.ipv4Addresses.at(-1);
      // Nobody's devices are remembered for the next user.
      if (action !== 'resolved' || !address || !this.local.getUser()._id) return;
      this.local.setLocalIp(service.name ? `${service.name}.local` : service.hostname, address);
    };
    this.discovery
      .close()
      .catch(() => undefined)
      .then(() => this.discovery.watch('_http._tcp.', 'local.', onServiceFound))
      .catch(logError('Devices on the home network are not looked for'));
  }
}

const logError = (what: string) => (error: unknown) => console.info(what, error);
