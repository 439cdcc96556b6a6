/*
 * Draws the page from a RoomState that the component provides itself, so each page instance has
 * its own state, reloaded when the page is entered. Taps on a switch tile become calls to the
 * room's commands, or open a dialog or a remote. Switch tiles are rendered in batches, and the
 * control and device tiles wait until the last batch is in, so that no switch tile is inserted
 * above them. The sensors and the energy card need an online phone and a room that is not empty.
 * The failure text with its retry button appears only while there are no devices to show.
 */
import { airConditionerType } from '../core/infrared/appliance-types';
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { refreshOutline, reorderThreeOutline } from 'ionicons/icons';
import { LiveSwitch } from '../core/devices/live-device';
import { HomeRecords } from '../core/homes/home-records';
import { onPageEnter } from '../core/pages/on-page-enter';
import { LocalService } from '../core/storage/local.service';
import { LightsModals } from '../lights/lights.modals';
import { OnboardingModals } from '../onboarding/onboarding.modals';
import { SensorsModals } from '../sensors/sensors.modals';
import { SwitchesModals } from '../switches/switches.modals';
import { ActionButton } from '../ui/action-button';
import { EmptyState } from '../ui/empty-state';
import { EnergyCard } from '../ui/energy-card';
import { LiveSwitchTile } from '../ui/live-switch-tile';
import { PageHeader } from '../ui/page-header';
import { renderInBatches } from '../ui/render-in-batches';
import { ControlTiles } from './control-tiles';
import { DevicePageTile } from './device-page-tile';
import { remoteOpener } from './remote-opener';
import { RoomSensors } from './room-sensors';
import { RoomState } from './room-state';

/** A room with its sensors, its energy, and a tile for each switch and device. */
@Component({
  selector: 'page-switches-in-room',
  imports: [
    ActionButton,
    ControlTiles,
    DevicePageTile,
    EmptyState,
    EnergyCard,
    IonButton,
    IonContent,
    IonIcon,
    LiveSwitchTile,
    PageHeader,
    RoomSensors,
    TranslatePipe,
  ],
  providers: [RoomState],
  template: `
    <ui-page-header [title]="room.name()" backTo="/app/rooms">
      @if (room.isOnline()) {
        <ion-button
          [attr.aria-label]="'SwitchesInRoomPage.refresh' | translate"
          (click)="room.doRefresh(true, true)"
        >
          <ion-icon
            slot="icon-only"
            aria-hidden="true"
            [class.turn]="room.isRefreshing()"
            [icon]="icons.refreshOutline"
          />
        </ion-button>
        <ion-button
          [attr.aria-label]="'SwitchesInRoomPage.reorder' | translate"
          (click)="reorderList()"
        >
          <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.reorderThreeOutline" />
        </ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (room.isOnline() && !room.isEmpty()) {
        <room-sensors [devices]="room.screenDevices.devices()" [roomId]="room.id()" />
        @if (room.reportsPower() || room.isLoading()) {
          <ui-energy-card
            [title]="'SwitchesInRoomPage.powerConsumption' | translate"
            [data]="room.energy"
            (click)="goToChartDetails()"
          />
        }
      }
      <div class="tiles">
        @for (liveSwitch of renderedSwitches(); track liveSwitch) {
          <ui-live-switch-tile
            [liveSwitch]="liveSwitch"
            [isPhoneOffline]="!room.isOnline()"
            [dotColours]="room.displayColors()"
            [hasRemote]="hasRemote(liveSwitch)"
            (toggled)="room.commands.toggle(liveSwitch, $event)"
            (dimmed)="room.commands.dim(liveSwitch, $event)"
            (settingsTapped)="goToStats(liveSwitch)"
            (colourTapped)="openColorPicker(liveSwitch)"
            (remoteTapped)="goToRemote(liveSwitch)"
          />
        }
        @if (renderedSwitches().length === room.liveSwitches().length) {
          <rooms-control-tiles
            [devices]="room.screenDevices.devices()"
            [commands]="room.commands"
          />
          @for (device of room.devicesWithPage(); track device.wd_id) {
            <rooms-device-page-tile [device]="device" />
          }
        }
        @if (room.isLoading()) {
          @for (tile of [1, 2, 3, 4]; track tile) {
            <div class="tile waiting"></div>
          }
        }
      </div>
      @if (room.switchList.status() === 'failed' && !room.screenDevices.devices().length) {
        <p class="quiet">{{ 'SwitchesInRoomPage.failed' | translate }}</p>
        <ui-action-button
          kind="secondary"
          [label]="'DeviceCommands.retry' | translate"
          (click)="room.switchList.load()"
        />
      } @else if (room.isEmpty()) {
        <ui-empty-state [heading]="'SwitchesInRoomPage.empty' | translate">
          @if (canAddDevices && room.isOnline()) {
            <ui-action-button
              [label]="'SboardListPage.addDevice' | translate"
              (click)="addDevice()"
            />
          }
        </ui-empty-state>
      }
    </ion-content>
  `,
  styles: `
    room-sensors,
    ui-energy-card {
      margin-bottom: 16px;
    }
    .turn {
      animation: turn 0.8s;
    }
    p {
      text-align: center;
    }
  `,
})
export class SwitchesInRoomPage {
  protected readonly room = inject(RoomState);
  /**
   * Has to stay below room, because field initialisers run in order and this one reads it. The
   * template compares its length with that of room.liveSwitches: with 10 of 30 switches rendered,
   * the control and device tiles are held back until both lengths are 30. A room without switches
   * has 0 on both sides, so they need not wait.
   */
  protected readonly renderedSwitches = renderInBatches(this.room.liveSwitches);
  protected readonly icons = { refreshOutline, reorderThreeOutline };

  /**
   * Read once while the page is constructed, so a later change of user does not reach a page that
   * is already open. The button in an empty room also needs an online phone.
   */
  protected readonly canAddDevices = !inject(LocalService).isDemoUser();
  private readonly onboarding = inject(OnboardingModals);
  private readonly records = inject(HomeRecords);
  private readonly switchesModals = inject(SwitchesModals);
  private readonly lightsModals = inject(LightsModals);
  private readonly sensorsModals = inject(SensorsModals);
  /**
   * remoteOpener is called in a field initialiser, where Angular allows inject. The function it
   * returns is kept for taps, which happen outside that context.
   */
  private readonly openRemote = remoteOpener();

  constructor() {
    // Registers the reload for page entry instead of running it here: Ionic can keep a page alive
    // in its stack, and then the constructor does not run again when the user comes back.
    onPageEnter(() => this.room.reload());
  }

  /**
   * A missing record or appliance type counts as empty text, which is not meant to match, so such
   * a tile is passed false. The comparison is exact, including upper and lower case.
   */
  protected hasRemote = (liveSwitch: LiveSwitch) =>
    ['TV', airConditionerType].includes(liveSwitch.record()?.appliance_type ?? '');

  protected goToStats = (liveSwitch: LiveSwitch) => this.switchesModals.openSettings(liveSwitch);

  /**
   * Reads the same field as hasRemote, with the same fallback, so an appliance type added there
   * also arrives here and has to be one that openRemote can handle.
   */
  protected goToRemote(liveSwitch: LiveSwitch) {
    const room = { room_id: this.room.id() };
    void this.openRemote(liveSwitch.record()?.appliance_type ?? '', room);
  }

  /**
   * Opens the colour dialog only while the light's device is online via the broker; otherwise the
   * device goes to explainUnreachable and no dialog opens. The callback toggles without a target
   * value, unlike the tile's toggled event, which passes one.
   */
  protected openColorPicker(light: LiveSwitch) {
    const { commands } = this.room;
    if (light.device.isOnlineViaBroker())
      void this.lightsModals.controlLight(light, () => commands.toggle(light));
    else void commands.explainUnreachable(light.device);
  }

  /** The new device's setup offers this room too; the list is loaded again by itself. */
  protected addDevice = () => void this.onboarding.addDevice(this.records.home());

  /**
   * The keys are read at the moment of the tap, so the statistics get the devices known by then,
   * and an empty list if there are none yet.
   */
  protected goToChartDetails = () =>
    this.sensorsModals.openPowerStats({
      devices: Object.keys(this.room.devicesInfo()),
      scope: 'room',
    });

  protected async reorderList() {
    // nameOf is handed over detached from the room, so it has to work without its own this.
    // screenDevices stays whole because find is called on it below.
    const { switches, nameOf, screenDevices } = this.room;
    // Waits for the dialog, then copies each new index to the device on screen. An entry with
    // device_id 'a', switch_no 2 and switch_index 5 gives switch 2 of device a the index 5; a
    // missing index counts as 0. The optional call skips a device that is no longer found. The
    // result must be iterable, and an empty one changes nothing.
    for (const {
      device_id = '',
      switch_no,
      switch_index = 0,
    } of await this.switchesModals.reorderSwitches(switches(), nameOf))
      screenDevices.find(device_id)?.changeSwitch(switch_no, { switch_index });
  }
}
