/*
 * Collects the fields and room of a new workflow group, creates it in the cloud and moves on to
 * the page for its triggers. The draft and the chosen room are separate signals, and both must be
 * filled before the form can be sent. After success the group is added to the shared list, and a
 * flag makes this page close itself when the user comes back to it.
 */
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../core/records/create-once';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { leaveWhenHomeChanges } from '../core/homes/leave-when-home-changes';
import { Room } from '../core/model/home';
import { WorkflowGroup } from '../core/model/workflow';
import { pageVisibility } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { FormPage } from '../ui/form-page';
import { DataStatusRow } from '../ui/data-status-row';
import { Select } from '../ui/select';
import {
  GroupFields,
  GroupDraft,
  isGroupComplete,
  emptyGroupDraft,
  toGroupRecord,
} from './group-fields';

/** Creates a workflow group and continues with its first trigger. */
@Component({
  selector: 'page-create-workflow',
  imports: [FormPage, GroupFields, DataStatusRow, Select, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'CreateWorkflowPage.title' | translate"
      [ariaLabel]="'CreateWorkflowPage.wNew' | translate"
      [submitLabel]="'common.next' | translate"
      [canSubmit]="!!room() && isComplete(draft())"
      [busy]="creation.busy()"
      (submitted)="goToConfigWorkflow()"
    >
      <workflows-group-fields [draft]="draft()" (changed)="change($event)">
        @if (rooms.value(); as list) {
          <ui-select
            [label]="'CreateWorkflowPage.room' | translate"
            [placeholder]="'common.select' | translate"
            [choices]="roomChoices(list)"
            [disabled]="!list.length"
            [value]="room()"
            (chosen)="room.set($event)"
          />
        } @else {
          <ui-data-status-row [data]="rooms" />
        }
      </workflows-group-fields>
    </ui-form-page>
  `,
})
export class CreateWorkflowPage {
  protected readonly draft = signal(emptyGroupDraft);
  /**
   * Builds a new object for each change. This leaves the shared `emptyGroupDraft` untouched, and
   * the signal notifies its readers because the reference differs.
   */
  protected readonly change = (changes: Partial<GroupDraft>) =>
    this.draft.update((draft) => ({ ...draft, ...changes }));
  /**
   * Holds the whole room, not just its id, because the request needs the id and the local record
   * needs the room.
   */
  protected readonly room = signal<Room | undefined>(undefined);
  /**
   * Made a member because a template can't reach imported functions directly.
   */
  protected readonly isComplete = isGroupComplete;
  protected readonly roomChoices = (rooms: Room[]) =>
    rooms.map((room) => ({ label: room.name, value: room }));
  private readonly ds = inject(DataService);
  private readonly groups = inject(WorkflowGroups).list;
  private readonly navCtrl = inject(NavService);
  /** Fixed: the current home may change while the page is open. */
  private readonly homeId = inject(LocalService).getCurrentHome() ?? '';
  protected readonly creation = createOnce<WorkflowGroup>(this.groups.value, (cloud, ok, err) =>
    cloud.getAllWorkflowGroups(this.homeId, ok, err),
  );
  private readonly isShown = pageVisibility('CreateWorkflowPage');
  private isCreated = false;

  /**
   * If the fixed home isn't among the answer, the result is an empty list, which disables the room
   * selection.
   */
  protected readonly rooms = cloudData<Room[]>((ok, err) =>
    this.ds.getUserRooms(
      (homes) => ok(homes.find(({ home_id }) => home_id === this.homeId)?.rooms ?? []),
      err,
    ),
  );

  constructor() {
    onPageEnter(() => {
      // The group exists already when the user returns from its triggers.
      if (this.isCreated) void this.navCtrl.pop();
      else this.rooms.load();
    });
    leaveWhenHomeChanges('CreateWorkflowPage', () => true);
  }

  protected goToConfigWorkflow() {
    const { homeId } = this;
    const room = this.room();
    // Room and draft are read before sending, so edits made during the request don't get into the
    // local record.
    const draft = this.draft();
    if (!room) return;
    // Shared by both forms of the record: the cloud gets `room_id` as an id, while the local list
    // holds the room object there, which ConfigWorkflowPage reads as `room_id?._id`.
    const group = { home_id: homeId, ...toGroupRecord(draft) };
    const content = { ...group, room_id: room._id };
    this.creation.send(
      content,
      (ok, err) => this.ds.postCreateWorkflowGroup(content, ({ _id }) => ok(_id), err),
      (_id) => {
        // Set before the check for visibility, so that the page also closes on its next entry if
        // the user had moved elsewhere when the answer came.
        this.isCreated = true;
        // The list may have received the group already, for example through a refresh; adding it
        // again would show it twice.
        if (!this.groups.find(_id)) this.groups.add({ ...group, _id, room_id: room });
        // If the user has left, the group stays in the list but no page is pushed over what they
        // are doing now.
        if (!this.isShown()) return;
        return this.navCtrl.push('ConfigWorkflowPage', { id: _id, isNew: true });
      },
    );
  }
}
