/*
 * Shows the groups of the current home and switches in place between the list and a form for
 * adding or editing one. A tap on a group opens its controls with those members that can still be
 * found among the home's devices; these are kept up to date from the device records by an effect.
 * Entering the page and due refreshes run the same reload, which also notices a change of home and
 * then drops whatever was open. Closing the form leads back to the list and loads the groups
 * again.
 */
import { Component, effect, inject, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { toggleOutline } from 'ionicons/icons';
import { screenDevices } from '../core/devices/screen-devices';
import { devicesOfHome } from '../core/devices/listed-device';
import { stripCachePrefix } from '../core/utils/record-ids';
import { homeRecords } from '../core/homes/home-records';
import { GroupControl } from '../core/model/device';
import { onNotFound, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { EditGrid } from '../ui/edit-grid';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { GroupForm } from './group-form';
import { lightGroups } from './light-groups';
import { LightsModals } from './lights.modals';

/**
 * The keys are also the page's modes, so a new mode needs a title here. The template shows the
 * form for each mode other than 'list'.
 */
const titles = {
  list: 'GroupControlPage.title',
  add: 'GroupControlPage.newTitle',
  edit: 'GroupControlPage.editTitle',
};

/** Lists the home's groups of lights and switches; creates, edits and deletes them. */
@Component({
  selector: 'app-group-control',
  imports: [
    ActionButton,
    EditGrid,
    GroupForm,
    IonContent,
    IonIcon,
    IonList,
    PageHeader,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="titles[mode()] | translate" backTo="/app/rooms" />
    <ion-content class="narrow">
      @if (mode() === 'list') {
        <div class="welcome">
          <i class="flaticon-Lights lit"></i><i class="flaticon-Lights lit"></i>
          <h2>{{ 'GroupControlPage.welcome' | translate }}</h2>
          <p class="quiet">{{ 'GroupControlPage.desc' | translate }}</p>
        </div>
        <ui-action-button
          [label]="'+ ' + ('GroupControlPage.create' | translate)"
          (click)="mode.set('add')"
        />
        @if (groups.value()?.length) {
          <ui-edit-grid
            [hasEditButtons]="true"
            [title]="'GroupControlPage.groupControls' | translate"
            [items]="groups.value()!"
            [editing]="isEditing()"
            (editToggled)="isEditing.set(!isEditing())"
            (itemTapped)="openGroup($event)"
            (editTapped)="editGroup($event)"
            (removeTapped)="deleteGroup($event)"
          >
            <ng-template let-group>
              @switch (group.group_type) {
                @case ('color') {
                  <i class="glyph rainbow"></i>
                }
                @case ('regulator') {
                  <i class="glyph turning"></i>
                }
                @default {
                  <ion-icon aria-hidden="true" [icon]="toggle" />
                }
              }
            </ng-template>
          </ui-edit-grid>
        } @else if (groups.status() !== 'loaded') {
          <ion-list><ui-data-status-row [data]="groups" /></ion-list>
        }
      } @else {
        <lights-group-form
          [group]="editedGroup()"
          [kind]="editedGroup()?.group_type ?? newGroupKind()"
          (kindChange)="editedGroup() || newGroupKind.set($event)"
          (saved)="closeForm(true)"
          (cancelled)="closeForm(false)"
        />
      }
    </ion-content>
  `,
  styles: `
    .welcome {
      padding: var(--space-6) 0 var(--space-2);
      text-align: center;
    }
    .welcome i {
      margin: 0 6px;
      font-size: 56px;
      color: var(--surface-lit);
    }
    h2 {
      margin: var(--space-4) 0 var(--space-1);
      font: var(--type-page);
    }
    p {
      margin: 0;
    }
    ui-edit-grid {
      --cell: 104px;
    }
    ui-edit-grid i,
    ui-edit-grid ion-icon {
      font-size: 28px;
      color: var(--text-quiet);
    }
    .rainbow {
      --glyph: var(--glyph-bulbs);
      background: linear-gradient(90deg, #ff7d72, #eadcc2, #7fbf7f, #3aa0e0);
    }
    .turning {
      --glyph: var(--glyph-fan);
      animation: turn 6s linear infinite;
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .turning {
        animation: none;
      }
    }
  `,
})
export class GroupControlPage {
  protected readonly titles = titles;
  protected readonly mode = signal<keyof typeof titles>('list');
  /**
   * The grid's edit mode, in which a tap no longer opens a group. It is separate from the mode
   * 'edit', which shows the form.
   */
  protected readonly isEditing = signal(false);
  /**
   * Set only while an existing group is in the form. The template relies on this: without a group,
   * a change of kind is remembered for the next new one; with a group, it is not.
   */
  protected readonly editedGroup = signal<GroupControl | undefined>(undefined);
  /** Kind of the last new group, preselected for the next one. */
  protected readonly newGroupKind = signal<GroupControl['group_type'] | undefined>(undefined);
  protected readonly toggle = toggleOutline;

  private readonly ds = inject(DataService);
  private readonly lights = inject(LightsModals);
  private readonly records = homeRecords(['devices'], 60_000);
  private readonly screen = screenDevices('groups');
  private readonly deleting = exclusiveRequest();
  protected readonly groups = lightGroups();

  constructor() {
    // Hands the devices to the screen each time the records deliver a list; until the first one
    // arrives, there is nothing to pass on. Without untracked, signals read inside the call would
    // become dependencies and could run the effect again.
    effect(() => {
      const list = this.records.devices.value();
      if (list) untracked(() => this.screen.set(devicesOfHome(list)));
    });
    // The home that the page last showed. A plain variable is enough, since only reload compares
    // it.
    let home = this.records.home();
    const reload = () => {
      // After a change of home, the old groups and an open form belong to the wrong home. The list
      // is reset before closeForm, which itself starts the new load, so no second call is needed
      // here.
      if (home !== this.records.home()) {
        home = this.records.home();
        this.groups.reset();
        this.closeForm(true);
      } else this.groups.load();
    };
    onPageEnter(reload);
    onRefreshDue(reload);
  }

  protected async openGroup(group: GroupControl) {
    // In edit mode the grid's own edit and remove buttons act on groups.
    if (this.isEditing()) return;
    // A function, not a value, so that the controls can ask again while they are open and notice
    // that the group has disappeared.
    const isGone = () => this.groups.isGone(group._id);
    await this.lights.controlGroup(group, this.membersOf(group), isGone);
    // The group's moods may have changed.
    this.groups.load();
  }

  /** The members that are still in the home. */
  private membersOf({ devices }: GroupControl) {
    // Returning an empty array drops a member whose device or switch is not found: a group of
    // three with one device gone gives two members. The order of the group is kept.
    return devices.flatMap(({ ud_id, switch_appliance }) => {
      const device = this.screen.devices().find(({ listed }) => listed().recordId === ud_id);
      // The prefix is stripped on both sides, so ids match whether or not either of them carries
      // it.
      const output = device
        ?.listed()
        .switches.find(({ _id }) => stripCachePrefix(_id) === stripCachePrefix(switch_appliance));
      return (output && device?.switchAt(output.switch_no)) ?? [];
    });
  }

  /**
   * The group has to be known before the form is shown, as the form takes its kind from it.
   */
  protected editGroup(group: GroupControl) {
    this.editedGroup.set(group);
    this.mode.set('edit');
  }

  protected deleteGroup(group: GroupControl) {
    // Shared by two outcomes: the deletion succeeded, or the group was not found, for instance
    // because another phone had deleted it. Either way it is gone, so the second case is not
    // treated as a failure. Edit mode ends too.
    const removeGroup = () => {
      this.groups.change(group._id);
      this.isEditing.set(false);
    };
    this.deleting.send(
      (ok: Ok<unknown>, err) =>
        this.ds.postDeleteGroupControlGroup({ group_control_id: group._id }, ok, err),
      removeGroup,
      onNotFound(removeGroup),
    );
  }

  /**
   * Also called with true when the home changes, to end edit mode. After a cancel, edit mode stays
   * on, so the user returns to the grid as it was.
   */
  protected closeForm(saved: boolean) {
    this.mode.set('list');
    this.editedGroup.set(undefined);
    if (saved) this.isEditing.set(false);
    // Loads after a cancel as well, so the list also picks up changes made elsewhere while the
    // form was open.
    this.groups.load();
  }
}
