/*
 * Derives a sentence and a notice about a missing target from the draft and the home, and
 * recomputes both when either input changes.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { HomeIndex } from '../core/homes/home-index';
import { Sentence } from '../ui/sentence';
import { ActionDraft, isTargetGone, actionSentence } from './action-draft';

/** Describes an action of a trigger and marks targets that are no longer in the home. */
@Component({
  selector: 'workflows-action-sentence',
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
export class ActionSentence {
  readonly draft = input.required<ActionDraft>();
  readonly home = input.required<HomeIndex>();
  /**
   * Handed on to the sentence unchanged; ActionList leaves it at false.
   */
  readonly paused = input(false);

  /**
   * When this yields nothing, the template leaves the sentence out. The notice is decided
   * separately, so it can stand alone.
   */
  protected readonly text = computed(() => actionSentence(this.draft(), this.home()));
  protected readonly isGone = computed(() => isTargetGone(this.draft(), this.home()));
}
