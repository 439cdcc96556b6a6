/*
 * Turns incoming pushes into a video, a notice or an offer to open the video, and opens the
 * notification list when a push of the other provider is tapped. Setup differs by platform: iOS
 * only listens for rings, while Android creates channels, passes on the token and receives the raw
 * pushes. Each raw push is checked for a session and for repeats before chooseReaction decides
 * what happens. At most one offer dialog is remembered, and it is closed by a newer offer or by
 * the end of the session.
 */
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

/** Android shows their names in its settings. */
const channels: NotificationChannel[] = [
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
/**
 * The size is tested before an id is added, so the set can grow to 81 ids; the next new one
 * empties it and starts again at one. An id from before that would count as new.
 */
const maxHandledIds = 80;
const legacyIdReleasedKey = '__osgnl_legacy_fix';

/** Handles pushes of door bells and cameras, and opens the cloud's notifications. */
@Service()
export class PushMessagesService {
  private readonly environment = inject(ENVIRONMENT);
  private readonly phone = inject(Phone);
  private readonly vendorPushes = inject(VendorPushes);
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
  /**
   * Zero makes the time since the last offer huge, so the first push is judged as if no offer had
   * been made recently.
   */
  private lastOfferAt = 0;
  /**
   * Holds the promise and not the dialog, so that an offer can be withdrawn while it is still
   * being created.
   */
  private offerDialog: Promise<HTMLIonAlertElement> | undefined;

  constructor() {
    // Reading the count here makes the effect run again at each ended session; a count of zero
    // does nothing.
    effect(() => {
      if (this.session.endedCount()) this.dismissOffer();
    });
  }

  /** On iOS the camera vendor's SDK receives the pushes and reports only door bells. */
  startFCM() {
    // Every setup step reports its own failure here, so one that fails does not keep the others
    // from running.
    const log = (error: unknown) => console.info('Push setup failed', error);
    if (this.phone.kind === 'ios')
      this.ty.listenForRings((devId) => void this.openVideo(devId)).catch(log);
    if (this.phone.kind !== 'android') return;
    for (const channel of channels)
      this.vendorPushes.createChannel(this.translateChannel(channel)).catch(log);
    this.vendorPushes.onToken((token) => void this.ty.initNotifications(token).catch(log));
    this.vendorPushes.onPush((data, launched) => this.handlePush(data, launched));
  }

  async initiateNotifications(): Promise<void> {
    // Registered before start() is called, so that a tap reported during the start already finds
    // its handler.
    this.provider.onOpened(() => {
      if (!this.local.getToken()) return;
      this.notifications.openNotifications();
      // The list may be open below other overlays.
      this.modals.closeOverlaysAbove('page-notification-disp');
    });
    // The ids have to be stored first, because releaseLegacyId() reads the user id back from the
    // same storage.
    this.local.setOneSignalIds(await this.provider.start(this.environment.onesignal_meta.appId));
    await this.releaseLegacyId();
  }

  private translateChannel = ({ name, description, ...channel }: NotificationChannel) => ({
    ...channel,
    name: this.say.translate(name),
    description: this.say.translate(description),
  });

  private handlePush(push: DoorBellPush, launched: boolean) {
    // It may arrive after the user has signed out.
    if (!this.local.getToken()) return;
    const { pushRecordId: id, devId = '' } = push;
    // A push without an id cannot be recognised as a repeat and is handled each time it arrives.
    if (id && this.handledIds.has(id)) return;
    const reaction = chooseReaction(push, launched, Date.now() - this.lastOfferAt);
    // Leaves before the id is remembered, so an ignored push is judged afresh if it is delivered
    // again.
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

  /** An earlier visitor has left, or the user has signed out. */
  private dismissOffer() {
    // Waits for the creation to finish, then closes the dialog; without an offer this does
    // nothing.
    void this.offerDialog?.then((dialog) => dialog.dismiss());
    this.offerDialog = undefined;
  }

  private async openVideo(devId: string) {
    // A new object for each call ties showing and dismissing the loader to this one attempt.
    const owner = {};
    const end = () => void this.loader.dismiss(owner);
    void this.loader.showLoading(owner);
    try {
      // The result is dropped, but the call has to finish before the video starts; if it fails,
      // the catch block ends the loader.
      await this.ty.listDevices(await this.ty.getTyHomeId());
      await this.ty.startCameraLivePlay({ devId, deviceType: 'DOOR_BELL_PRO' }, end, end);
    } catch (error) {
      console.error('The door bell video could not be opened', error);
      end();
    }
  }

  /** Releases the push id of older versions, once per installation. */
  private async releaseLegacyId() {
    // Not in the cache, which is cleared at sign-out.
    if (localStorage.getItem(legacyIdReleasedKey) === 'DONE') return;
    // Without a session no request is sent and the mark is set at once. With one, a failed request
    // throws before the mark is set, so the next start tries again.
    if (this.local.getToken()) {
      const { userId } = this.local.getOneSignalIds() ?? {};
      await new Promise((ok, err) =>
        this.ds.postLogout({ notification_id: userId }, ok, err, false, true),
      );
    }
    localStorage.setItem(legacyIdReleasedKey, 'DONE');
  }
}
