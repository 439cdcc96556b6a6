/*
 * Collects the details of a new appliance in two steps, first its type and then its room, blaster
 * and name, and passes them to `ConfigureRemotePage` without saving anything itself. The choices
 * are held in signals that the template shows and `testConnection` reads. The page moves on only
 * after the blaster has proved reachable. A change of blaster goes through `setBlaster`, which
 * first cancels a running test, so that its result cannot lead on with a device that is no longer
 * chosen.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { reachabilityTest } from '../../core/devices/reachability-test';
import { Say } from '../../core/dialogs/say.service';
import { homeRecords } from '../../core/homes/home-records';
import { leaveWhenHomeChanges } from '../../core/homes/leave-when-home-changes';
import { UserDevice } from '../../core/model/device';
import { Room } from '../../core/model/home';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { NavService } from '../../core/pages/nav.service';
import { pageParams } from '../../core/pages/page-params';
import { ActionButton } from '../../ui/action-button';
import { ChoiceTile } from '../../ui/choice-tile';
import { Field } from '../../ui/field';
import { PageHeader } from '../../ui/page-header';
import { pickRoom } from '../../ui/prompts/pick-room';
import { Row } from '../../ui/row';
import { listBlasters, groupDevicesByRoom } from './blasters';
import { REMOTE_TYPES } from './remote-types';
import { RemotesModals } from '../remotes.modals';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** Keeps the setup in the tab of remotes. */
    CreateIrAppPage: { remotes_tab?: boolean };
  }
}

/** Adds an appliance: asks for its type, room, blaster and name. */
@Component({
  selector: 'page-create-ir-app',
  imports: [
    ActionButton,
    ChoiceTile,
    Field,
    IonContent,
    IonFooter,
    IonList,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'CreateIrAppPage.title' | translate" />
    <ion-content class="narrow">
      @if (step() === 1) {
        <h2 class="section-heading">{{ 'CreateIrAppPage.selectType' | translate }}</h2>
        <div class="types">
          @for (option of types; track option.value) {
            <button [uiChoiceTile]="option.value === type()" (click)="type.set(option.value)">
              <i aria-hidden="true" [class]="'flaticon-' + option.icon"></i>
              {{ option.name | translate }}
            </button>
          }
        </div>
      } @else {
        <ion-list>
          <ui-row
            opens="action"
            [label]="'CreateIrAppPage.room' | translate"
            [value]="room()?.name ?? ('common.select' | translate)"
            (click)="chooseRoom()"
          />
          <ui-row
            opens="action"
            [label]="'CreateIrAppPage.device' | translate"
            [value]="blaster()?.device_name ?? ('common.select' | translate)"
            (click)="openDeviceList()"
          />
          <ui-field
            autocapitalize="words"
            enterKeyHint="done"
            [label]="'CreateIrAppPage.name' | translate"
            [(value)]="name"
          />
        </ion-list>
      }
    </ion-content>
    <ion-footer>
      @if (step() === 1) {
        <ui-action-button
          [label]="'common.next' | translate"
          [disabled]="!type()"
          (click)="step.set(2)"
        />
      } @else {
        <p class="quiet" role="status">
          @if (connectionTest.busy()) {
            {{ 'CreateIrAppPage.trying' | translate }}
          }
        </p>
        <ui-action-button
          [label]="'common.next' | translate"
          [busy]="connectionTest.busy()"
          (click)="testConnection()"
        />
      }
    </ion-footer>
  `,
  styleUrl: './create-ir-app.scss',
})
export class CreateIrAppPage {
  private readonly params = pageParams('CreateIrAppPage');
  private readonly records = homeRecords(['devices', 'remotes'], 60_000);
  /**
   * Read once, which is enough because the page is left when the home changes.
   */
  private readonly home = this.records.home();
  /**
   * Until the devices have loaded, this is a single empty group without a room, so the code that
   * uses it needs no check for missing data.
   */
  private readonly devicesByRoom = computed(() =>
    groupDevicesByRoom(this.records.devices.value() ?? {}),
  );
  protected readonly types = REMOTE_TYPES;
  /**
   * Goes from 1 to 2 once a type is chosen; nothing on this page sets it back.
   */
  protected readonly step = signal<1 | 2>(1);
  protected readonly type = signal('');
  protected readonly room = signal<Room | undefined>(undefined);
  protected readonly blaster = signal<UserDevice | undefined>(undefined);
  protected readonly name = signal('');
  protected readonly connectionTest = reachabilityTest();
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly pickRoom = pickRoom(this.home);

  constructor() {
    // Rooms and blasters belong to one home.
    leaveWhenHomeChanges('CreateIrAppPage', this.params);
    // Withdraws the chosen blaster and tells the user when its record disappears from the home
    // while this page is open.
    effect(() => {
      const blaster = this.blaster();
      if (!blaster || !this.records.isGone('devices', blaster._id)) return;
      // Keeps whatever these calls read from becoming a dependency of the effect. Clearing the
      // blaster runs the effect once more, and that run ends at the check above.
      untracked(() => {
        this.setBlaster(undefined);
        this.say.gone('Gone.device');
      });
    });
  }

  /**
   * Closing the prompt without a room keeps the earlier choices. A room that is among the device
   * groups clears the blaster, even if the same room is picked again.
   */
  protected readonly chooseRoom = exclusiveAction(async () => {
    const room = await this.pickRoom();
    if (!room) return;
    this.room.set(room);
    // The blaster is kept if the room is new and has no devices yet.
    if (this.devicesByRoom().some(({ room_id }) => room_id === room._id))
      this.setBlaster(undefined);
  });

  /**
   * Offers the blasters of the chosen room first; before a room is chosen, they form one group.
   * Closing the list without a choice keeps the current blaster.
   */
  protected async openDeviceList() {
    const groups = listBlasters(this.room()?._id, this.devicesByRoom());
    const device = await this.modals.chooseDevice(groups, this.blaster()?._id);
    if (device) this.setBlaster(device);
  }

  /**
   * The only place that writes `blaster`. Setting the signal elsewhere would leave a test of the
   * former device running.
   */
  private setBlaster(blaster: UserDevice | undefined) {
    this.connectionTest.cancel();
    this.blaster.set(blaster);
  }

  /** Codesets can only be tried out if the blaster is reachable. */
  protected testConnection() {
    // The values are taken at the time of the press, and the callback uses these even if the name
    // is edited while the test runs.
    const room = this.room();
    const blaster = this.blaster();
    const name = this.name();
    // An empty name counts as missing, just like a room or blaster that was not chosen, and no
    // test is started.
    if (!room || !blaster || !name)
      return this.say.alert('CreateIrAppPage.fillDetails', 'CreateIrAppPage.fillDetailsText');
    // An unreachable blaster leads to an alert with its name. The page and its choices stay, so
    // the user can try again or pick another one.
    this.connectionTest.start(blaster.wd_id, blaster.device_info, (isReachable) => {
      if (isReachable) return this.goToConfigure(room, blaster, name);
      const { device_name: device } = blaster;
      this.say.alert('CreateIrAppPage.unreachable', 'CreateIrAppPage.unreachableText', { device });
    });
  }

  /**
   * Passes on both ids of the blaster: `ud` is that of its record, and `device` is its `wd_id`.
   * The type is read from its signal, as it was settled in the first step.
   */
  private goToConfigure({ _id: room_id }: Room, blaster: UserDevice, name: string) {
    const { remotes_tab = false } = this.params()!;
    const { _id: ud, wd_id: device } = blaster;
    const newAppliance = { name, type: this.type(), home_id: this.home, room_id, ud, device };
    // The setup stays in the tab of remotes by using the page name with `_X`. The flag is passed
    // on as well, since the next page makes the same distinction.
    const page = remotes_tab ? 'ConfigureRemotePage_X' : 'ConfigureRemotePage';
    void this.navCtrl.push(page, { newAppliance, remotes_tab });
  }
}
