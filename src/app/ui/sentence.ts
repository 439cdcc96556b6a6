/*
 * Turns a sentence into a series of phrases and draws plain strings as spans and the others as
 * bold words. The `state` of a word becomes its CSS class, where `on` gives a filled badge and
 * `off` an outlined one. While paused, the more specific host rule overrides the fill, so both
 * look alike.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Phrase, toPhrases, SentenceText } from '../core/utils/sentences';

/** A translated sentence with highlighted words; those that turn something on are lit unless it is paused. */
@Component({
  selector: 'ui-sentence',
  host: { '[class.paused]': 'paused()' },
  template: `
    @for (phrase of phrases(); track $index) {
      @if (isPlain(phrase)) {
        <span>{{ phrase }}</span>
      } @else {
        <b [class]="phrase.state">{{ phrase.word }}</b>
      }
    }
  `,
  styles: `
    :host {
      color: var(--text-quiet);
      overflow-wrap: anywhere;
    }
    b {
      font-weight: 600;
      color: var(--text);
    }
    .on,
    .off {
      display: inline-block;
      min-width: 22px;
      padding: 0 7px;
      border: 1.5px solid var(--text-quiet);
      border-radius: var(--radius-round);
      font: var(--type-tiny);
      font-weight: 700;
      line-height: 18px;
      text-align: center;
      vertical-align: 1px;
    }
    .on {
      border-color: var(--surface-lit);
      background: var(--surface-lit);
      color: var(--text-on-lit);
    }
    :host(.paused) {
      color: var(--text-disabled);
    }
    :host(.paused) b {
      border-color: var(--text-disabled);
      background: none;
      color: var(--text-disabled);
    }
  `,
})
export class Sentence {
  readonly text = input.required<SentenceText>();
  readonly paused = input(false);

  private readonly say = inject(Say);
  /**
   * Runs again when the text changes. `translate` is handed over detached from its service, so it
   * must work without being called on it.
   */
  protected readonly phrases = computed(() => toPhrases(this.text(), this.say.translate));
  /**
   * The type predicate lets the template treat the phrase as an object with `state` and `word` in
   * the else branch.
   */
  protected isPlain = (phrase: Phrase): phrase is string => typeof phrase === 'string';
}
