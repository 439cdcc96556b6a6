/*
 * Shows the history of one trigger and opens the details of a run that is tapped. The shared
 * history component receives two functions from here, one that requests a stretch of the history
 * and one that gives the time of a run. The row itself is drawn by the template below: the time,
 * then a check mark if nothing failed, or else the numbers of failed and successful actions. A tap
 * hands the run itself on to the details page.
 */
import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkOutline } from 'ionicons/icons';
import { modalOpener } from '../core/dialogs/modal-opener';
import { TimePipe } from '../core/language/localized-time';
import { Err, Ok } from '../core/model/http-error';
import { WorkflowHistoryEntry } from '../core/model/workflow';
import { DataService } from '../core/rest/data.service';
import { ModalHeader } from '../ui/modal-header';
import { RunHistory } from '../ui/run-history';
import { WflowHistoryDetailsPage } from './wflow-history-details.modal';

/** Lists the runs of a trigger with the results of their actions. */
@Component({
  selector: 'page-workflow-history',
  imports: [IonContent, IonIcon, ModalHeader, RunHistory, TimePipe, TranslatePipe],
  template: `
    <ui-modal-header [title]="'WorkflowHistoryPage.title' | translate" />
    <ion-content class="narrow">
      <ui-run-history
        [heading]="'WorkflowHistoryPage.subTitle1' | translate"
        [description]="'WorkflowHistoryPage.subTitle' | translate"
        [loadPage]="loadPage"
        [timeOf]="timeOf"
        (runTapped)="goToDetails($event)"
      >
        <ng-template let-run>
          @let failed = countFailed(run);
          <time
            ><bdi>{{ run.createdAt | time: 'time' }}</bdi></time
          >
          @if (failed) {
            <span slot="end">
              <b class="failed">{{
                'WorkflowHistoryPage.countFailed' | translate: { count: failed }
              }}</b>
              <b class="done">{{
                'WorkflowHistoryPage.countDone'
                  | translate: { count: run.action_result.length - failed }
              }}</b>
            </span>
          } @else {
            <ion-icon
              slot="end"
              class="done"
              role="img"
              [attr.aria-label]="'WorkflowHistoryPage.done' | translate"
              [icon]="checkmarkOutline"
            />
          }
        </ng-template>
      </ui-run-history>
    </ion-content>
  `,
  styles: `
    time {
      color: var(--text-quiet);
    }
    b {
      margin-inline-start: var(--space-3);
      font-weight: 600;
    }
    .failed {
      color: var(--danger);
    }
    .done {
      color: var(--good);
    }
    ion-icon {
      font-size: 26px;
    }
  `,
})
export class WorkflowHistoryPage {
  readonly triggerId = input.required<string>();

  protected readonly checkmarkOutline = checkmarkOutline;
  private readonly ds = inject(DataService);
  private readonly open = modalOpener();

  /**
   * An arrow function in a field, since the history component calls it detached from this page and
   * it still needs its own `this`. The trigger's id is read at each call rather than at
   * construction, when the required input has no value yet. Results and errors go straight to the
   * caller's callbacks; nothing is kept here.
   */
  protected readonly loadPage = (
    limit: number,
    offset: number,
    ok: Ok<WorkflowHistoryEntry[]>,
    err: Err,
    loader: boolean,
  ) => this.ds.getWorkflowHistory(this.triggerId(), limit, offset, ok, err, loader);

  /** Runs without actions are left out of the list. */
  protected readonly timeOf = ({ createdAt, action_result }: WorkflowHistoryEntry) =>
    action_result?.length ? createdAt : '';

  /**
   * Counts the results whose is_success is exactly false; one that lacks the field is not counted.
   * The template derives the other number by subtraction: of three results with one false, it
   * shows 1 failed and 2 done. It may read action_result.length without a check because that
   * branch needs at least one failure, and so a list that exists.
   */
  protected countFailed = ({ action_result = [] }: WorkflowHistoryEntry) =>
    action_result.filter(({ is_success }) => is_success === false).length;

  protected goToDetails(run: WorkflowHistoryEntry) {
    // Without an id the tap has no effect.
    if (!run._id) return;
    // The key `run` must match the name of the details page's required input. Nothing waits for
    // the modal, as it returns no result that this page would use.
    void this.open({ component: WflowHistoryDetailsPage, componentProps: { run } });
  }
}
