import { Component, inject, linkedSignal, Signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import {
  calendarOutline,
  chevronExpandOutline,
  micOutline,
  radioOutline,
  statsChartOutline,
  timeOutline,
  timerOutline,
} from 'ionicons/icons';
import { SiriShortcutsService } from '../core/devices/siri-shortcuts.service';
import { turnCommand } from '../core/devices/switch-command';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { ownId } from '../core/help/own-id';
import { isEmpty } from '../core/help/values';
import { DeviceInfo, SwitchAppliance } from '../core/model/device';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { Phone } from '../platform/phone/phone';
import { SensorsModals } from '../sensors/sensors.modals';
import { Field } from '../ui/field';
import { Form } from '../ui/form';
import { applianceIcon } from '../ui/icons';
import { LettersOnly } from '../ui/letters-only';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { VoiceModals } from '../voice/voice.modals';
import { autoTurnOff } from './auto-turn-off';
import { SwitchesModals } from './switches.modals';

declare module '../core/pages/page-records' {
  interface PageRecords {
    SwitchStatsPage: SwitchVisit;
  }
}

interface SwitchVisit {
  /** The opener's own record. It may be another one after a while: ask for it again before writing. */
  readonly switch: SwitchAppliance;
  devicesInfo?: Record<string, DeviceInfo | undefined>;
  room_name?: string;
  room_id?: string;
  /** The device has no other switch, so that its power is the switch's. */
  one_child?: boolean;
}

/** Follows what the record holds until the user has put something else in its place. */
function draftOf<Value>(
  visit: Signal<SwitchVisit | undefined>,
  saved: (record: Partial<SwitchAppliance>) => Value,
) {
  return linkedSignal<{ visit?: SwitchVisit | undefined; saved: Value }, Value>({
    source: () => ({ visit: visit(), saved: saved(visit()?.switch ?? {}) }),
    computation: (now, before) =>
      before && before.source.visit === now.visit && before.value !== before.source.saved
        ? before.value
        : now.saved,
  });
}

/** The settings of one switch, and the way to whatever else can be done with it. */
@Component({
  selector: 'page-switch-stats',
  imports: [
    Field,
    Form,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    LettersOnly,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      [title]="(visit()?.switch?.name ?? '') + ' ' + ('SwitchStatsPage.title' | translate)"
    />
    <ion-content class="narrow">
      @if (visit(); as visit) {
        @let record = visit.switch;
        <ui-form
          [action]="'SwitchStatsPage.updateSwitch' | translate"
          [busy]="saving.busy()"
          (send)="updateSwitch()"
        >
          <ion-list>
            <ion-list-header>{{ 'SwitchStatsPage.editText' | translate }}</ion-list-header>
            <ui-field
              lettersOnly
              capitals="words"
              enter="done"
              [label]="'SwitchStatsPage.applianceName' | translate"
              [placeholder]="'SwitchStatsPage.placeholder' | translate"
              [(value)]="name"
            />
            @if (visit.devicesInfo?.[record.device_id ?? '']?.device_name; as device) {
              <ui-row [label]="'SwitchStatsPage.deviceName' | translate" [value]="device" />
            }
            @if (record.device_id; as id) {
              <ui-row [label]="'SwitchStatsPage.deviceId' | translate" [value]="id" />
            }
            @if (record.switch_no; as no) {
              <ui-row [label]="'SwitchStatsPage.switchNo' | translate" [value]="no" />
            }
            <ui-row
              opens="action"
              [label]="'SwitchStatsPage.applianceType' | translate"
              (click)="openTypeList()"
            >
              <span slot="end" class="type">
                <i [class]="icon(appliance_type())"></i>
                {{ appliance_type() }}
                <ion-icon aria-hidden="true" [icon]="icons.chevronExpandOutline" />
              </span>
            </ui-row>
          </ion-list>
        </ui-form>
        <ion-list>
          <ion-list-header>{{ 'SwitchStatsPage.otherOptions' | translate }}</ion-list-header>
          @if (visit.one_child) {
            <ui-row
              opens="page"
              [icon]="icons.statsChartOutline"
              [label]="'SwitchesInRoomPage.powerConsumption' | translate"
              [description]="'SwitchStatsPage.powerComsumptionDesc' | translate"
              (click)="goToPowerConsumption(record)"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.calendarOutline"
            [label]="'SwitchStatsPage.schedule' | translate"
            [description]="'SwitchStatsPage.scheduleSwitchText' | translate"
            (click)="goToSchedules(record)"
          />
          @if (record.autooff_status) {
            <ui-row
              opens="page"
              kind="danger"
              [icon]="icons.timerOutline"
              [label]="'SwitchStatsPage.cancelAuto' | translate"
              [description]="
                'SwitchStatsPage.successBody' | translate: { minutes: record.autooff_time }
              "
              (click)="timer.cancel(visit)"
            />
          } @else {
            <ui-row
              opens="page"
              [icon]="icons.timerOutline"
              [label]="'SwitchStatsPage.autoTimer' | translate"
              [description]="'SwitchStatsPage.scheduleApplianceText' | translate"
              (click)="timer.set(visit)"
            />
          }
          @if (isIos) {
            <ui-row
              opens="page"
              [icon]="icons.micOutline"
              [label]="'SwitchStatsPage.addToSiri' | translate"
              [description]="
                record.autooff_status ? '' : ('SwitchStatsPage.addToSiriText' | translate)
              "
              (click)="addToSiri()"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.timeOutline"
            [label]="'SwitchStatsPage.history' | translate"
            [description]="'SwitchStatsPage.toggleHistory' | translate"
            (click)="goToHistory(record)"
          />
          @if (!isIos) {
            <ui-row
              opens="page"
              [icon]="icons.radioOutline"
              [label]="'SwitchStatsPage.addnfc' | translate"
              [description]="'SwitchStatsPage.addnfcdesc' | translate"
              (click)="addToNFC(visit)"
            />
          }
        </ion-list>
      }
    </ion-content>
  `,
  styles: `
    .type {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      max-width: 62%;
      margin-inline: var(--space-3) -6px;
      font-weight: 600;
      text-align: end;
      overflow-wrap: anywhere;

      i {
        flex: none;
        font-size: 22px;
      }
      ion-icon {
        flex: none;
        font-size: 20px;
        color: var(--text-quiet);
      }
    }
  `,
})
export class SwitchStatsPage {
  protected readonly icon = applianceIcon;
  protected readonly icons = {
    calendarOutline,
    chevronExpandOutline,
    micOutline,
    radioOutline,
    statsChartOutline,
    timeOutline,
    timerOutline,
  };
  protected readonly visit = visitOf('SwitchStatsPage');
  protected readonly name = draftOf(this.visit, ({ name }) => name ?? '');
  protected readonly appliance_type = draftOf(this.visit, (record) => record.appliance_type);
  protected readonly saving = oneRequest();
  protected readonly isIos = inject(Phone).kind === 'ios';

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly modals = inject(SwitchesModals);
  private readonly sensors = inject(SensorsModals);
  private readonly voice = inject(VoiceModals);
  private readonly siriShortcutsService = inject(SiriShortcutsService);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);
  private readonly events = inject(EventsService);
  private readonly write = (visit: Pick<SwitchVisit, 'switch'>, changes: object) => {
    Object.assign(visit.switch, changes);
    this.visit.update((known) => known);
    // The page below may be shown again already, and the cache knows the old record.
    this.events.publish('REFRESH_DEVICES', {});
  };
  protected readonly timer = autoTurnOff(this.write);

  protected async openTypeList() {
    const chosen = await this.modals.chooseApplianceType(this.appliance_type());
    if (chosen) this.appliance_type.set(chosen);
  }

  protected updateSwitch() {
    const visit = this.visit();
    if (!visit) return;
    if (isEmpty(this.name()))
      return this.say.alert('SwitchStatsPage.fillAll', 'SwitchStatsPage.fillAllText');
    const changes = {
      name: this.name(),
      appliance_type: this.appliance_type(),
      is_configured: true,
    };
    const { _id, sboard_id, active_wattage } = visit.switch;
    this.saving.send(
      (ok, err) =>
        this.ds.postEditSwitch({ id: ownId(_id), ...changes, sboard_id, active_wattage }, ok, err),
      () => {
        this.write(visit, changes);
        this.say.toast('SwitchStatsPage.edited');
      },
    );
  }

  protected addToSiri() {
    // No button is a cancel button: a tap outside must not choose one.
    void this.alert.showConfirmWithCustomButtons(
      this.say.text('SwitchStatsPage.selectAction'),
      '',
      [
        { text: this.say.text('CommandRoad.turnOff'), handler: () => this.addToSiriInner('Off') },
        { text: this.say.text('CommandRoad.turnOn'), handler: () => this.addToSiriInner('On') },
      ],
    );
  }

  protected addToNFC = ({ switch: { _id }, room_id }: SwitchVisit) =>
    this.voice.writeTag({ mode: 'switch', switch_id: ownId(_id), room_id, writeFlag: true });

  protected goToPowerConsumption = ({ device_id = '' }: SwitchAppliance) =>
    this.sensors.openPowerStats({ devices: [device_id], scope: 'device' });

  protected goToSchedules = (record: SwitchAppliance) =>
    void this.navCtrl.push('DisplaySchedulePage', { switch: record });

  protected goToHistory = (record: SwitchAppliance) =>
    void this.navCtrl.push('SwitchHistoryPage', { switch: record });

  private addToSiriInner(action: 'Off' | 'On') {
    const { switch: record, room_name } = this.visit()!;
    const what = `${action} ${this.name()}${room_name ? ` in ${room_name}` : ''}`;
    void this.siriShortcutsService.presentSiriShortcut({
      persistentIdentifier: `${record._id}_${action.toLowerCase()}`,
      title: `Turn ${what}`,
      userInfo: {
        type: 'switchAction',
        payload: turnCommand(record, action === 'On'),
        successTxt: `Turned ${what}`,
      },
      suggestedInvocationPhrase: `Turn ${what}`,
    });
  }
}
