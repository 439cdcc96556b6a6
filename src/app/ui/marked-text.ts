import { Component, computed, input } from '@angular/core';
import { piecesOf } from '../core/language/text-pieces';

/** A text of the dictionary whose marked words wear a class of the same name. */
@Component({
  selector: 'ui-marked-text',
  template: `
    @for (piece of pieces(); track $index) {
      <span [attr.dir]="piece.mark && 'auto'" [class]="piece.mark">{{ piece.text }}</span>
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
  protected readonly pieces = computed(() => piecesOf(this.text()));
}
