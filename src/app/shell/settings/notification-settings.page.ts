/*
 * Edits three kinds of notification settings that are saved in different ways. The main switch is
 * sent to the cloud as soon as it is moved. The switches for the types only collect unsaved
 * choices, which are laid over the loaded list until the save button sends them. Sound and
 * vibration are changed in a local copy and stored by that same button. Entering the page or a due
 * refresh reloads the cloud's data but leaves the unsaved choices alone.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { warningOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { hasResponse } from '../../core/model/http-error';
import { NotificationStatus } from '../../core/notification-status';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { onRefreshDue } from '../../core/pages/refresh';
import { cloudData } from '../../core/pages/cloud-data';
import { optimisticChoice } from '../../core/records/optimistic-choice';
import { recordSaver } from '../../core/records/save-record';
import { aboutNotifications, aboutNotificationTypes } from '../../core/rest/account.calls';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { Phone } from '../../platform/phone/phone';
import { PushProvider } from '../../platform/push/push-provider';
import { ActionButton } from '../../ui/action-button';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';

/** By the cloud's type. Types that are missing here come with a name. */
const typeNames: Record<string, string | undefined> = {
  SCHEDULE: 'NotificationType.schedule',
  REMINDER: 'NotificationType.reminder',
  SECURITY: 'NotificationType.security',
  DOOR_BELL: 'NotificationType.doorBell',
  SUPPORT: 'NotificationType.support',
};

/**
 * One switch of the filter list. Its value identifies the type in the cloud's list and in the
 * unsaved choices; its key is the label for types without an entry in typeNames.
 */
interface NotificationType {
  key: string;
  value: string;
  selected: boolean;
}

@Component({
  selector: 'page-notification-settings',
  imports: [
    ActionButton,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    IonToggle,
    PageHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'NotificationSettingsPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ion-item>
          <ion-toggle
            [checked]="enableNotifications.pending(about) ?? receive_noti.value() ?? false"
            [disabled]="receive_noti.value() === undefined"
            (ionChange)="enableNotifications(about, $event.detail.checked)"
            >{{ 'NotificationSettingsPage.recieve' | translate }}</ion-toggle
          >
        </ion-item>
        @if (receive_noti.status() === 'failed') {
          <ui-data-status-row [data]="receive_noti" />
        }
        @if (isAllowed() === false) {
          <ui-row
            opens="action"
            [icon]="warningIcon"
            [label]="'NotificationSettingsPage.notAllowed' | translate"
            [description]="'common.openSettings' | translate"
            (click)="push.openSettings()"
          />
        }
      </ion-list>
      <ion-list>
        <ion-list-header>{{ 'NotificationSettingsPage.filter' | translate }}</ion-list-header>
        @for (type of types_noti.value(); track type.value) {
          <ion-item>
            <ion-toggle
              [checked]="isEnabled(type)"
              [disabled]="!receive_noti.value()"
              (ionChange)="setEnabled(type, $event.detail.checked)"
              >{{ typeNames[type.value] ?? type.key | translate }}</ion-toggle
            >
          </ion-item>
        }
        <ui-data-status-row [data]="types_noti" />
      </ion-list>
      <ion-list>
        <ion-list-header>{{ 'NotificationSettingsPage.other' | translate }}</ion-list-header>
        <ion-item>
          <ion-toggle [checked]="prefs.sound" (ionChange)="prefs.sound = $event.detail.checked">{{
            'NotificationSettingsPage.sounds' | translate
          }}</ion-toggle>
        </ion-item>
        @if (isAndroid) {
          <ion-item>
            <ion-toggle
              [checked]="prefs.vibration"
              (ionChange)="prefs.vibration = $event.detail.checked"
              >{{ 'NotificationSettingsPage.vibration' | translate }}</ion-toggle
            >
          </ion-item>
        }
      </ion-list>
      <ui-action-button
        [label]="'NotificationSettingsPage.save' | translate"
        [disabled]="!receive_noti.value() || !types_noti.value()"
        [busy]="saving.busy()"
        (click)="saveNotiTypes()"
      />
    </ion-content>
  `,
})
export class NotificationSettingsPage {
  protected readonly typeNames = typeNames;
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  protected readonly isAndroid = inject(Phone).kind === 'android';
  /**
   * A copy, so that moving a switch does not change the stored preferences before savePrefs()
   * runs.
   */
  protected readonly prefs = { ...this.local.getUserPrefs() };
  protected readonly push = inject(PushProvider);
  protected readonly warningIcon = warningOutline;
  private readonly status = inject(NotificationStatus);
  protected readonly isAllowed = this.status.isAllowed;
  /**
   * This is the object held by NotificationStatus, so a change made here is seen by everything
   * else that reads it there.
   */
  protected readonly receive_noti = this.status.setting;
  /** Loaded together with the user's choice, so that only a choice that was shown can be saved. */
  protected readonly types_noti = cloudData<NotificationType[]>((ok, err) =>
    this.ds.getNotificationTypes(
      (types) =>
        this.ds.getUserNotificationTypes(
          ({ notification_pref: chosen }) =>
            ok(types.map((type) => ({ ...type, selected: chosen.includes(type.value) }))),
          err,
          false,
        ),
      err,
      false,
    ),
  );
  protected readonly about = aboutNotifications;
  /**
   * While a request is on its way the template shows the pending choice before the stored value.
   * Enabling and disabling are separate calls, so the new state decides which one is sent.
   */
  protected readonly enableNotifications = optimisticChoice<boolean>(this.receive_noti, {
    send: (cloud, _id, enable, ok, err) =>
      enable ? cloud.postEnableNotifications(ok, err) : cloud.postDisableNotifications(ok, err),
    // The stored value follows only once the cloud has accepted the change; until then it remains
    // what a failed request falls back to.
    onAccepted: (_id, enable) => {
      this.receive_noti.value.set(enable);
      this.receive_noti.markChanged();
    },
  });
  protected readonly saving = exclusiveRequest();
  private readonly saveRecord = recordSaver();
  /**
   * Kept apart from types_noti, so that a save can start from the cloud's current list without
   * replacing the rows on the screen.
   */
  private readonly newestTypes = cloudData<string[]>((ok, err) =>
    this.ds.background.getUserNotificationTypes((types) => ok(types.notification_pref), err, false),
  );

  /** Unsaved changes, by the type's value. */
  private readonly unsavedChoices = signal<ReadonlyMap<string, boolean>>(new Map());

  constructor() {
    // Another phone may have changed them.
    const refresh = () => {
      this.types_noti.load();
      this.receive_noti.load();
    };
    // A page that stays open is not entered again, hence the second trigger for refreshes.
    onPageEnter(refresh);
    onRefreshDue(refresh);
  }

  /**
   * An unsaved choice wins even when it is false, which is why this uses ?? and not ||. With a
   * loaded true and an unsaved false, the switch is off.
   */
  protected isEnabled = ({ value, selected }: NotificationType) =>
    this.unsavedChoices().get(value) ?? selected;

  /**
   * Makes a new map, because a signal compares by identity and would not report a change inside
   * the old one.
   */
  protected setEnabled = ({ value }: NotificationType, isEnabled: boolean) =>
    this.unsavedChoices.update((choices) => new Map(choices).set(value, isEnabled));

  /**
   * The cloud part and the local part are independent: the preferences of this phone are stored
   * even if the request fails. The failure toast appears only if the cloud has answered; other
   * failures show nothing from here.
   */
  protected saveNotiTypes() {
    const { newestTypes } = this;
    this.saving.send(
      // The cloud only accepts the whole list.
      this.saveRecord(aboutNotificationTypes, newestTypes, newestTypes.value, {
        // Lays the unsaved choices over the cloud's newest list, in the order of the loaded types.
        // With the types A, B and C, a current list of A and C, and unsaved choices B on and C
        // off, the result is A and B. A change to A on another phone is thus kept. The list of
        // types must be loaded, which the disabled save button ensures.
        build: (current) =>
          this.types_noti
            .value()!
            .map(({ value }) => value)
            .filter((value) => this.unsavedChoices().get(value) ?? current.includes(value)),
        send: (cloud, notification_pref, ok, err) =>
          cloud.postSetUserNotificationTypes({ notification_pref }, ok, err),
      }),
      (saved) => {
        // Brings the loaded flags in line with what was saved, since isEnabled() falls back to
        // them once a choice is dropped below. If B was saved as on and switched off meanwhile,
        // its choice false differs from the saved true and stays unsaved.
        this.types_noti.value.update((types) =>
          types?.map((type) => ({ ...type, selected: saved.includes(type.value) })),
        );
        // The others were made while this was on its way.
        this.unsavedChoices.update(
          (choices) =>
            new Map([...choices].filter(([value, chosen]) => chosen !== saved.includes(value))),
        );
        this.say.toast('NotificationSettingsPage.saved');
      },
      (failure) =>
        failure && hasResponse(failure) && this.say.toast('NotificationSettingsPage.failed'),
    );
    this.savePrefs();
  }

  /**
   * Writes both values whether or not they were changed. Where the vibration switch is not shown,
   * this writes back the value read when the page was created.
   */
  private savePrefs() {
    this.local.setUserPrefs('sound', this.prefs.sound);
    this.local.setUserPrefs('vibration', this.prefs.vibration);
  }
}
