/*
 * Lets the user change the name and hours of one workflow group, looked up by the id in the page's
 * params. The record becomes a draft of strings for the form. On saving, the user's changes are
 * laid over the newest record and sent, and then the local list is updated and the page closes.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { Say } from '../core/dialogs/say.service';
import { shownListRecord } from '../core/homes/record-list';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { pageCloser } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { FormPage } from '../ui/form-page';
import {
  GroupFields,
  toGroupDraft,
  isGroupComplete,
  emptyGroupDraft,
  toGroupRecord,
} from './group-fields';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    EditWorkflowPage: { id: string };
  }
}

/** Edits the name and the hours of a workflow group. */
@Component({
  selector: 'page-edit-workflow',
  imports: [FormPage, GroupFields, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'EditWorkflowPage.title' | translate"
      [ariaLabel]="'EditWorkflowPage.title' | translate"
      [submitLabel]="'common.save' | translate"
      [canSubmit]="isComplete(draft())"
      [busy]="saving.busy()"
      (submitted)="editWorkflow()"
    >
      <workflows-group-fields [draft]="draft()" (changed)="draft.change($event)" />
    </ui-form-page>
  `,
})
export class EditWorkflowPage {
  private readonly params = pageParams('EditWorkflowPage');
  private readonly groups = inject(WorkflowGroups).list;
  private readonly group = shownListRecord(
    'EditWorkflowPage',
    () => this.groups,
    () => this.params()?.id,
    'Gone.workflow',
  );
  /**
   * A missing record gives the empty draft rather than undefined, as the fields component requires
   * a draft.
   */
  protected readonly draft = formDraft(() => {
    const group = this.group();
    return group ? toGroupDraft(group) : emptyGroupDraft;
  });
  protected readonly isComplete = isGroupComplete;
  protected readonly saving = exclusiveRequest();
  private readonly leave = pageCloser('EditWorkflowPage');
  private readonly say = inject(Say);

  constructor() {
    onRefreshDue(() => this.groups.load());
  }

  protected editWorkflow() {
    // Read once, so that the request and the later change of the list name the same group.
    const group = this.params()!.id;
    const edited = this.draft.changes();
    this.saving.send(
      this.groups.save(group, {
        // Fields the user left alone come from the newest record: if only the name was edited,
        // `starts` and `ends` are those of `newest`.
        build: (newest) => toGroupRecord({ ...toGroupDraft(newest), ...edited }),
        send: (cloud, changes, ok, err) =>
          cloud.postEditWorkflowGroup({ group, ...changes }, ok, err),
      }),
      async (changes) => {
        // The list gets the saved changes before the page closes, and the toast waits until the
        // closing is done.
        this.groups.change(group, changes);
        await this.leave();
        this.say.toast('EditWorkflowPage.saved');
      },
      () => this.groups.load(),
    );
  }
}
