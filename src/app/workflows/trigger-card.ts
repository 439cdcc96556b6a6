/*
 * Shows one trigger as a sentence for its condition and one for each of its actions. The texts are
 * derived from the trigger and the home, so they follow a change of either. The card changes
 * nothing itself: its buttons emit events, and the parent has to act on them and pass new inputs
 * back.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { timerOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { toPlainText } from '../core/utils/sentences';
import { HomeIndex } from '../core/homes/home-index';
import { HomeRecords } from '../core/homes/home-records';
import { Workflow } from '../core/model/workflow';
import { Sentence } from '../ui/sentence';
import { toActionDraft } from './action-draft';
import { ActionSentence } from './action-sentence';
import { conditionSentence } from './conditions';

/** Describes a trigger, with buttons to edit, disable and delete it. */
@Component({
  selector: 'workflows-trigger-card',
  imports: [IonButton, IonIcon, ActionSentence, Sentence, TranslatePipe],
  host: { role: 'group', '[attr.aria-label]': 'name()', '[class.paused]': '!enabled()' },
  template: `
    @let paused = !enabled();
    <h3><ui-sentence [text]="condition()" [paused]="paused" /></h3>
    @if (isDeviceGone()) {
      <p class="gone">{{ 'ConfigWorkflowPage.deviceGone' | translate }}</p>
    }
    @for (draft of actions(); track $index) {
      <p><workflows-action-sentence [draft]="draft" [home]="home()" [paused]="paused" /></p>
    }
    <footer>
      <ion-button fill="clear" (click)="toggleEnabled.emit()">{{
        (paused ? 'ConfigWorkflowPage.enable' : 'ConfigWorkflowPage.disable') | translate
      }}</ion-button>
      <ion-button fill="clear" (click)="edit.emit()">{{ 'common.edit' | translate }}</ion-button>
      <ion-button color="danger" fill="clear" (click)="delete.emit()">{{
        'common.delete' | translate
      }}</ion-button>
      <ion-button
        class="history"
        color="medium"
        fill="clear"
        [attr.aria-label]="'WorkflowHistoryPage.subTitle1' | translate"
        (click)="showHistory.emit()"
      >
        <ion-icon slot="icon-only" aria-hidden="true" [icon]="timerOutline" />
      </ion-button>
    </footer>
  `,
  styles: `
    :host {
      display: block;
      margin-bottom: var(--gap-tiles);
      padding: var(--space-4) 0 0;
      padding-inline-start: var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    h3,
    p {
      margin: 0;
      padding-inline-end: var(--space-4);
    }
    h3 {
      font: var(--type-body);
      font-weight: 600;

      ui-sentence {
        color: var(--text);
      }
    }
    p {
      margin-top: var(--space-1);
      color: var(--text-quiet);
    }
    .gone {
      color: var(--danger);
    }
    :host(.paused) h3 ui-sentence {
      color: var(--text-quiet);
    }
    :host(.paused) p,
    :host(.paused) p ui-sentence {
      color: var(--text-disabled);
    }
    footer {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-2);
      margin-top: var(--space-3);
      padding: var(--space-1) 0;
      padding-inline-end: var(--space-2);
      border-top: 1px solid var(--hairline);
    }
    ion-button:first-child {
      margin-inline-start: -8px;
    }
    .history {
      width: var(--touch);
      margin-inline-start: auto;
      ion-icon {
        font-size: 22px;
      }
    }
  `,
})
export class TriggerCard {
  /**
   * The record's own `enabled` is not read here; the separate input decides how the card looks.
   */
  readonly trigger = input.required<Workflow>();
  /** As the user has last chosen. */
  readonly enabled = input.required<boolean>();
  readonly home = input.required<HomeIndex>();
  /**
   * Carries no value, so the parent must work out the new state. The card keeps its look and its
   * button text until `enabled` changes.
   */
  readonly toggleEnabled = output();
  readonly edit = output();
  /**
   * Emitted at the tap, without a question; asking for confirmation is up to the parent.
   */
  readonly delete = output();
  readonly showHistory = output();

  /**
   * A template can reach members of the class but not imports, so the icon needs a field.
   */
  protected readonly timerOutline = timerOutline;
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  /**
   * Adds a warning below the heading, while the condition and the actions stay visible.
   */
  protected readonly isDeviceGone = computed(() =>
    this.records.isGone('devices', this.trigger().device_id),
  );
  protected readonly condition = computed(() => conditionSentence(this.trigger(), this.home()));
  /**
   * An aria-label is a plain attribute, so the sentence is reduced to text for it. `translate` is
   * handed over as a bare function and must therefore work without its `this`.
   */
  protected readonly name = computed(() => toPlainText(this.condition(), this.say.translate));
  /**
   * A change of the trigger or the home makes new draft objects. The template tracks them by
   * index, so the rows are updated in place instead of being rebuilt.
   */
  protected readonly actions = computed(() =>
    this.trigger().w_actions.map((action) => toActionDraft(action, this.home())),
  );
}
