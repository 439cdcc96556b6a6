/*
 * Starts the work that goes on behind the pages: update check, account linking, notifications,
 * analytics, uploads and device discovery. start launches these tasks side by side and subscribes
 * to the events that repeat some of them. Signing in and network changes both lead back to
 * discoverDevices and to the upload of the switch history. The field isConnected remembers the
 * last network state, which tells a recovery from a mere change of network.
 */
import { inject, Service } from '@angular/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { NfcService } from '../core/automation/nfc.service';
import { QuickSwitch } from '../core/devices/quick-switch';
import { SiriShortcutsService } from '../core/devices/siri-shortcuts.service';
import { SwitchHistory } from '../core/devices/switch-history';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { overlayControllers } from '../core/dialogs/overlays';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { HelpService } from '../core/utils/help.service';
import { TyService } from '../core/cameras/ty.service';
import { DeviceSecrets } from '../core/homes/device-secrets';
import { LockAccess } from '../core/locks/lock-access';
import { CloudConnection } from '../core/rest/cloud-connection';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { UnfinishedWork } from '../core/storage/unfinished-work';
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

/** Starts everything that runs independently of the pages, after the first page is shown. */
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
  private readonly history = inject(SwitchHistory);
  private readonly switches = inject(QuickSwitch);
  private readonly shortcuts = inject(SiriShortcutsService);
  private readonly ty = inject(TyService);
  private readonly deviceSecrets = inject(DeviceSecrets);
  private readonly lockAccess = inject(LockAccess);
  private readonly unfinishedWork = inject(UnfinishedWork);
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
  /**
   * Starts as true, so a first report of a connection does not count as a recovery.
   */
  private isConnected = true;

  /** No step waits for another, and none can prevent the others. */
  start() {
    this.lifecycle.onPause(() => this.events.publish('__paused', {}));
    this.lifecycle.onResume(() => this.resume());
    // Partner builds skip the update check.
    if (!this.environment.partner) void this.checkForUpdate();
    this.openAccountLink().catch(logError('Account linking failed'));
    this.nfcTags.listen();
    this.events.subscribe('__DSACtion', (action) => this.runQuickAction(action));
    this.pushes.startFCM();
    void this.ty.initHome();
    void this.analytics.init();
    this.history.upload();
    void this.finishWork();
    // Uploads and discovery may have begun without a user. Devices found then were not stored, so
    // the search has to be repeated.
    this.events.subscribe('signed-in', () => {
      this.history.upload();
      this.discoverDevices();
    });
    // Also serves onNetworkChange, which publishes 'online' after an outage and leaves the upload
    // to this subscription.
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online') this.history.upload();
    });
    this.discoverDevices();
    this.network.onChange((connected) => void this.onNetworkChange(connected));
    if (this.phone.kind !== 'browser')
      this.pushes.initiateNotifications().catch(logError('Notifications are not available'));
    this.shortcuts.handleAction();
    // Preloaded, since they may be needed when their code can no longer be fetched.
    for (const load of [...Object.values(overlayControllers), this.modals.loadOffline])
      load().catch(logError('An overlay could not be preloaded'));
  }

  private async finishWork() {
    // The application may have been closed during the last sign-in.
    await this.unfinishedWork.restore().catch(logError('The unfinished work was not restored'));
    // Both wait until the restoring has ended, even if it failed, but not for each other.
    void this.deviceSecrets.flush();
    void this.lockAccess.flush();
  }

  private resume() {
    this.events.publish('__resumed', {});
    this.nfcService.fixListeners();
  }

  /**
   * The checks go from the most to the least urgent: maintenance, then no update, then a mandatory
   * update, and last an optional one that the user may decline. Maintenance comes first because it
   * applies even if no update is available.
   */
  private async checkForUpdate() {
    const update = await this.meta.getMetaService('APP_UPDATE');
    // This value stands in place of an answer and has no meta_data to read.
    if (update === -1) return;
    // Number() makes '1' and 1 count alike.
    if (Number(update.meta_data.server_maintenance) === 1) return this.modals.openUpdate(true);
    if (!update.update_available) return;
    if (Number(update.mandatory) === 1) return this.modals.openUpdate();
    const isConfirmed = await this.ask({
      head: 'AppComponent.updateAvailable',
      text: 'AppComponent.updateText',
      ok: 'AppComponent.update',
    });
    if (isConfirmed) this.help.goToStore();
  }

  private async openAccountLink() {
    // The link request is looked up on Android only.
    if (this.phone.kind !== 'android' || !(await this.accountLink.isRequested())) return;
    // Unsubscribes itself, so that a later sign-in does not open the dialog again. If a token is
    // already there, it was never subscribed and runs at once.
    const open = () => {
      this.events.unsubscribe('signed-in', open);
      void this.modals.openAccountLink();
    };
    // Accounts are linked to the signed-in user.
    if (this.local.getToken()) open();
    else this.events.subscribe('signed-in', open);
  }

  /**
   * The success alert appears only after the action has worked: turn resolves with a truthy value,
   * or the scene request calls done. Without a successTxt its text is empty.
   */
  private runQuickAction({ type, payload, successTxt = '' }: QuickAction) {
    const done = () => this.say.alert('AppComponent.success', successTxt);
    if (type === 'switchAction')
      void this.switches.turn(payload).then((succeeded) => succeeded && done());
    if (type === 'scene') this.ds.postTriggerScene(false, payload, done, () => undefined);
  }

  private async onNetworkChange(connected: boolean) {
    // Must be computed before isConnected is overwritten. Going from false to true gives true;
    // changing from Wi-Fi to mobile data, with true both times, gives false.
    const isReconnected = connected && !this.isConnected;
    this.isConnected = connected;
    this.events.publish('__nchanged', {});
    if (!connected) return;
    // Runs before the cloud is checked, since local devices can be found without it.
    this.discoverDevices();
    // A connected network may still lack access to the cloud, and then there is nothing to upload
    // or reload.
    if (!(await this.cloud.isReachable())) return;
    // After an outage the pages reload, since others may have changed something.
    if (isReconnected) this.events.publish('wubo_internet', 'online');
    else this.history.upload();
  }

  /** Searches again whenever the network changes. */
  private discoverDevices() {
    // Takes the last IPv4 address; a service without one is ignored. A service named 'lamp' is
    // stored under 'lamp.local', one without a name under its hostname.
    const onServiceFound = ({ action, service }: FoundService) => {
      const address = service.ipv4Addresses.at(-1);
      // Not stored without a user: the next one must not see these devices.
      if (action !== 'resolved' || !address || !this.local.getUser()._id) return;
      this.local.setLocalIp(service.name ? `${service.name}.local` : service.hostname, address);
    };
    // The previous search is closed before a new one begins. A failure to close is ignored, so
    // that it cannot prevent the new search.
    this.discovery
      .close()
      .catch(() => undefined)
      .then(() => this.discovery.watch('_http._tcp.', 'local.', onServiceFound))
      .catch(logError('Device discovery failed'));
  }
}

/**
 * Takes the message first and returns the handler that catch expects. Although declared below the
 * class, it is ready in time, as the methods use it only when they run.
 */
const logError = (message: string) => (error: unknown) => console.info(message, error);
