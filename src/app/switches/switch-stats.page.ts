/*
 * Edits a switch's name and appliance type in a form, and offers rows for its power figures,
 * schedules, auto-off timer, history and either Siri or NFC. `liveSwitch` follows the page's
 * parameters, and `record` and `draft` derive from it; without a switch only the header is drawn.
 * Edits stay in the draft until the form is submitted. A successful save goes through
 * `applyChanges`, which brings the live device and the home's records up to date and then
 * announces the change; the auto-off timer is given the same function.
 */
import { Component, computed, inject } from '@angular/core';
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
import { AppConstants } from '../core/brand/app-constants';
import { LiveSwitch } from '../core/devices/live-device';
import { SiriShortcutsService } from '../core/devices/siri-shortcuts.service';
import { turnCommand } from '../core/devices/switch-command';
import { AlertService } from '../core/dialogs/alert.service';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { stripCachePrefix } from '../core/utils/record-ids';
import { isEmpty } from '../core/utils/values';
import { HomeRecords } from '../core/homes/home-records';
import { SwitchAppliance } from '../core/model/device';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { Phone } from '../platform/phone/phone';
import { SensorsModals } from '../sensors/sensors.modals';
import { applianceName } from '../ui/appliance-name';
import { Field } from '../ui/field';
import { Form } from '../ui/form';
import { applianceIconClass } from '../ui/appliance-icons';
import { LettersOnly } from '../ui/letters-only';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { NfcModals } from '../nfc/nfc.modals';
import { autoOffTimer } from './auto-off-timer';
import { shownSwitch } from './shown-switch';
import { SwitchesModals } from './switches.modals';

/**
 * Looked up by key in `hasOwnPower`, with the device's type as the key.
 */
const { MOTORS } = AppConstants;

/** What the user says to Siri, and the response. */
const siriPhrases = {
  on: {
    withoutRoom: ['SwitchStatsPage.sayOn', 'SwitchStatsPage.saidOn'],
    inRoom: ['SwitchStatsPage.sayOnIn', 'SwitchStatsPage.saidOnIn'],
  },
  off: {
    withoutRoom: ['SwitchStatsPage.sayOff', 'SwitchStatsPage.saidOff'],
    inRoom: ['SwitchStatsPage.sayOffIn', 'SwitchStatsPage.saidOffIn'],
  },
};

/** The settings of a switch, and links to everything else about it. */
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
      [title]="'SwitchStatsPage.title' | translate: { switch: record()?.name ?? '' }"
    />
    <ion-content class="narrow">
      @if (liveSwitch(); as output) {
        <ui-form
          [submitLabel]="'SwitchStatsPage.updateSwitch' | translate"
          [busy]="saving.busy()"
          (submitted)="updateSwitch(output)"
        >
          <ion-list>
            <ion-list-header>{{ 'SwitchStatsPage.editText' | translate }}</ion-list-header>
            <ui-field
              lettersOnly
              autocapitalize="words"
              enterKeyHint="done"
              [label]="'SwitchStatsPage.applianceName' | translate"
              [placeholder]="'SwitchStatsPage.placeholder' | translate"
              [value]="draft().name"
              (valueChange)="draft.change({ name: $event })"
            />
            @if (output.device.listed().name; as device) {
              <ui-row [label]="'SwitchStatsPage.deviceName' | translate" [value]="device" />
            }
            <ui-row [label]="'SwitchStatsPage.deviceId' | translate" [value]="output.device.id" />
            <ui-row [label]="'SwitchStatsPage.switchNo' | translate" [value]="output.switchNo" />
            <ui-row
              opens="action"
              [label]="'SwitchStatsPage.applianceType' | translate"
              (click)="openTypeList()"
            >
              <span slot="end" class="type">
                <i [class]="applianceIconClass(draft().appliance_type)"></i>
                {{ applianceName(draft().appliance_type) | translate }}
                <ion-icon aria-hidden="true" [icon]="icons.chevronExpandOutline" />
              </span>
            </ui-row>
          </ion-list>
        </ui-form>
        <ion-list>
          <ion-list-header>{{ 'SwitchStatsPage.otherOptions' | translate }}</ion-list-header>
          @if (hasOwnPower()) {
            <ui-row
              opens="page"
              [icon]="icons.statsChartOutline"
              [label]="'SwitchesInRoomPage.powerConsumption' | translate"
              [description]="'SwitchStatsPage.powerComsumptionDesc' | translate"
              (click)="goToPowerConsumption(output)"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.calendarOutline"
            [label]="'SwitchStatsPage.schedule' | translate"
            [description]="'SwitchStatsPage.scheduleSwitchText' | translate"
            (click)="goToSchedules()"
          />
          @if (record()?.autooff_status) {
            <ui-row
              opens="page"
              kind="danger"
              [icon]="icons.timerOutline"
              [label]="'SwitchStatsPage.cancelAuto' | translate"
              [description]="
                'SwitchStatsPage.successBody' | translate: { minutes: record()?.autooff_time }
              "
              (click)="autoOffTimer.cancel(output)"
            />
          } @else {
            <ui-row
              opens="page"
              [icon]="icons.timerOutline"
              [label]="'SwitchStatsPage.autoTimer' | translate"
              [description]="'SwitchStatsPage.scheduleApplianceText' | translate"
              (click)="autoOffTimer.set(output)"
            />
          }
          @if (isIos) {
            <ui-row
              opens="page"
              [icon]="icons.micOutline"
              [label]="'SwitchStatsPage.addToSiri' | translate"
              [description]="
                record()?.autooff_status ? '' : ('SwitchStatsPage.addToSiriText' | translate)
              "
              (click)="addToSiri(output)"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.timeOutline"
            [label]="'SwitchStatsPage.history' | translate"
            [description]="'SwitchStatsPage.toggleHistory' | translate"
            (click)="switchesModals.openHistory(output)"
          />
          @if (!isIos) {
            <ui-row
              opens="page"
              [icon]="icons.radioOutline"
              [label]="'SwitchStatsPage.addnfc' | translate"
              [description]="'SwitchStatsPage.addnfcdesc' | translate"
              (click)="addToNFC(output)"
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
  /**
   * A template reaches only members of its class, so the imported functions and icons are repeated
   * here as fields.
   */
  protected readonly applianceIconClass = applianceIconClass;
  protected readonly applianceName = applianceName;
  protected readonly icons = {
    calendarOutline,
    chevronExpandOutline,
    micOutline,
    radioOutline,
    statsChartOutline,
    timeOutline,
    timerOutline,
  };
  protected readonly liveSwitch = shownSwitch('SwitchStatsPage');
  /**
   * Undefined when there is no switch or it has no record, so readers need a fallback.
   */
  protected readonly record = computed(() => this.liveSwitch()?.record());
  /**
   * Holds the only two fields that can be edited here, so `draft.changes()` has no others to
   * report. Missing values start as empty texts, which the form can show.
   */
  protected readonly draft = formDraft(() => {
    const { name = '', appliance_type = '' } = this.record() ?? {};
    return { name, appliance_type };
  });
  /** Power is measured by device, so it belongs to the switch only if there is no other. */
  protected readonly hasOwnPower = computed(() => {
    // Without a live switch the list of switches falls back to an empty one. Its length is then 0,
    // not 1, and the power row stays hidden.
    const { room, switches = [], info } = this.liveSwitch()?.device.listed() ?? {};
    // `dev_type` wins over the nested identifier, which counts only when the former is null or
    // undefined.
    const type = info?.dev_type ?? info?.device_Type?.identifier ?? '';
    // All three conditions must hold. A device with one switch, no room and a type outside
    // `MOTORS` gets the row; the same device with two switches, or placed in a room, does not.
    return !room && switches.length === 1 && !(type in MOTORS);
  });
  /**
   * Its `busy()` drives the busy state of the form while a save is under way.
   */
  protected readonly saving = exclusiveRequest();
  /**
   * Decides between two rows of the template: iOS gets the one for Siri, other platforms the one
   * for NFC tags.
   */
  protected readonly isIos = inject(Phone).kind === 'ios';
  protected readonly switchesModals = inject(SwitchesModals);

  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly records = inject(HomeRecords);
  private readonly sensorsModals = inject(SensorsModals);
  private readonly nfc = inject(NfcModals);
  private readonly siriShortcutsService = inject(SiriShortcutsService);
  private readonly alert = inject(AlertService);
  private readonly say = inject(Say);
  private readonly events = inject(EventsService);
  /**
   * Expects changes that are already settled, as it asks the cloud for nothing. It has to stay
   * above `autoOffTimer`: fields are initialised from top to bottom, and the timer would otherwise
   * be handed undefined.
   */
  private readonly applyChanges = (
    { device, switchNo, record }: LiveSwitch,
    changes: Partial<SwitchAppliance>,
  ) => {
    // The same changes go to two places, each with its own key: the live device knows the switch
    // by its number, the home's records know it by its id without the cache prefix. Leaving one
    // out would let the two disagree.
    device.changeSwitch(switchNo, changes);
    this.records.change('switches', stripCachePrefix(record()?._id ?? ''), changes);
    // The lists of rooms and their caches have the old record.
    this.events.publish('REFRESH_DEVICES', {});
  };
  protected readonly autoOffTimer = autoOffTimer(this.applyChanges);

  protected async openTypeList() {
    // Passes the type in the draft, not the saved one, so a choice that is not yet saved is the
    // one marked in the list.
    const chosen = await this.switchesModals.chooseApplianceType(this.draft().appliance_type);
    // Closing the list without a choice leaves the draft as it was. A choice changes only the
    // draft and reaches the cloud when the form is submitted.
    if (chosen) this.draft.change({ appliance_type: chosen });
  }

  /** Sends only what the user has changed, as another phone may have changed the rest. */
  protected updateSwitch(liveSwitch: LiveSwitch) {
    const record: Partial<SwitchAppliance> = liveSwitch.record() ?? {};
    // These come from the record, not from the draft, and go along with every save, whether or not
    // the user changed anything.
    const { _id = '', sboard_id, active_wattage } = record;
    // Stops before anything is sent, so the draft and the record both stay as they are.
    if (isEmpty(this.draft().name))
      return this.say.alert('SwitchStatsPage.fillAll', 'SwitchStatsPage.fillAllText');
    // Used for the request and, after it, for the local records, so both get the same values. If
    // only the name was changed to `Lamp`, this is that name with `is_configured` set to true, and
    // the appliance type is not sent.
    const changes = { ...this.draft.changes(), is_configured: true };
    const id = stripCachePrefix(_id);
    this.saving.send(
      (ok, err) => this.ds.postEditSwitch({ id, ...changes, sboard_id, active_wattage }, ok, err),
      () => {
        // Runs only once the cloud has accepted the save. After a failure the local record still
        // has its old values.
        this.applyChanges(liveSwitch, changes);
        // Compares the draft with the new record, so that the saved fields follow it again.
        this.draft.change({});
        this.say.toast('SwitchStatsPage.edited');
      },
      // Another phone may have changed or deleted the switch: then the page updates or closes.
      () => this.records.refresh(['devices']),
    );
  }

  /**
   * The two buttons differ only in the action they pass on; the shortcut is built after one has
   * been tapped.
   */
  protected addToSiri(liveSwitch: LiveSwitch) {
    // None is a cancel button, as a tap outside must not choose one.
    void this.alert.showConfirmWithCustomButtons(
      this.say.translate('SwitchStatsPage.selectAction'),
      '',
      [
        {
          text: this.say.translate('DeviceCommands.turnOff'),
          handler: () => this.addToSiriInner(liveSwitch, 'off'),
        },
        {
          text: this.say.translate('DeviceCommands.turnOn'),
          handler: () => this.addToSiriInner(liveSwitch, 'on'),
        },
      ],
    );
  }

  /**
   * Gathers the ids for the tag from the live switch at the moment of the tap. `room_id` is
   * undefined for a device without a room.
   */
  protected addToNFC({ device, record }: LiveSwitch) {
    const room_id = device.listed().room?.id;
    const switch_id = stripCachePrefix(record()?._id ?? '');
    void this.nfc.writeTag({ mode: 'switch', switch_id, room_id, writeFlag: true });
  }

  /**
   * Asks for the whole device, which is right for this switch only because the row appears when
   * `hasOwnPower` is true.
   */
  protected goToPowerConsumption = ({ device }: LiveSwitch) =>
    this.sensorsModals.openPowerStats({ devices: [device.id], scope: 'device' });

  protected goToSchedules() {
    // Hands over the record as it is now, not the signal, so later changes do not reach the pushed
    // page through this parameter. Without a record the tap does nothing.
    const record = this.record();
    if (record) void this.navCtrl.push('DisplaySchedulePage', { switch: record });
  }

  private addToSiriInner({ device, record }: LiveSwitch, action: 'off' | 'on') {
    // Read anew because the switch may have been deleted while the question was open. The single
    // reading then serves both the identifier and the command.
    const switchRecord = record();
    if (!switchRecord) return;
    const room = device.listed().room?.name;
    // The action picks the group and the room picks the pair in it: `on` with a room named Kitchen
    // gives `sayOnIn` and `saidOnIn`. A missing or empty room name leads to the phrases without a
    // room.
    const texts = siriPhrases[action][room ? 'inRoom' : 'withoutRoom'];
    // The order of each pair matters: first what the user says, then the response. The name comes
    // from the draft, so the phrase has the text that stands in the form, even before it is saved.
    const [title = '', successTxt = ''] = texts.map((text) =>
      this.say.translate(text, { switch: this.draft().name, room }),
    );
    // The action is part of the identifier, so turning on and turning off are two separate
    // shortcuts of one switch. The title is also the suggested phrase, and the payload carries the
    // command to run.
    void this.siriShortcutsService.presentSiriShortcut({
      persistentIdentifier: `${switchRecord._id}_${action}`,
      title,
      userInfo: {
        type: 'switchAction',
        payload: turnCommand(switchRecord, action === 'on'),
        successTxt,
      },
      suggestedInvocationPhrase: title,
    });
  }
}
