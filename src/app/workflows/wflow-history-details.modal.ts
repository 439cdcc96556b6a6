/*
 * Turns one recorded run into a page with the trigger's condition, the value that set it off, and
 * a line for each action with its success or failure. The run arrives complete as an input, so
 * nothing is requested here. Computed signals derive the translation key of the condition and the
 * list of results from it. Each result is converted back into the form of a workflow action, so
 * that the sentence builder used for action drafts can describe it with the help of the current
 * home's records.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkOutline, closeOutline } from 'ionicons/icons';
import { HomeRecords } from '../core/homes/home-records';
import { parseWorkflowType } from '../core/automation/triggers';
import { ActionResult, WorkflowAction, WorkflowHistoryEntry } from '../core/model/workflow';
import { ModalHeader } from '../ui/modal-header';
import { Row } from '../ui/row';
import { Sentence } from '../ui/sentence';
import { toActionDraft, actionSentence } from './action-draft';

/** Shows one run of a trigger: the measured value and the result of each action. */
@Component({
  selector: 'page-wflow-history-details',
  imports: [
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
    Row,
    Sentence,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'WflowHistoryDetailsPage.title' | translate" />
    <ion-content class="narrow">
      <ion-list>
        <ui-row
          [label]="'WflowHistoryDetailsPage.workflowCondition' | translate"
          [value]="condition() | translate: run()"
        />
        <ui-row
          [label]="'WflowHistoryDetailsPage.triggeredAt' | translate"
          [value]="run().executed_trigger_value ?? ''"
        />
      </ion-list>
      @if (results().length) {
        <ion-list>
          <ion-list-header>{{ 'WflowHistoryDetailsPage.actions' | translate }}</ion-list-header>
          @for (result of results(); track $index) {
            <ion-item>
              <ion-icon
                slot="start"
                role="img"
                [class.failed]="!result.done"
                [attr.aria-label]="
                  (result.done ? 'WorkflowHistoryPage.done' : 'WorkflowHistoryPage.failed')
                    | translate
                "
                [icon]="result.done ? icons.checkmarkOutline : icons.closeOutline"
              />
              @if (result.text; as text) {
                <ui-sentence [text]="text" />
              } @else {
                <span class="quiet">{{ 'NewTriggerPage.gone' | translate }}</span>
              }
            </ion-item>
          }
        </ion-list>
      }
    </ion-content>
  `,
  styles: `
    ion-item > ion-icon[slot='start'] {
      color: var(--good);

      &.failed {
        color: var(--danger);
      }
    }
  `,
})
export class WflowHistoryDetailsPage {
  readonly run = input.required<WorkflowHistoryEntry>();
  private readonly home = inject(HomeRecords).index;

  protected readonly icons = { checkmarkOutline, closeOutline };
  /**
   * Yields a translation key, not a text: a comparison of 'equal' gives
   * WflowHistoryDetailsPage.equal. The template translates it with the whole run as parameters, so
   * the texts can use the run's fields as placeholders. A run without w_type is never handed to
   * the parser.
   */
  protected readonly condition = computed(() => {
    const { w_type } = this.run();
    return w_type ? `WflowHistoryDetailsPage.${parseWorkflowType(w_type).comparison}` : '';
  });
  /**
   * A run without action_result gives an empty list, and the template then omits the whole section
   * with its heading. A result without is_success is shown as failed. If the text is empty, the
   * template says that the target is gone.
   */
  protected readonly results = computed(() =>
    (this.run().action_result ?? []).map((result) => ({
      done: !!result.is_success,
      text: this.sentenceOf(result),
    })),
  );

  /** Targets that are no longer in the home are shown with their recorded names. */
  private sentenceOf({ room_id, switch_appliance, ...others }: ActionResult) {
    const home = this.home();
    // Both fields may hold either a bare id or an object with id and name. A bare id such as 'r1'
    // becomes { _id: 'r1', name: '' }, so the code below can treat both forms alike; null and
    // undefined pass through unchanged.
    const [room, appliance] = [room_id, switch_appliance].map((one) =>
      typeof one === 'string' ? { _id: one, name: '' } : one,
    );
    // The reverse step: a workflow action refers to its room and appliance by id, so the objects
    // are reduced to their ids again. A missing room becomes null and a missing appliance
    // undefined. The other fields are taken over as recorded, and the cast below means that the
    // compiler does not check them.
    const action = { ...others, room_id: room?._id ?? null, switch_appliance: appliance?._id };
    // The recorded names travel separately, because the draft holds ids and a deleted target can
    // no longer be looked up by its id.
    return actionSentence(toActionDraft(action as WorkflowAction, home), home, {
      room: room?.name,
      target: appliance?.name,
    });
  }
}
