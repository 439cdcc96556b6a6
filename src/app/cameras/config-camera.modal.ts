/*
 * Collects the brand, model and connection of a new camera, lets the user try the stream, and
 * passes a finished payload to the next setup step. The choices narrow each other: the brand
 * determines the models, and the model determines whether LAN fields, online fields or both are
 * shown. All connection fields share one signal, which the tests and next read. Online access also
 * needs a paired Wi-Fi device, as its public IP address serves as the camera's host from outside.
 * A test is optional and does not affect whether the user can continue.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { Say } from '../core/dialogs/say.service';
import { RoomsDeviceList } from '../core/model/device';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { Tcp } from '../platform/tcp/tcp';
import { VideoPlayer } from '../platform/video-player/video-player';
import { ActionButton } from '../ui/action-button';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import {
  CameraConnection,
  validateConnection,
  hasAddress,
  toHost,
  emptyConnection,
} from './camera-connection';
import { ConnectionFields } from './connection-fields';
import { OnlinePorts } from './online-ports';
import { createSetupPayload } from './setup-payload';
import { makeCameraUrl } from './stream-address';
import {
  CAMERA_CONNECTIVITY_TYPES,
  CameraBrand,
  CameraModel,
  CAMERAS,
  toDisplayName,
} from './supported-cameras';

const { OFFLINE, BOTH } = CAMERA_CONNECTIVITY_TYPES;
const { WIFI } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

/** Selects the camera's model and connection, which can be tested. */
@Component({
  selector: 'page-config-camera',
  imports: [
    ActionButton,
    ConnectionFields,
    IonCheckbox,
    IonItem,
    IonList,
    IonListHeader,
    OnlinePorts,
    DataStatusRow,
    Select,
    SetupFrame,
    TranslatePipe,
  ],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'ConfigCameraPage.title' | translate"
      [cancel]="leave"
      [nextLabel]="'common.next' | translate"
      [canContinue]="!!model()"
      (next)="next()"
    >
      <ion-list>
        <ion-list-header>{{ 'ConfigCameraPage.config' | translate }}</ion-list-header>
        <ui-select
          translateLabels
          [label]="'ConfigCameraPage.brand' | translate"
          [choices]="brands"
          [value]="brand()"
          (chosen)="chooseBrand($event)"
        />
        <ui-select
          translateLabels
          [label]="'ConfigCameraPage.model' | translate"
          [choices]="models()"
          [value]="model()"
          [disabled]="!brand()"
          (chosen)="model.set($event)"
        />
      </ion-list>
      @if (model(); as selected) {
        @if (selected.connectivity_type !== types.ONLINE) {
          <cameras-connection-fields [(connection)]="connection" />
          <ui-action-button
            kind="secondary"
            [label]="
              (testedNetwork() === 'lan' ? 'ConfigCameraPage.connecting' : 'ConfigCameraPage.test')
                | translate
            "
            [disabled]="!canTestLan()"
            [busy]="testedNetwork() === 'lan'"
            (click)="test('lan')"
          />
        }
        <cameras-online-ports [isUsed]="isOnline()" [(connection)]="connection">
          @if (selected.connectivity_type === types.BOTH) {
            <ion-item>
              <ion-checkbox
                [checked]="useOnline()"
                (ionChange)="useOnline.set($event.detail.checked)"
                >{{ 'CameraConnection.useOnline' | translate }}</ion-checkbox
              >
            </ion-item>
          }
          @if (isOnline()) {
            @if (devices.value()) {
              <ui-select
                [label]="'ConfigCameraPage.pairedDevice' | translate"
                [choices]="deviceChoices()"
                [value]="pairedDeviceId()"
                (chosen)="pairedDeviceId.set($event)"
              />
            } @else {
              <ui-data-status-row [data]="devices" />
            }
          }
        </cameras-online-ports>
        @if (isOnline()) {
          <ui-action-button
            kind="secondary"
            [label]="
              (testedNetwork() === 'online'
                ? 'ConfigCameraPage.connecting'
                : 'ConfigCameraPage.test'
              ) | translate
            "
            [disabled]="!canTestOnline()"
            [busy]="testedNetwork() === 'online'"
            (click)="test('online')"
          />
        }
      }
    </ui-setup-frame>
  `,
})
export class ConfigCameraPage {
  protected readonly step = new SetupStep();
  private readonly ds = inject(DataService);
  private readonly player = inject(VideoPlayer);
  private readonly say = inject(Say);
  private readonly tcp = inject(Tcp);

  protected readonly types = CAMERA_CONNECTIVITY_TYPES;
  /**
   * The values are the objects of CAMERAS themselves, so chooseBrand can compare brands by
   * identity.
   */
  protected readonly brands = CAMERAS.map((one) => ({
    label: toDisplayName(one.brand),
    value: one,
  }));
  protected readonly brand = signal<CameraBrand | undefined>(undefined);
  protected readonly model = signal<CameraModel | undefined>(undefined);
  protected readonly models = computed(
    () => this.brand()?.models.map((one) => ({ label: toDisplayName(one.name), value: one })) ?? [],
  );
  /**
   * Kept when the brand or model changes, so the user does not have to enter the address and
   * password again.
   */
  protected readonly connection = signal<CameraConnection>(emptyConnection);
  /**
   * Counts only for models that support both kinds of access; for others the model decides.
   */
  protected readonly useOnline = signal(true);
  /**
   * Without a model this is true, but the template and next only use it once a model is selected.
   */
  protected readonly isOnline = computed(() => {
    const type = this.model()?.connectivity_type;
    return type === BOTH ? this.useOnline() : type !== OFFLINE;
  });
  /** `_id` of the device whose public IP address leads to the camera. */
  protected readonly pairedDeviceId = signal<string | undefined>(undefined);
  protected readonly devices = cloudData<RoomsDeviceList>((ok, err) =>
    this.ds.getSboards(this.step.homeId, ok, err, false, 'wubodevice,room'),
  );
  /**
   * Joins the devices in rooms with those outside any room, and keeps only the ones connected by
   * Wi-Fi. Empty until the devices are loaded.
   */
  private readonly wifiDevices = computed(() => {
    const { rooms = [], other_devices = [] } = this.devices.value() ?? {};
    const inRooms = rooms.flatMap(({ room_name, devices }) =>
      devices.map((device) => ({ device, room_name })),
    );
    // The empty room name makes deviceChoices show the device's name alone.
    return [...inRooms, ...other_devices.map((device) => ({ device, room_name: '' }))].filter(
      ({ device }) => device.device_info?.connectivity_type === WIFI,
    );
  });
  protected readonly deviceChoices = computed(() =>
    this.wifiDevices().map(({ device, room_name: room }) => ({
      label: room
        ? this.say.translate('ConfigCameraPage.inRoom', { device: device.device_name, room })
        : device.device_name,
      value: device._id,
    })),
  );

  /**
   * Names the running test, so that only its own button shows progress although both call the same
   * action.
   */
  protected readonly testedNetwork = signal<'lan' | 'online' | undefined>(undefined);
  /**
   * Asks only for filled fields; the ranges are checked in next.
   */
  protected readonly canTestLan = computed(() => hasAddress(this.connection()));
  /**
   * The device supplies the host and the form the port, so a test needs both.
   */
  protected readonly canTestOnline = computed(
    () => !!this.pairedDeviceId() && !!this.connection().onlinePort,
  );

  constructor() {
    this.devices.load();
  }

  protected leave = () =>
    this.step.confirmExit('CreateCameraPage.exitSetup', 'CreateCameraPage.exitSetup2');

  protected chooseBrand(brand: CameraBrand) {
    // Choosing the same brand again must not clear the selected model.
    if (brand === this.brand()) return;
    this.brand.set(brand);
    // The old model belongs to the previous brand. Clearing it also hides the connection fields
    // and disables the next button.
    this.model.set(undefined);
  }

  /**
   * Tries the stream with the values as entered, without validating them first. The result is only
   * reported to the user and not stored.
   */
  protected readonly test = exclusiveAction(async (network: 'lan' | 'online') => {
    if (!this.player.isAvailable) return this.say.alert('common.opps', 'NoPlugin.streams');
    this.testedNetwork.set(network);
    // Turns any failure into false, so the next line is reached in each case and the button does
    // not stay busy.
    const isOpen = await this.playStream(network).catch(() => false);
    this.testedNetwork.set(undefined);
    // The user may have left this step while the test was running, and a message about it would
    // then appear over another page.
    if (!this.step.isOnTop()) return;
    if (isOpen) this.say.alert('common.success', 'ConfigCameraPage.connectionSuccess');
    else this.say.alert('common.opps', 'ConfigCameraPage.connFailed');
  });

  private async playStream(network: 'lan' | 'online'): Promise<boolean> {
    // Taken once, so edits during the wait below do not mix old and new values in one address.
    const connection = this.connection();
    const { port, onlinePort, user, password } = connection;
    const address =
      network === 'lan'
        ? { host: toHost(connection), port }
        : { host: this.findPublicAddress(this.pairedDeviceId()), port: onlinePort };
    // The host is empty if the paired device is not in the list or has no public address. This
    // counts as a failed test.
    if (!address.host) return false;
    // The player alone decides; this only wakes up the connection.
    await undefinedOnTimeout(
      this.tcp.canConnect(address.host, Number(address.port)).catch(() => false),
    );
    // A model is expected here because the test buttons are shown only while one is selected.
    const { protocol } = this.model()!;
    await this.player.play(makeCameraUrl(protocol, address.host, address.port, user, password));
    return true;
  }

  /**
   * Searches the Wi-Fi devices only, the same list from which the user chooses.
   */
  private findPublicAddress = (id?: string) =>
    this.wifiDevices().find(({ device }) => device._id === id)?.device.p_ip ?? '';

  /**
   * Validates the connection, builds the payload and opens the next step. Nothing is sent to the
   * cloud here.
   */
  protected readonly next = exclusiveAction(async () => {
    const brand = this.brand();
    const model = this.model();
    const connection = this.connection();
    if (!brand || !model) return;
    const error = validateConnection(connection);
    // The error is a pair of heading and text, which fits the parameters of alert. The user stays
    // on this step with the entries intact.
    if (error) return this.say.alert(...error);
    // Undefined tells createSetupPayload to leave out the online fields, even if the form still
    // holds an online port from before the user unticked online access.
    const online = this.isOnline() ? { paired_device: this.pairedDeviceId() } : undefined;
    const create_camera_payload = createSetupPayload(brand, model, connection, online);
    // Loaded only now, so the code of the next step is not needed to show this one.
    const { CreateCameraPage } = await import('./create-camera.modal');
    await this.step.openNext(CreateCameraPage, { create_camera_payload });
  });
}
