import { airConditionerType } from '../core/infrared/appliance-types';
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { reorderThreeOutline, refreshOutline, thermometerOutline } from 'ionicons/icons';
import { LiveDevice, LiveSwitch } from '../core/devices/live-device';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-entry';
import { LightsModals } from '../lights/lights.modals';
import { SensorsModals } from '../sensors/sensors.modals';
import { SwitchesModals } from '../switches/switches.modals';
import { ActionButton } from '../ui/action-button';
import { DeviceTile } from '../ui/device-tile';
import { EnergyCard } from '../ui/energy-card';
import { LiveSwitchTile } from '../ui/live-switch-tile';
import { PageHeader } from '../ui/page-header';
import { renderInBatches } from '../ui/render-in-batches';
import { CurtainTile } from './curtain-tile';
import { OwnScreenTile } from './device-page-tile';
import { remoteOpener } from './remote-opener';
import { RoomSensors } from './room-sensors';
import { RoomState } from './room-state';

/** One room: its sensors, its energy and a tile for each switch and device in it. */
@Component({
  selector: 'page-switches-in-room',
  imports: [
    ActionButton,
    CurtainTile,
    DeviceTile,
    EnergyCard,
    IonButton,
    IonContent,
    IonIcon,
    LiveSwitchTile,
    OwnScreenTile,
    PageHeader,
    RoomSensors,
    TranslatePipe,
  ],
  providers: [RoomState],
  template: `
    <ui-page-header [title]="room.name()" backTo="/app/rooms">
      @if (room.online()) {
        <ion-button
          [attr.aria-label]="'SwitchesInRoomPage.refresh' | translate"
          (click)="room.doRefresh(true, true)"
        >
          <ion-icon
            slot="icon-only"
            aria-hidden="true"
            [class.turn]="room.refreshing()"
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
      @if (room.online()) {
        <room-sensors [devices]="room.feed.devices()" [room]="room.id()" />
        @if (room.reportsPower() || room.isLoading()) {
          <ui-energy-card
            [title]="'SwitchesInRoomPage.powerConsumption' | translate"
            [data]="room.energy"
            (click)="goToChartDetails()"
          />
        }
      }
      <div class="tiles">
        @for (tile of tiles(); track tile) {
          <ui-live-switch-tile
            [tile]="tile"
            [isPhoneOffline]="!room.online()"
            [dotColours]="room.displayColors()"
            [hasRemote]="hasRemote(tile)"
            (toggled)="room.road.turn(tile, $event)"
            (dimmed)="room.road.dim(tile, $event)"
            (settingsTapped)="goToStats(tile)"
            (colourTapped)="openColorPicker(tile)"
            (remoteTapped)="goToRemote(tile)"
          />
        }
        @if (tiles().length === room.tiles().length) {
          @for (curtain of room.curtains(); track curtain) {
            <room-curtain-tile
              [curtain]="curtain"
              (move)="room.road.move(curtain, $event.to, $event.position)"
              (schedules)="goToSchedules(curtain)"
            />
          }
          @for (thermostat of room.thermostats(); track thermostat) {
            <ui-device-tile
              [name]="thermostat.about().name"
              [typeName]="'SwitchesInRoomPage.thermostat' | translate"
              [icon]="icons.thermometerOutline"
              [isReachable]="thermostat.reachable()"
              (opened)="goToThermostat(thermostat)"
            />
          }
          @for (device of room.ownScreens(); track device.wd_id) {
            <rooms-own-screen-tile [device]="device" />
          }
        }
        @if (room.isLoading()) {
          @for (tile of [1, 2, 3, 4]; track tile) {
            <div class="tile waiting"></div>
          }
        }
      </div>
      @if (room.list.status() === 'failed' && !room.feed.devices().length) {
        <p class="quiet">{{ 'SwitchesInRoomPage.failed' | translate }}</p>
        <ui-action-button
          kind="other"
          [label]="'CommandRoad.retry' | translate"
          (click)="room.list.load()"
        />
      } @else if (room.isEmpty()) {
        <p class="quiet">{{ 'SwitchesInRoomPage.empty' | translate }}</p>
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
  protected readonly tiles = renderInBatches(this.room.tiles);
  protected readonly icons = { refreshOutline, reorderThreeOutline, thermometerOutline };

  private readonly navCtrl = inject(NavService);
  private readonly modals = inject(SwitchesModals);
  private readonly lights = inject(LightsModals);
  private readonly sensors = inject(SensorsModals);
  private readonly openRemote = remoteOpener();

  constructor() {
    onPageEnter(() => this.room.enter());
  }

  protected hasRemote = (tile: LiveSwitch) =>
    ['TV', airConditionerType].includes(tile.record()?.appliance_type ?? '');

  protected goToStats = (tile: LiveSwitch) => this.modals.openSettings(tile);

  protected goToRemote(tile: LiveSwitch) {
    const room = { room_id: this.room.id() };
    void this.openRemote(tile.record()?.appliance_type ?? '', room);
  }

  protected openColorPicker(light: LiveSwitch) {
    const { road } = this.room;
    if (light.device.heard()) void this.lights.pickColour(light, () => road.turn(light));
    else void road.explainUnreachable(light.device);
  }

  protected goToThermostat(thermostat: LiveDevice) {
    const { recordId: id } = thermostat.about();
    if (thermostat.heard()) void this.navCtrl.push('ThermostatPage', { id });
    else void this.room.road.explainUnreachable(thermostat);
  }

  protected goToSchedules = (curtain: LiveDevice) =>
    void this.navCtrl.push('DisplaySchedulePage', { switch: recordOf(curtain), type: 'curtain' });

  protected goToChartDetails = () =>
    this.sensors.openPowerStats({ devices: Object.keys(this.room.devicesInfo()), scope: 'room' });

  protected async reorderList() {
    const { switches, nameOf, feed } = this.room;
    for (const { device_id = '', switch_no, switch_index = 0 } of await this.modals.reorderSwitches(
      switches(),
      nameOf,
    ))
      feed.device(device_id)?.changeSwitch(switch_no, { switch_index });
  }
}

/** A device as the other screens know it. */
const recordOf = ({ id, about }: LiveDevice) => {
  const { recordId: UDid, info } = about();
  return { ...info, device_id: id, UDid };
};
