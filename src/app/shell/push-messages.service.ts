import { effect, inject, Service } from '@angular/core';
import { ENVIRONMENT } from '../core/brand/environment';
import { AlertService } from '../core/dialogs/alert.service';
import { LoaderService } from '../core/dialogs/loader.service';
import { Say } from '../core/dialogs/say.service';
import { TyService } from '../core/cameras/ty.service';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { LocalService } from '../core/storage/local.service';
import { VendorPushes, NotificationChannel } from '../platform/vendor-pushes/vendor-pushes';
import { Phone } from '../platform/phone/phone';
import { PushProvider } from '../platform/push/push-provider';
import { NotificationsModals } from '../notifications/notifications.modals';
import { DoorBellPush, chooseReaction } from './door-bell-push';
import { ShellModals } from './shell.modals';

/** Of door bells, and of locks that somebody tampers with. Their names stand in the phone's settings. */
const channels: [NotificationChannel, NotificationChannel] = [
  {
    id: 'tuya_longbell',
    name: 'PushMessages.doorbell',
    description: 'PushMessages.doorbellText',
    sound: 'longbell',
  },
  {
    id: 'imp_security_alert',
    name: 'PushMessages.intrusion',
    description: 'PushMessages.intrusionText',
    sound: 'intrusion',
  },
];
const maxHandledIds = 80;
const legacyIdReleasedKey = '__osgnl_legacy_fix';

/** Receives the pushes of door bells and cameras, and the cloud's notifications. */
@Service()
export class PushMessagesService {
  private readonly environment = inject(ENVIRONMENT);
  private readonly phone = inject(Phone);
  private readonly devicePushes = inject(VendorPushes);
  private readonly provider = inject(PushProvider);
  private readonly ty = inject(TyService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly session = inject(SessionService);
  private readonly alert = inject(AlertService);
  private readonly loader = inject(LoaderService);
  private readonly notifications = inject(NotificationsModals);
  private readonly modals = inject(ShellModals);
  private readonly say = inject(Say);

  private readonly handledIds = new Set<string>();
  private lastOfferAt = 0;
  private offerDialog: Promise<HTMLIonAlertElement> | undefined;

  constructor() {
    effect(() => {
      if (this.session.endedCount()) this.dismissOffer();
    });
  }

  /** On an iPhone the camera platform receives its pushes itself, and tells of those that ring. */
  startFCM() {
    const [ringing, intrusion] = [
      this.translateChannel(channels[0]),
      this.translateChannel(channels[1]),
    ];
    const log = (error: unknown) => console.info('Pushes are not set up fully', error);
    if (this.phone.kind === 'ios')
      this.ty.listenForRings((devId) => void this.openVideo(devId)).catch(log);
    if (this.phone.kind !== 'android') return;
    for (const channel of [ringing, intrusion]) this.devicePushes.createChannel(channel).catch(log);
    this.devicePushes.onToken((token) => void this.ty.initNotifications(token).catch(log));
    this.devicePushes.onPush((data, launched) => this.handlePush(data, launched));
  }

  async initiateNotifications(): Promise<void> {
    this.provider.onOpened(() => {
      if (!this.local.getToken()) return;
      this.notifications.openNotifications();
      // The list may have been open, with something over it.
      this.modals.closeOverlaysAbove('page-notification-disp');
    });
    this.local.setOneSignalIds(await this.provider.start(this.environment.onesignal_meta.appId));
    await this.releaseLegacyId();
  }

  private translateChannel = ({ name, description, ...channel }: NotificationChannel) => ({
    ...channel,
    name: this.say.translate(name),
    description: this.say.translate(description),
  });

  private handlePush(push: DoorBellPush, launched: boolean) {
    // It may have been on its way when its user signed out.
    if (!this.local.getToken()) return;
    const { pushRecordId: id, devId = '' } = push;
    if (id && this.handledIds.has(id)) return;
    const reaction = chooseReaction(push, launched, Date.now() - this.lastOfferAt);
    if (!reaction) return;
    if (this.handledIds.size > maxHandledIds) this.handledIds.clear();
    if (id) this.handledIds.add(id);
    if (reaction.kind === 'video') void this.openVideo(devId);
    if (reaction.kind === 'notice') this.say.alert(reaction.head, reaction.text);
    if (reaction.kind === 'offer') {
      this.lastOfferAt = Date.now();
      this.dismissOffer();
      this.offerDialog = this.alert.showImmediately(reaction.head, reaction.text, [
        { text: this.say.translate('common.cancel'), role: 'cancel' },
        {
          text: this.say.translate('AppComponent.openVideo'),
          handler: () => void this.openVideo(devId),
        },
      ]);
    }
  }

  /** Whoever rang before has gone, or rang at the door of a user who has signed out. */
  private dismissOffer() {
    void this.offerDialog?.then((dialog) => dialog.dismiss());
    this.offerDialog = undefined;
  }

  private async openVideo(devId: string) {
    const owner = {};
    const end = () => void this.loader.dismiss(owner);
    void this.loader.showLoading(owner);
    try {
      await this.ty.listDevices(await this.ty.getTyHomeId());
      await this.ty.startCameraLivePlay({ devId, deviceType: 'DOOR_BELL_PRO' }, end, end);
    } catch (error) {
      console.error('The door bell cannot be shown', error);
      end();
    }
  }

  /** Frees, once for each installation, the id under which older versions registered this phone. */
  private async releaseLegacyId() {
    // Not in the cache, which forgets it whenever a user signs out.
    if (localStorage.getItem(legacyIdReleasedKey) === 'DONE') return;
    if (this.local.getToken()) {
      const { userId } = this.local.getOneSignalIds() ?? {};
      await new Promise((ok, err) =>
        this.ds.postLogout({ notification_id: userId }, ok, err, false, true),
      );
    }
    localStorage.setItem(legacyIdReleasedKey, 'DONE');
  }
}
