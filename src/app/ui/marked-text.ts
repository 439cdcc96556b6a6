import { Component, computed, input } from '@angular/core';
import { splitMarkedText } from '../core/language/text-pieces';

/** A translated text with tags, as in "I <b>agree</b>"; each tagged part gets the tag's name as its class. */
@Component({
  selector: 'ui-marked-text',
  template: `
    @for (piece of pieces(); track $index) {
      <span [attr.dir]="piece.tag && 'auto'" [class]="piece.tag">{{ piece.text }}</span>
    }
  `,
  styles: `
    .b,
    .month {
      font-weight: 600;
      color: var(--text);
    }
  `,
})
export class MarkedText {
  readonly text = input('');
  protected readonly pieces = computed(() => splitMarkedText(this.text()));
}
