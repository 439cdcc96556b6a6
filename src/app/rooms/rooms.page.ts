/*
 * Lays out the rooms tab and connects its tiles to the code that acts on them. RoomsState is
 * provided by this component, so it is created with the page and supplies the signals the template
 * reads. Entering the page calls its load, which fills those signals from cache and cloud. Tile
 * outputs go either to room and switch commands or to the small navigation methods here. The page
 * itself holds only the LAN preference and the camera being opened.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudOfflineOutline, cloudOutline, menuOutline, videocamOutline } from 'ionicons/icons';
import { CamerasModals } from '../cameras/cameras.modals';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { cameraId } from '../core/utils/record-ids';
import { Camera } from '../core/model/camera';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { LocalService } from '../core/storage/local.service';
import { NotificationsModals } from '../notifications/notifications.modals';
import { SwitchesModals } from '../switches/switches.modals';
import { ActionButton } from '../ui/action-button';
import { FloatingButton } from '../ui/floating-button';
import { DeviceTile } from '../ui/device-tile';
import { GoOnlineButton, manualReconnect } from '../ui/go-online-button';
import { LiveSwitchTile } from '../ui/live-switch-tile';
import { NotificationBell } from '../ui/notification-bell';
import { PageHeader } from '../ui/page-header';
import { LiveRoom } from './live-room';
import { NoSwitches } from './no-switches';
import { ControlTiles } from './control-tiles';
import { DevicePageTile } from './device-page-tile';
import { roomCommands } from './room-commands';
import { RoomTile } from './room-tile';
import { SensorHubTile } from './sensor-hub-tile';
import { RoomsState } from './rooms-state';

/** The home's rooms and, below them, its devices without a room. */
@Component({
  selector: 'page-rooms',
  imports: [
    ActionButton,
    ControlTiles,
    DevicePageTile,
    DeviceTile,
    FloatingButton,
    GoOnlineButton,
    IonButton,
    IonContent,
    IonIcon,
    LiveSwitchTile,
    NoSwitches,
    NotificationBell,
    PageHeader,
    RoomTile,
    SensorHubTile,
    TranslatePipe,
  ],
  providers: [RoomsState],
  template: `
    <ui-page-header [title]="'RoomsPage.title' | translate" [isTabRoot]="true" [back]="false">
      <div class="keys">
        @if (state.isOnline()) {
          <ion-button
            role="switch"
            [attr.aria-checked]="prefersLan()"
            [attr.aria-label]="'RoomsPage.useLan' | translate"
            (click)="setOfflineModeOverride()"
          >
            <ion-icon
              slot="icon-only"
              aria-hidden="true"
              [class.chosen]="prefersLan()"
              [icon]="prefersLan() ? icons.cloudOutline : icons.cloudOfflineOutline"
            />
          </ion-button>
          <ion-button
            [class.hidden]="!state.rooms().length"
            [attr.aria-label]="'SwtichesReorderListPage.rooms' | translate"
            (click)="reorderList()"
          >
            <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.menuOutline" />
          </ion-button>
          <ui-notification-bell
            [label]="'RoomsPage.notifications' | translate"
            [count]="notifications.unseenCount()"
            (click)="notifications.openNotifications()"
          />
        } @else {
          <ui-go-online />
        }
      </div>
    </ui-page-header>
    <ion-content>
      <div class="tiles">
        @for (room of state.rooms(); track room) {
          <rooms-room-tile
            [room]="room"
            [isOffline]="!state.isOnline()"
            (opened)="goToSwitchesinTheRoom(room)"
            (lockToggled)="roomCommands.lock(room, $event)"
            (turnOffTapped)="roomCommands.turnOff(room)"
          />
        }
        @for (device of state.devicesWithPage(); track device.wd_id) {
          <rooms-device-page-tile [device]="device" />
        }
        <rooms-control-tiles [devices]="state.controls()" [commands]="state.commands" />
        @for (device of state.sensorHubs(); track device) {
          <rooms-sensor-hub-tile [device]="device" />
        }
        @for (camera of state.cameras(); track idOf(camera)) {
          <ui-device-tile
            [name]="camera.name"
            [icon]="icons.videocamOutline"
            [busy]="openingCameraId() === idOf(camera)"
            (opened)="goToCamera(camera)"
          />
        }
        @if (state.roomList.status() === 'loading') {
          @for (tile of [1, 2, 3, 4, 5, 6]; track tile) {
            <div class="tile waiting"></div>
          }
        }
      </div>
      <div class="devices tiles">
        @for (liveSwitch of state.switches(); track liveSwitch) {
          <ui-live-switch-tile
            [liveSwitch]="liveSwitch"
            [isPhoneOffline]="!state.isOnline()"
            (toggled)="state.commands.toggle(liveSwitch, $event)"
            (dimmed)="state.commands.dim(liveSwitch, $event)"
            (colourTapped)="state.commands.toggle(liveSwitch)"
            (settingsTapped)="switchesModals.openSettings(liveSwitch)"
          />
        }
      </div>
      @if (state.roomList.status() === 'failed') {
        <p class="quiet">{{ 'RoomsPage.failed' | translate }}</p>
        <ui-action-button
          kind="secondary"
          [label]="'DeviceCommands.retry' | translate"
          (click)="state.isOnline() ? state.load() : cloud.start()"
        />
      } @else if (state.isEmpty() && state.isOnline()) {
        <rooms-no-switches (settingsTapped)="goToSettings()" />
      }
      @if (state.isOnline() && state.groupableSwitches().length > 1) {
        <ui-floating-button
          slot="fixed"
          glyph="var(--glyph-bulbs)"
          [label]="'RoomsPage.groupControl' | translate"
          (click)="goToGroupControl()"
        />
      }
    </ion-content>
  `,
  styles: `
    /* Fixed, so that nothing moves when the cloud turns out to be unreachable. */
    .keys {
      display: flex;
      justify-content: end;
      min-width: 144px;
    }
    .hidden {
      visibility: hidden;
    }
    .chosen {
      color: var(--text-link);
    }
    .devices {
      margin-top: 16px;
    }
    p {
      text-align: center;
    }
  `,
})
export class RoomsPage {
  /**
   * Has to stay above roomCommands: field initializers run in order, and the next one already
   * reads state.load.
   */
  protected readonly state = inject(RoomsState);
  /**
   * load can be passed on bare, here and in the constructor, because RoomsState defines it as an
   * arrow function. As an ordinary method it would lose its `this`.
   */
  protected readonly roomCommands = roomCommands(this.state.load);
  /**
   * A template can reach only members of its class, so the imported icons are collected here.
   */
  protected readonly icons = { cloudOfflineOutline, cloudOutline, menuOutline, videocamOutline };
  /**
   * The template compares this id with openingCameraId, which goToCamera sets using the same
   * function. Both must keep using one function, or the busy mark would not find its tile.
   */
  protected readonly idOf = cameraId;

  /**
   * Needed by the initializer of prefersLan, so it must be declared before it.
   */
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  protected readonly switchesModals = inject(SwitchesModals);
  private readonly camerasModals = inject(CamerasModals);
  /**
   * RoomsState gets the same instance, as this page does not provide its own. Its load asks for
   * the unseen count while online, and the bell in the header reads unseenCount.
   */
  protected readonly notifications = inject(NotificationsModals);
  private readonly confirm = confirmDialog();
  private readonly say = inject(Say);

  /**
   * Used by the retry button after a failed load: offline it calls start() here, online it calls
   * state.load().
   */
  protected readonly cloud = manualReconnect();
  /**
   * A copy of the stored setting, read once when the page is created. It is a signal so that the
   * header follows it; setOfflineModeOverride writes both together.
   */
  protected readonly prefersLan = signal(this.local.getUseOfflineMode());
  /** Id of the camera whose stream is being opened. */
  protected readonly openingCameraId = signal<string | undefined>(undefined);

  constructor() {
    // Loading on entry also covers a change of home: load compares the current home with the one
    // it last loaded and clears the old rooms first if they differ.
    onPageEnter(this.state.load);
  }

  /**
   * Hands over just the id and name, not the LiveRoom. They are read at the moment of the tap, so
   * a renamed room opens under its present name.
   */
  protected goToSwitchesinTheRoom(room: LiveRoom) {
    const { room_id, room_name } = room.record();
    void this.navCtrl.push('SwitchesInRoomPage', { room_id, room_name });
  }

  protected async goToCamera(camera: Camera) {
    // One camera is opened at a time. While this id is set, taps on the other camera tiles are
    // ignored as well.
    if (this.openingCameraId()) return;
    // Set before the await, so a quick second tap already finds it.
    this.openingCameraId.set(cameraId(camera));
    await this.camerasModals.goToCamera(camera);
    // Ends the busy mark on the tile and lets the next tap through.
    this.openingCameraId.set(undefined);
  }

  /**
   * Its button appears only online and with at least two groupable switches.
   */
  protected goToGroupControl = () => void this.navCtrl.push('GroupControlPage');

  protected goToSettings = () => void this.navCtrl.navigateRoot('ProfilePage');

  /**
   * The dialog gets plain copies of the current records in the order shown, and its answer goes to
   * applyOrder, which matches rooms by room_id. If A has index 0 and B has 1, and the answer gives
   * A 1 and B 0, both records are updated and the list becomes B, A. Rooms that the answer leaves
   * out keep their index. The LiveRoom objects stay the same, so the tiles move and are not
   * rebuilt.
   */
  protected async reorderList() {
    this.state.applyOrder(
      await this.switchesModals.reorderRooms(this.state.rooms().map(({ record }) => record())),
    );
  }

  /**
   * Switches the preference over. Turning it off happens at once with a toast, while turning it on
   * first needs a confirmation.
   */
  protected async setOfflineModeOverride() {
    // Storage and signal change together, so the button in the header agrees with what is stored.
    const setPrefersLan = (prefersLan: boolean) => {
      this.local.setUseOfflineMode(prefersLan);
      this.prefersLan.set(prefersLan);
    };
    if (this.prefersLan()) {
      setPrefersLan(false);
      return this.say.toast('RoomsPage.offlineModeDisabled');
    }
    // Nothing has changed yet while the dialog is open, so declining needs no undo and the header
    // button stays as it was.
    const isConfirmed = await this.confirm({
      head: 'RoomsPage.goToOfflineModeOverride',
      text: 'RoomsPage.goToOfflineModeOverrideDesc',
      ok: 'common.okay',
    });
    if (isConfirmed) setPrefersLan(true);
  }
}
