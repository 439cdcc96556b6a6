/*
 * Shows a door sensor's last state or, in its place, the toggles for its notifications. The state
 * has two sources that both write to `doorData`: the cloud's answer, loaded at the start and
 * whenever a refresh is due, and the live reports of the `_mqt` event. An answer is therefore
 * merged with a report that overtook it. The toggles show pending choices over the cloud's
 * settings; to save them, the settings are loaded anew and sent back whole with the choices
 * applied.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { notificationsOutline, settingsOutline } from 'ionicons/icons';
import { closeModalWhenGone, modalCloser, modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { formatTime } from '../core/language/localized-time';
import { HomeRecords } from '../core/homes/home-records';
import { NotifSetting } from '../core/model/device';
import { Err } from '../core/model/http-error';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { optimisticChoice } from '../core/records/optimistic-choice';
import { newestLoader } from '../core/records/save-record';
import { DataService } from '../core/rest/data.service';
import { BatteryGauge } from '../ui/battery-gauge';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { applyDoorReport, DoorState, mergeLastSeen, toDoorState } from '../core/devices/door-state';
import { SensorStatsPage } from './sensor-stats.modal';

/** The sensor's notifications, in the order of their toggles. */
const notificationKinds = [
  { k: 'door', v: 0, label: 'DoorSensorPage.doorOpen' },
  { k: 'door', v: 1, label: 'DoorSensorPage.doorClose' },
  { k: 'bat', label: 'DoorSensorPage.batteryLow' },
];
/**
 * Indexing the array's type gives the type of any of its elements, so this includes the one
 * without `v`.
 */
type NotificationKind = (typeof notificationKinds)[0];

/**
 * A kind without `v` matches by `k` alone. `Number` lets a setting whose `v` is the text '1' match
 * the kind with 1.
 */
const matches = (kind: NotificationKind) => (setting: NotifSetting) =>
  setting.k === kind.k && (kind.v === undefined || Number(setting.v) === kind.v);

/** Shows whether the door was last opened or closed, and the sensor's notification settings. */
@Component({
  selector: 'page-sensor-door',
  imports: [
    BatteryGauge,
    DataStatusRow,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    IonToggle,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DoorSensorPage.title' | translate" [back]="false">
      <ion-button class="text" (click)="dismiss()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (isSettingsOpen()) {
        <ion-list>
          <ion-list-header>{{ 'DoorSensorPage.notifSettings' | translate }}</ion-list-header>
          @for (toggle of toggles(); track toggle.kind) {
            <ion-item>
              <ion-toggle
                [checked]="toggle.active"
                (ionChange)="updateNotificationSettings(toggle.kind, $event.detail.checked)"
                >{{ toggle.kind.label | translate }}</ion-toggle
              >
            </ion-item>
          }
          <ui-data-status-row [data]="notificationSettings" [itemCount]="1" />
        </ion-list>
      } @else {
        @let door = doorData.value();
        <div class="bar">
          <ui-battery-gauge
            [level]="batteryLevel()"
            [label]="
              'DoorSensorPage.battery'
                | translate: { level: door?.battery === undefined ? '' : batteryLevel() }
            "
          />
          @if (batteryLevel()) {
            <span aria-hidden="true">{{ batteryLevel() }}%</span>
          }
          <button
            type="button"
            [attr.aria-label]="'DoorSensorPage.notifSettings' | translate"
            (click)="openSettings()"
          >
            <ion-icon aria-hidden="true" [icon]="icons.settingsOutline" />
          </button>
          <button
            type="button"
            [attr.aria-label]="'DoorSensorPage.history' | translate"
            (click)="toggleNotifications()"
          >
            <ion-icon aria-hidden="true" [icon]="icons.notificationsOutline" />
          </button>
        </div>
        <div class="door" [class.closed]="door?.closed" [class.opened]="door?.closed === false">
          <i class="glyph" style="--glyph: var(--glyph-door)"></i>
          <i class="light"></i>
        </div>
        <div role="status">
          @if (door?.closed !== undefined) {
            <p class="last">
              {{
                (door?.closed ? 'DoorSensorPage.lastClosed' : 'DoorSensorPage.lastOpened')
                  | translate
              }}
            </p>
            @if (lastChange(); as at) {
              <p class="quiet">{{ 'DoorSensorPage.at' | translate: at }}</p>
            }
          } @else if (doorData.status() === 'loaded') {
            <p class="quiet">{{ 'DoorSensorPage.unknown' | translate }}</p>
          }
        </div>
        @if (doorData.status() === 'failed') {
          <ion-list><ui-data-status-row [data]="doorData" /></ion-list>
        }
      }
    </ion-content>
  `,
  styleUrl: './door-sensor.scss',
})
export class DoorSensorPage implements OnInit {
  /**
   * The two ids are not interchangeable: door data and live reports go by `device_id`, the
   * device's record and its settings by `UDid`.
   */
  readonly lock_obj = input.required<{ device_id: string; UDid: string }>();

  protected readonly icons = { notificationsOutline, settingsOutline };
  private readonly ds = inject(DataService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  private readonly close = modalCloser();

  /** Shown in place of the door. */
  protected readonly isSettingsOpen = signal(false);
  /** Whether the cloud has sent the door's last state. */
  private hasCloudAnswer = false;
  protected readonly doorData = cloudData<DoorState>((ok, err) => {
    // Kept to notice a report that arrives during the request: reports set a new object, so a
    // different value afterwards means that there was one.
    const before = this.doorData.value();
    const onAnswer = (answer: DoorState) => {
      this.hasCloudAnswer = true;
      const current = this.doorData.value();
      // Only a state that changed during the request is passed on for merging; undefined means
      // that the answer stands alone.
      ok(mergeLastSeen(answer, current === before ? undefined : current));
    };
    const onError: Err = (failure) => {
      const current = this.doorData.value();
      // After a first answer, a failed refresh does not touch the state here.
      if (this.hasCloudAnswer) return err(failure);
      // A report that arrived meanwhile does not tell when the door last moved.
      this.doorData.value.set(undefined);
      err(failure);
      // Puts back what the reports have told, after the failure was passed on with no value set.
      // If no state was known before the request and a report said closed, the door shows as
      // closed without a time. If a state was known, the current one keeps its time. If nothing
      // arrived, the value stays undefined.
      this.doorData.value.set(
        before?.closed === undefined ? current && { ...current, at: undefined } : current,
      );
    };
    const query = { wd_id: this.lock_obj().device_id, sensor: 'door' };
    // Later requests run in the background, as the user has not asked for them.
    const ds = this.hasCloudAnswer ? this.ds.background : this.ds;
    ds.getDoorSensorData(query, (answer) => onAnswer(toDoorState(answer)), onError);
  });
  /**
   * Kept within 0 to 100, so 130 becomes 100. An unknown level counts as 0, for which the template
   * leaves out the percentage.
   */
  protected readonly batteryLevel = computed(() =>
    Math.min(100, Math.max(0, this.doorData.value()?.battery ?? 0)),
  );
  /**
   * Undefined while the time of the last change is unknown; the template then shows the state
   * without the line for the time.
   */
  protected readonly lastChange = computed(() => {
    const at = this.doorData.value()?.at;
    if (at === undefined) return undefined;
    return { time: formatTime(at, 'time'), date: formatTime(at, 'day') };
  });

  protected readonly notificationSettings = cloudData<NotifSetting[]>((ok, err) =>
    this.ds.background.getUserDeviceRecord(
      this.lock_obj().UDid,
      ({ notif }) => ok(this.orShown(notif)),
      err,
    ),
  );
  protected readonly toggles = computed(() =>
    notificationKinds.flatMap((kind) => {
      // A kind for which the cloud has no setting gets no toggle, as `flatMap` drops the empty
      // array. A pending choice wins over the stored setting, and `??` lets a pending false win
      // too.
      const setting = this.notificationSettings.value()?.find(matches(kind));
      return setting ? { kind, active: this.chosen()?.get(kind) ?? setting.a } : [];
    }),
  );
  private readonly loadNewest = newestLoader();
  private readonly choices = optimisticChoice<ReadonlyMap<NotificationKind, boolean>>(
    this.notificationSettings,
    {
      // The cloud replaces the whole list.
      send: async (cloud, id, choices, ok, err) => {
        // If the newest list cannot be had, nothing is sent and the choice fails: posting an older
        // list could undo what another phone has changed.
        if (!(await this.loadNewest(this.notificationSettings))) return err();
        const notif = this.applyChoices(choices);
        cloud.postEditSwitchBoard({ id, notif }, ok, (failure) => {
          this.refreshIfGone(failure);
          err(failure);
        });
      },
      onAccepted: (_id, choices) => {
        // Applies the choices to the list as it is now, not as it was sent, so a load that
        // finished meanwhile is not lost.
        this.notificationSettings.value.set(this.applyChoices(choices));
        this.notificationSettings.markChanged();
      },
    },
  );
  /**
   * The choices that are still on their way for this sensor, or nothing.
   */
  private readonly chosen = () => this.choices.pending(this.lock_obj().UDid);

  constructor() {
    onAppEvent('_mqt', (message) => {
      // The event also brings messages of other devices.
      if (message.device_id !== this.lock_obj().device_id) return;
      const current = this.doorData.value();
      // Without the cloud's answer the first report may repeat an old state, so it gets no time.
      const isFirst = current?.closed === undefined && this.doorData.status() === 'failed';
      // Suppose the request has failed and no state is known: the first report shows the door as
      // closed without a time, and the next one finds `closed` set and is stamped with the current
      // time.
      const next = applyDoorReport(current ?? {}, message, isFirst ? undefined : Date.now());
      // A message that tells neither state nor battery must not create a value where there was
      // none.
      if (current || next.closed !== undefined || next.battery !== undefined)
        this.doorData.value.set(next);
    });
    const records = inject(HomeRecords);
    // Reports may have been missed while the application was offline or in the background.
    onRefreshDue(() => {
      this.doorData.load();
      this.notificationSettings.load();
      records.refresh(['devices']);
    });
    // The input has no value yet in the constructor, so it is read inside the function.
    closeModalWhenGone(() =>
      records.isGone('devices', this.lock_obj().UDid) ? 'Gone.device' : undefined,
    );
  }

  /**
   * Both loads read `lock_obj`, a required input, which throws if it is read before Angular has
   * set it. That is why they start here and not in the constructor.
   */
  ngOnInit() {
    this.notificationSettings.load();
    this.doorData.load();
  }

  /** Another phone may have changed the settings. */
  protected openSettings() {
    this.notificationSettings.load();
    this.isSettingsOpen.set(true);
  }

  protected dismiss() {
    // The same button serves both views: from the settings it leads back to the door, from the
    // door it closes the modal.
    if (this.isSettingsOpen()) this.isSettingsOpen.set(false);
    else void this.close(0);
  }

  protected toggleNotifications() {
    const device_ids = [{ wd_id: this.lock_obj().device_id }];
    const name = this.say.translate('SensorStatsPage.door');
    const componentProps = { name, sensor_name: 'door', device_ids };
    void this.open({ component: SensorStatsPage, componentProps });
  }

  /**
   * Each call passes all pending choices with the new one added. If "door open" is still pending
   * and the battery toggle is turned off, both are sent; a second change of the same toggle
   * replaces the first.
   */
  protected updateNotificationSettings = (kind: NotificationKind, active: boolean) =>
    this.choices(this.lock_obj().UDid, new Map([...(this.chosen() ?? []), [kind, active]]));

  /** The cloud may answer without settings; they still exist. */
  private orShown = (settings: NotifSetting[] = []) =>
    settings.length ? settings : (this.notificationSettings.value() ?? []);

  /**
   * Goes through the whole list, because settings that have no toggle must be sent back unchanged
   * as well.
   */
  private applyChoices = (choices: ReadonlyMap<NotificationKind, boolean>) =>
    (this.notificationSettings.value() ?? []).map((setting) => {
      // The map's keys are the objects of `notificationKinds` themselves, so the kind has to be
      // found there; an equal copy would not match.
      const kind = notificationKinds.find((one) => matches(one)(setting));
      return { ...setting, a: (kind && choices.get(kind)) ?? setting.a };
    });
}
