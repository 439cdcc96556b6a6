/*
 * Shows workflow groups with their start and end times and reports a tapped one to the parent,
 * which does the navigation. The explanatory empty state appears only if the list is empty and its
 * status is 'loaded'. In all other cases the list is drawn with a status row at its end, so a
 * request that is running or has failed is not presented as a home without workflows, and groups
 * that are already known stay visible meanwhile.
 */
import { Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { tolvanesTimeToString } from '../core/utils/time';
import { WorkflowGroup } from '../core/model/workflow';
import { CloudData } from '../core/pages/cloud-data';
import { EmptyState } from '../ui/empty-state';
import { DataStatusRow } from '../ui/data-status-row';
import { Sentence } from '../ui/sentence';

/** Lists the home's workflows (groups of triggers) with their hours. */
@Component({
  selector: 'scenes-workflow-group-list',
  imports: [EmptyState, IonItem, IonList, DataStatusRow, Sentence, TranslatePipe],
  template: `
    @let list = groups().value() ?? [];
    @if (!list.length && groups().status() === 'loaded') {
      <ui-empty-state [heading]="'common.noWorkflows' | translate">
        <p><ui-sentence [text]="{ key: 'ScenesPage.workflowText' }" /></p>
        <p>
          <ui-sentence [text]="{ key: 'ScenesPage.forExample' }" /><br />
          {{ 'ScenesPage.exampleActions' | translate }}<br />
          <ui-sentence [text]="{ key: 'ScenesPage.exampleTrigger' }" />
        </p>
      </ui-empty-state>
    } @else {
      <ion-list>
        @for (group of list; track group._id) {
          <ion-item button [detail]="false" (click)="chosen.emit(group)">
            <div class="hour">
              <small>{{ 'common.startsAt' | translate }}</small> {{ clock(group.starts_at) }}
            </div>
            <div class="group">
              <b>{{ group.name }}</b> <small>{{ group.room_id?.name }}</small>
            </div>
            <div class="hour">
              <small>{{ 'common.endsAt' | translate }}</small> {{ clock(group.ends_at) }}
            </div>
          </ion-item>
        }
        <ui-data-status-row [data]="groups()" />
      </ion-list>
    }
  `,
  styles: `
    p {
      margin: var(--space-3) 0 0;
    }
    ion-item {
      --min-height: 72px;
    }
    .hour {
      flex: none;
      min-width: 72px;
      text-align: center;
      font: var(--type-small);
      color: var(--text);
    }
    small {
      display: block;
      font: var(--type-tiny);
      color: var(--text-quiet);
    }
    .group {
      flex: 1;
      min-width: 0;
      padding: 0 var(--space-2);
      text-align: center;

      > * {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      b {
        display: block;
        font: var(--type-label);
      }
    }
  `,
})
export class WorkflowGroupList {
  /**
   * Takes the whole CloudData and not just the array, because the template needs the status too
   * and hands the object on to the status row. Its value may be undefined before the first answer,
   * which the template treats as an empty list.
   */
  readonly groups = input.required<CloudData<WorkflowGroup[]>>();
  /**
   * Emits the complete group; ScenesPage picks the _id from it for the next page.
   */
  readonly chosen = output<WorkflowGroup>();

  /**
   * Angular templates reach only members of the component, so the imported function needs this
   * wrapper.
   */
  protected clock = (hhmm: number) => tolvanesTimeToString(hhmm);
}
