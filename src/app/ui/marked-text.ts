import { Component, computed, input } from '@angular/core';
import { splitMarkedText } from '../core/language/text-pieces';

/** A text of the dictionary whose marked words wear a class of the same name. */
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
