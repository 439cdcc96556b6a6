/*
 * Lets the user turn notifications on or off, choose their types, and set sound and vibration.
 * Loading runs two independent requests, one for the types followed by the user's choice and one
 * for the overall status, which report failure through the same flag. The main switch is sent as
 * soon as it changes, whereas the other settings stay in the page until the save button is
 * pressed.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ToastService } from '../core/dialogs/toast.service';
import { oneAtATime } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Phone } from '../platform/phone/phone';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

interface NotificationType {
  key: string;
  /**
   * Identifies the type in the user's choice and in the request that saves it, while `key` is only
   * displayed, without translation.
   */
  value: string;
  /**
   * Added by the page. The toggle changes it in place without notifying the signal;
   * `saveNotiTypes` reads the same objects and so sees the change.
   */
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
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'NotificationSettingsPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ion-item>
          <ion-toggle
            [checked]="receive_noti()"
            (ionChange)="enableNotifications($event.detail.checked)"
            >{{ 'NotificationSettingsPage.recieve' | translate }}</ion-toggle
          >
        </ion-item>
      </ion-list>
      <ion-list>
        <ion-list-header>{{ 'NotificationSettingsPage.filter' | translate }}</ion-list-header>
        @for (type of types_noti(); track type.value) {
          <ion-item>
            <ion-toggle
              [checked]="type.selected"
              [disabled]="!receive_noti()"
              (ionChange)="type.selected = $event.detail.checked"
              >{{ type.key }}</ion-toggle
            >
          </ion-item>
        }
        @if (failed()) {
          <ui-row opens="action" [label]="'common.notLoaded' | translate" (click)="load()" />
        }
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
        [disabled]="!receive_noti() || !types_noti()"
        [busy]="saving.busy()"
        (click)="saveNotiTypes()"
      />
    </ion-content>
  `,
})
export class NotificationSettingsPage {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);

  protected readonly isAndroid = inject(Phone).kind === 'android';
  /**
   * A copy, so that the toggles change nothing outside the page until `savePrefs` writes the
   * values back.
   */
  protected readonly prefs = { ...this.local.getUserPrefs() };
  /**
   * Starts as off, which keeps the type toggles and the save button disabled until the status is
   * known.
   */
  protected readonly receive_noti = signal(false);
  /** Undefined until the user's choice is known as well: nobody may save a choice never shown. */
  protected readonly types_noti = signal<NotificationType[] | undefined>(undefined);
  protected readonly failed = signal(false);
  protected readonly saving = oneAtATime();

  constructor() {
    this.load();
  }

  /**
   * Runs at creation and again from the row shown after a failure. A retry repeats both requests,
   * even if only one of them failed.
   */
  protected load() {
    const failed = () => this.failed.set(true);
    this.failed.set(false);
    // The calls are nested because `selected` needs both answers: with the types 1, 2 and 3 and
    // the choice [2], only 2 is marked. The signal is set once, after the second answer, so a
    // failure of either call leaves it as it was.
    this.ds.getNotificationTypes((types) => {
      this.ds.getUserNotificationTypes(
        ({ notification_pref: chosen }) =>
          this.types_noti.set(
            types.map((type) => ({ ...type, selected: chosen.includes(type.value) })),
          ),
        failed,
        false,
      );
    }, failed);
    // Does not wait for the types, so the main switch can show its state even when the list cannot
    // be loaded.
    this.ds.getNotificationStatus(
      ({ show_notifications }) => this.receive_noti.set(show_notifications),
      failed,
      false,
    );
  }

  protected enableNotifications(enable: boolean) {
    // Shown before the request is answered. If turning on fails while the switch still shows on,
    // it goes back to off; if the user has turned it off by then, `shown` no longer equals
    // `enable` and is left alone.
    this.receive_noti.set(enable);
    // Picking the method this way detaches it from its service, so `send.call` has to supply
    // `this.ds` as `this`.
    const send = enable ? this.ds.postEnableNotifications : this.ds.postDisableNotifications;
    send.call(
      this.ds,
      () => undefined,
      // Unless the user has changed it again meanwhile.
      () => this.receive_noti.update((shown) => (shown === enable ? !enable : shown)),
    );
  }

  protected saveNotiTypes() {
    // The `!` relies on the template, which disables the save button while the types are
    // undefined. With no type selected, an empty array is sent.
    const notification_pref = this.types_noti()!
      .filter(({ selected }) => selected)
      .map(({ value }) => value);
    this.saving.send(
      (ok, err) => this.ds.postSetUserNotificationTypes({ notification_pref }, ok, err),
      () => this.say('NotificationSettingsPage.saved'),
      () => this.say('NotificationSettingsPage.failed'),
    );
    // Does not wait for the request, so sound and vibration are stored even if it fails. The
    // toasts above speak only of the types.
    this.savePrefs();
  }

  /**
   * Vibration is written on other phones than Android too, where its toggle is hidden; there it is
   * the value copied when the page was created.
   */
  private savePrefs() {
    this.local.setUserPrefs('sound', this.prefs.sound);
    this.local.setUserPrefs('vibration', this.prefs.vibration);
  }

  private say = (key: string) =>
    void this.toast.bottomToast_Short(this.translate.instant(key) as string);
}
