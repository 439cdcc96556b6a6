/*
 * Takes the new devices handed over by an earlier step, keeps one editable entry for each and
 * turns the entries into registrations in the home of the setup step. The button runs create,
 * which stops at a missing room or name, then sends the entries not yet added through the
 * availability check and the registrar side by side. The signals of an entry are the shared state
 * that the template, the validation and the retry read. A failed entry keeps the page open for
 * another attempt; once none has failed, the whole setup closes.
 */
import { Component, computed, inject, input, signal, WritableSignal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { deviceTypeName } from '../core/devices/device-type-name';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { DeviceSecrets } from '../core/homes/device-secrets';
import { HomeRecords } from '../core/homes/home-records';
import { DeviceType } from '../core/model/device-type';
import { Room } from '../core/model/home';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { pickRoom } from '../ui/prompts/pick-room';
import { Row } from '../ui/row';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { deviceChecker } from './device-checker';
import { NewDevice } from './new-device';
import { deviceRegistrar } from './device-registrar';

/**
 * Form state of one device. Typing a name or choosing a room changes these signals and leaves the
 * NewDevice untouched. isAdded becomes true after registration, or when the user keeps an existing
 * one.
 */
interface DeviceEntry {
  device: NewDevice;
  name: WritableSignal<string>;
  room: WritableSignal<Room | undefined>;
  isAdded: WritableSignal<boolean>;
}

/**
 * Bluetooth devices are treated differently in two places: they cause no reset warning on leaving,
 * and their registration state comes from device.known instead of a request to the cloud.
 */
const { BLE } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;
/** Headings and texts of alerts. */
const texts = {
  Room: ['Createsboard2Page.noRoom', 'Createsboard2Page.noRoomText'],
  Name: ['Createsboard2Page.noName', 'Createsboard2Page.noNameText'],
  Here: ['Createsboard2Page.here', 'Createsboard2Page.hereText'],
  Named: ['Createsboard2Page.here', 'Createsboard2Page.namedText'],
  Elsewhere: ['Createsboard2Page.elsewhere', 'Createsboard2Page.elsewhereText'],
} as const;

/**
 * A type without the flag takes a room too, since only the value 1 rules it out.
 */
const takesRoom = ({ room_not_valid }: DeviceType) => room_not_valid !== 1;
/**
 * Types that take a room but are not is_stable still show the room row, yet missingInput does not
 * insist on it.
 */
const needsRoom = (type: DeviceType) => takesRoom(type) && !!type.is_stable;

/** It has joined the Wi-Fi, but is not registered in any home. */
const isUnregistered = ({ device, isAdded }: DeviceEntry) =>
  !isAdded() && !device.UDid && device.type.connectivity_type !== BLE;

/** Last step of every setup: names the new devices, assigns rooms and registers them. */
@Component({
  selector: 'page-createsboard2',
  imports: [ActionButton, Field, IonList, IonListHeader, Row, SetupFrame, TranslatePipe],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'Createsboard2Page.title' | translate"
      [back]="can_go_back()"
      [cancel]="(can_go_back() || hasFailed()) && leave"
      [nextLabel]="
        (flash_mode() ? 'Createsboard2Page.createAll' : 'Createsboard2Page.create') | translate
      "
      [canContinue]="isReady()"
      [busy]="create.busy()"
      (next)="create()"
    >
      @for (entry of entries(); track entry) {
        @let type = entry.device.type;
        <ion-list>
          @if (flash_mode()) {
            <ion-list-header
              >{{ getTypeName(entry.device) }} {{ entry.device.device }}</ion-list-header
            >
          }
          @if (entry.isAdded()) {
            <ui-row [label]="entry.name()" [value]="'Createsboard2Page.added' | translate" />
          } @else {
            @if (takesRoom(type)) {
              <ui-row
                opens="action"
                [label]="
                  (needsRoom(type) ? 'Createsboard2Page.room' : 'Createsboard2Page.optionalRoom')
                    | translate
                "
                [ariaLabel]="getAriaLabel('Createsboard2Page.room', entry)"
                [value]="entry.room()?.name"
                (click)="openRoomList(entry)"
              />
            }
            <ui-field
              autocapitalize="words"
              enterKeyHint="done"
              [label]="'Createsboard2Page.title' | translate"
              [ariaLabel]="getAriaLabel('Createsboard2Page.title', entry)"
              [(value)]="entry.name"
            />
          }
        </ion-list>
        @if (flash_mode() && !entry.device.blink_not_supported) {
          <ui-action-button
            kind="secondary"
            [label]="'Createsboard2Page.blink' | translate"
            [ariaLabel]="getAriaLabel('Createsboard2Page.blink', entry)"
            (click)="blinkDevice(entry.device)"
          />
        }
      }
    </ui-setup-frame>
  `,
})
export class Createsboard2Page {
  readonly devices = input.required<NewDevice[]>();
  /** Several devices at once, which joined by broadcast. */
  readonly flash_mode = input.required<boolean>();
  /** Whether going back loses nothing. */
  readonly can_go_back = input.required<boolean>();
  /**
   * Must stay above the fields that read step.homeId while they are initialised, such as
   * chooseRoom and register.
   */
  protected readonly step = new SetupStep();
  protected readonly takesRoom = takesRoom;
  protected readonly needsRoom = needsRoom;
  /**
   * A change of the devices input builds new signals, so names, rooms and added marks from before
   * are lost then.
   */
  protected readonly entries = computed(() =>
    this.devices().map((device): DeviceEntry => ({
      device,
      name: signal(device.device_name ?? ''),
      room: signal<Room | undefined>(undefined),
      isAdded: signal(false),
    })),
  );
  /**
   * With several devices the button stays enabled, and create tells in an alert which device lacks
   * something. With a single one it is disabled until nothing is missing.
   */
  protected readonly isReady = computed(() => this.flash_mode() || !this.missingInput());
  /** After a failure, the user must be able to leave. */
  protected readonly hasFailed = signal(false);
  /**
   * Checks the rooms of all unadded entries before any name. If the first device has a blank name
   * and the second lacks a required room, the second is reported, with the field Room. Undefined
   * means that create may go on.
   */
  private readonly missingInput = computed(() => {
    const unadded = this.entries().filter(({ isAdded }) => !isAdded());
    const roomless = unadded.find(({ device, room }) => needsRoom(device.type) && !room());
    if (roomless) return { device: roomless.device, field: 'Room' as const };
    // A name made of spaces counts as missing, because addDevice sends the trimmed name.
    const nameless = unadded.find(({ name }) => !name().trim());
    return nameless && { device: nameless.device, field: 'Name' as const };
  });
  private readonly confirm = confirmDialog();
  private readonly checkDevice = deviceChecker();
  private readonly chooseRoom = pickRoom(this.step.homeId);
  private readonly ds = inject(DataService);
  private readonly records = inject(HomeRecords);
  private readonly register = deviceRegistrar(this.step.homeId);
  private readonly say = inject(Say);
  private readonly secrets = inject(DeviceSecrets);

  /**
   * Confirmation is needed only if going back is impossible and some device would be left on the
   * Wi-Fi without a home. Otherwise the setup closes at once.
   */
  protected readonly leave = () =>
    !this.can_go_back() && this.entries().some(isUnregistered)
      ? this.step.confirmExit(undefined, 'common.mustReset', this.finish)
      : this.finish();

  /**
   * An arrow function, because leave hands it on as a value and it must keep its reference to the
   * page.
   */
  private readonly finish = () => this.step.closeAll('REFRESH');

  protected getTypeName = ({ type }: NewDevice) =>
    this.say.translate(deviceTypeName(type.alias_name));

  /** Distinguishes the controls of several devices. */
  protected getAriaLabel(control: string, { device }: DeviceEntry) {
    // With a single device the control needs no label that tells it apart from others.
    if (this.entries().length < 2) return undefined;
    const type = this.getTypeName(device);
    const values = { control: this.say.translate(control), type, device: device.device };
    return this.say.translate('Createsboard2Page.of', values);
  }

  protected async openRoomList({ room }: DeviceEntry) {
    const chosen = await this.chooseRoom();
    // Leaving the list without a choice keeps the room selected before.
    if (chosen) room.set(chosen);
  }

  /**
   * A failure passes without a message, and nothing else on this page depends on the blinking.
   */
  protected blinkDevice = ({ device: device_id }: NewDevice) =>
    this.ds.postBlinkbDevice(
      { device_id, action: 'blink' },
      () => this.say.toast('Createsboard2Page.blinkSent'),
      () => undefined,
    );

  protected readonly create = exclusiveAction(async () => {
    // Needed although the button can be disabled: in flash mode isReady is true even while input
    // is missing.
    const missing = this.missingInput();
    if (missing) {
      const [heading, text] = texts[missing.field];
      const values = { device: missing.device.device, type: this.getTypeName(missing.device) };
      return this.say.alert(heading, text, values);
    }
    // Registered devices are kept; only the others are tried again.
    const unadded = this.entries().filter(({ isAdded }) => !isAdded());
    // addDevice reports a failed registration as a value, so the outcomes of the other devices are
    // still awaited and known below.
    const outcomes = await Promise.all(unadded.map((entry) => this.addDevice(entry)));
    // With the outcomes added, failed, added, the first and third entry turn into plain rows, and
    // the next press sends only the second.
    if (outcomes.includes('failed')) return;
    void this.finish();
    // If the user kept the existing registration, nothing new was registered, so there is no
    // success message.
    if (!this.flash_mode() && outcomes.includes('added'))
      this.say.alert('common.success', 'Createsboard2Page.success');
  });

  /**
   * Resolves to the outcome that create evaluates: "added", "kept" or "failed". The availability
   * check has to come first, because the user may decide there to leave the device as it is.
   */
  private async addDevice(entry: DeviceEntry) {
    const { device, name, room } = entry;
    const availability = await this.checkAvailability(entry);
    if (availability !== 'free') return availability;
    // Without a room the id is null rather than undefined, which JSON would drop from the request.
    const nameAndRoom = { name: name().trim(), room_id: room()?._id ?? null };
    const isAdded = await this.register(device, nameAndRoom);
    entry.isAdded.set(isAdded);
    if (isAdded) return 'added';
    this.hasFailed.set(true);
    // Otherwise each retry would send the same deleted room. Once it is cleared, missingInput asks
    // for another one where the type needs it.
    this.clearDeletedRoom(room);
    return 'failed';
  }

  /** The selected room may have been deleted. */
  private clearDeletedRoom(room: WritableSignal<Room | undefined>) {
    const { records, step } = this;
    records.devices.load(() => {
      // The loaded records can belong to another home, whose rooms say nothing about this one, so
      // the homes are compared first.
      const isGone = records.home() === step.homeId && records.isGone('rooms', room()?._id ?? '');
      if (isGone) room.set(undefined);
    });
  }

  /** "free" if the device has no home, or the user moves it here. "kept" if it stays as it is. */
  private async checkAvailability({
    device,
    name,
    isAdded,
  }: DeviceEntry): Promise<'free' | 'kept' | 'failed'> {
    // Already registered through its vendor.
    if (device.UDid) return 'free';
    const needsCheck = device.type.connectivity_type !== BLE;
    const existing = needsCheck
      ? await this.checkDevice(device.device, this.step.homeId)
      : device.known;
    // The user has already been told the reason for a refusal. Setting hasFailed makes the cancel
    // button available even where going back is not possible.
    if (existing === 'refused' || existing === 'failed') {
      this.hasFailed.set(true);
      return 'failed';
    }
    // A Bluetooth device without known data also counts as free.
    if (!existing || existing.registeredIn === 'none') return 'free';

    const isInThisHome = existing.registeredIn === 'this home';
    // Within this home the text depends on whether the cloud returned a name: a device called Lamp
    // gets namedText, one without a name hereText.
    const [head, text] = isInThisHome ? texts[existing.name ? 'Named' : 'Here'] : texts.Elsewhere;
    const values = { name: existing.name };
    const notes = isInThisHome ? ['Createsboard2Page.keeps'] : [];
    // Agreeing to replace leads to the same registration as for a device without a home.
    if (await this.confirm({ head, text, notes, ok: 'Createsboard2Page.replace', values }))
      return 'free';
    // From now on the device uses its new secret.
    if (isInThisHome && device.cs) {
      // The secret is stored before sending, since send receives only the device id.
      this.secrets.put(device.device, device.cs);
      void this.secrets.send(device.device);
    }
    // Here "failed" only means that the page stays open: the user declined but can still go back.
    // hasFailed remains unchanged.
    if (this.can_go_back()) return 'failed';
    // The row shows the registered name instead of the typed one. Marking the entry as added takes
    // it out of the validation and of later attempts.
    name.set(existing.name ?? name());
    isAdded.set(true);
    return 'kept';
  }
}
