import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { WorkflowGroup } from '../core/model/workflow';
import { oneAtATime } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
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
  imports: [ActionButton, GroupFields, IonContent, PageHeader, TranslatePipe],
  template: `
    <ui-page-header [title]="'EditWorkflowPage.title' | translate" />
    <ion-content class="narrow">
      <form
        novalidate
        [attr.aria-label]="'EditWorkflowPage.title' | translate"
        (submit)="$event.preventDefault(); editWorkflow()"
      >
        <workflows-group-fields [(plan)]="plan" />
        <ui-action-button
          type="submit"
          [label]="'common.save' | translate"
          [disabled]="!isComplete(plan())"
          [busy]="saving.busy()"
        />
      </form>
    </ion-content>
  `,
})
export class EditWorkflowPage {
  private readonly visit = visitOf('EditWorkflowPage', 'ScenesPage');
  private readonly group = computed(() => {
    const visit = this.visit();
    return visit?.all_workflows[visit.w_ind];
  });
  protected readonly plan = linkedSignal((): GroupPlan => {
    const group = this.group();
    return group ? groupPlan(group) : { name: '', starts: '', ends: '' };
  });
  protected readonly isComplete = isComplete;
  protected readonly saving = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly leave = leaving('EditWorkflowPage', 'ScenesPage');
  private readonly say = inject(Say);

  protected editWorkflow() {
    const group = this.group();
    const plan = this.plan();
    if (!group || !isComplete(plan)) return;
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
