/*
 * Puts an action plan into words for the given home and adds a quiet note when the plan counts as
 * gone there. Both are derived from the same two inputs and shown independently, so the note can
 * stand below the sentence or alone.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/homes/home-index';
import { Sentence } from '../ui/sentence';
import { ActionPlan, isGone, planText } from './action-plan';

/** What an action does, in words; also when what it was for has left the home. */
@Component({
  selector: 'workflows-plan-sentence',
  imports: [Sentence, TranslatePipe],
  template: `
    @if (text(); as text) {
      <ui-sentence [text]="text" [paused]="paused()" />
    }
    @if (isGone()) {
      <span class="quiet">{{ 'NewTriggerPage.gone' | translate }}</span>
    }
  `,
  styles: `
    ui-sentence,
    .quiet {
      display: block;
    }
  `,
})
export class PlanSentence {
  readonly plan = input.required<ActionPlan>();
  readonly home = input.required<HomeIndex>();
  readonly paused = input(false);

  protected readonly text = computed(() => planText(this.plan(), this.home()));
  /**
   * Inside the arrow function `isGone` is the imported function, not this field.
   */
  protected readonly isGone = computed(() => isGone(this.plan(), this.home()));
}
