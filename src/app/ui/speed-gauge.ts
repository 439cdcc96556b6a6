/*
 * Display only: the parent supplies the words and the number of lit bars. The bars are 10, 20 and
 * 30 pixels high and hidden from screen readers, which get the text instead.
 */
import { Component, input } from '@angular/core';

/** A fan's speed: three bars and a word. */
@Component({
  selector: 'ui-speed-gauge',
  template: `
    <span class="bars" aria-hidden="true">
      @for (bar of [1, 2, 3]; track bar) {
        <i [class.on]="bar <= litBars()" [style.height.px]="bar * 10"></i>
      }
    </span>
    <span
      >{{ label() }}<b>{{ speedText() }}</b></span
    >
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 14px;
      padding: 10px 20px;
      border-radius: var(--radius-round);
      background: var(--body-bg);
      color: var(--text-quiet);
    }
    b {
      display: block;
      font: var(--type-label);
      color: var(--text);
    }
    .bars {
      display: flex;
      align-items: end;
      gap: 10px;
    }
    i {
      width: 7px;
      border-radius: 4px;
      background: var(--surface-pressed);

      &.on {
        background: var(--orange);
      }
    }
  `,
})
export class SpeedGauge {
  readonly label = input('');
  readonly speedText = input('');
  /**
   * From 0 to 3. Bars up to this number light up, so 2 lights those of 10 and 20 pixels.
   */
  readonly litBars = input(0);
}
