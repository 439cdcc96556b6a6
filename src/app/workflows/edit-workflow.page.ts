import { Component, computed, inject, linkedSignal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { WorkflowGroup } from '../core/model/workflow';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { FormPage } from '../ui/form-page';
import { GroupFields, groupPlan, GroupPlan, isComplete, recorded } from './group-fields';

declare module '../core/pages/page-records' {
  interface PageRecords {
    /** The change is written into the list's own record. */
    EditWorkflowPage: { all_workflows: WorkflowGroup[]; w_ind: number };
  }
}

/** Changes the name and the hours of a workflow group. */
@Component({
  selector: 'page-edit-workflow',
  imports: [FormPage, GroupFields, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'EditWorkflowPage.title' | translate"
      [label]="'EditWorkflowPage.title' | translate"
      [action]="'common.save' | translate"
      [ready]="isComplete(plan())"
      [busy]="saving.busy()"
      (send)="editWorkflow()"
    >
      <workflows-group-fields [(plan)]="plan" />
    </ui-form-page>
  `,
})
export class EditWorkflowPage {
  private readonly visit = visitOf('EditWorkflowPage');
  private readonly group = computed(() => {
    const visit = this.visit();
    return visit?.all_workflows[visit.w_ind];
  });
  protected readonly plan = linkedSignal((): GroupPlan => {
    const group = this.group();
    return group ? groupPlan(group) : { name: '', starts: '', ends: '' };
  });
  protected readonly isComplete = isComplete;
  protected readonly saving = oneRequest();
  private readonly ds = inject(DataService);
  private readonly leave = leaving('EditWorkflowPage');
  private readonly say = inject(Say);

  protected editWorkflow() {
    const group = this.group();
    const plan = this.plan();
    if (!group) return;
    const changes = recorded(plan);
    this.saving.send(
      (ok, err) => this.ds.postEditWorkflowGroup({ group: group._id, ...changes }, ok, err),
      async () => {
        Object.assign(group, changes);
        await this.leave();
        this.say.toast('EditWorkflowPage.saved');
      },
    );
  }
}
