/*
 * Shows one device and leads its deletion up to the point where DeviceRemoval takes over. Details
 * and menu entries come from two services that the component provides itself, so they live and end
 * with the page. The triggers that watch the device are loaded on entering and on refresh, only to
 * warn about them in the confirmation. Deleting waits for this list if needed, asks the user and
 * then passes on the device.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { trashOutline } from 'ionicons/icons';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { LoaderService } from '../core/dialogs/loader.service';
import { deviceName } from '../core/utils/devices';
import { Workflow } from '../core/model/workflow';
import { cloudData } from '../core/pages/cloud-data';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { whenLoaded } from '../core/pages/when-loaded';
import { DataService } from '../core/rest/data.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { DeviceMenu } from './device-menu';
import { DeviceRemoval } from './device-removal';
import { DeviceDetailsState } from './device-details-state';

/** Shows a device's details and its settings menu, and deletes the device. */
@Component({
  selector: 'page-switch-board-display',
  imports: [
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    IonSpinner,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  providers: [DeviceMenu, DeviceDetailsState],
  template: `
    <ui-page-header [title]="name()">
      <ion-button class="text" (click)="menu.edit()">{{ 'common.edit' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (state.device()) {
        <ion-list>
          <ion-list-header>{{ 'SwitchBoardDisplayPage.details' | translate }}</ion-list-header>
          @for (row of state.details(); track row.label) {
            <ui-row [label]="row.label | translate" [value]="row.value">
              @if (row.value === undefined) {
                <ion-spinner
                  slot="end"
                  name="dots"
                  [attr.aria-label]="'common.loading' | translate"
                />
              }
            </ui-row>
          }
        </ion-list>
        <ion-list>
          @for (entry of menu.entries(); track entry.name) {
            <ui-row
              opens="page"
              [icon]="entry.icon"
              [label]="entry.name | translate"
              [description]="entry.description | translate"
              (click)="menu.choose(entry)"
            />
          }
        </ion-list>
        <ion-list>
          <ui-row
            opens="action"
            kind="danger"
            [icon]="trashOutline"
            [label]="'SwitchBoardDisplayPage.delete' | translate"
            (click)="deleteSwitchBoard()"
          />
        </ion-list>
      }
    </ion-content>
  `,
})
export class SwitchBoardDisplayPage {
  protected readonly trashOutline = trashOutline;
  protected readonly state = inject(DeviceDetailsState);
  protected readonly menu = inject(DeviceMenu);
  private readonly confirm = confirmDialog();
  private readonly ds = inject(DataService).background;
  private readonly loader = inject(LoaderService);
  private readonly navCtrl = inject(NavService);
  private readonly removal = inject(DeviceRemoval);

  /**
   * Empty while there is no device, when the template shows no lists either.
   */
  protected readonly name = computed(() => {
    const device = this.state.device();
    return device ? deviceName(device) : '';
  });

  /** The triggers that watch the device, loaded before the user may want to delete it. */
  private readonly triggers = cloudData<Workflow[]>((ok, err) =>
    this.ds.getAllWorkflowsOnADevice(this.state.params()?.id ?? '', ok, err),
  );
  /**
   * Must stay below the triggers, as fields are initialized in order and this one takes them as an
   * argument.
   */
  private readonly whenTriggersLoaded = whenLoaded(this.triggers);

  /** The page closes by itself when the device is deleted. */
  protected readonly deleteSwitchBoard = exclusiveAction(async () => {
    // The wait has a time limit, so a slow connection cannot block the deletion.
    if (this.triggers.status() === 'loading')
      await this.loader.during(undefinedOnTimeout(this.whenTriggersLoaded()));
    // Undefined if loading failed or took too long. The question then has no note about triggers,
    // just as for a count of 0, but deleting remains possible.
    const count = this.triggers.value()?.length;
    // The user may have left during the wait, and the question must not appear over another page.
    if (!this.navCtrl.isAt('SwitchBoardDisplayPage')) return;
    const question = {
      head: 'common.areYouSure',
      text: 'SwitchBoardDisplayPage.deleteText',
      notes: count ? ['SwitchBoardDisplayPage.triggers'] : [],
      ok: 'common.delete',
      values: { count },
    };
    // The confirmation comes before the first step of the removal, since schedules are deleted
    // before anything else.
    if (!(await this.confirm(question))) return;
    // Read only after the confirmation, because the record may have changed or disappeared while
    // the dialog was open.
    const device = this.state.device();
    if (device) await this.removal.remove(device);
  });

  constructor() {
    // Shared by entering and refreshing, so both follow the same check and order.
    const loadTriggers = () => {
      // After a restart the page closes itself.
      if (!this.state.params()) return;
      // Triggers can be added or removed between visits, so the list is fetched anew each time
      // instead of being kept.
      this.triggers.reset();
      this.triggers.load();
    };
    // Entering also covers the return from a page opened above this one, which the constructor
    // alone would miss.
    onPageEnter(loadTriggers);
    onRefreshDue(loadTriggers);
  }
}
