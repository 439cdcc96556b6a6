/*
 * Draws the battery as a bordered box whose inner bar takes `level()` percent of the width, while
 * a pseudo-element adds the terminal at the end. The bar changes to the danger colour at 20 and
 * below, so 20 counts as low and 21 does not.
 */
import { Component, input } from '@angular/core';

/** A battery symbol, filled to its level. */
@Component({
  selector: 'ui-battery-gauge',
  host: { role: 'img', '[attr.aria-label]': 'label()' },
  template: `<i [style.width.%]="level()" [class.low]="level() <= 20"></i>`,
  styles: `
    :host {
      position: relative;
      width: 34px;
      height: 17px;
      padding: 2px;
      border: 1.5px solid var(--text-quiet);
      border-radius: 5px;
    }
    i {
      display: block;
      height: 100%;
      border-radius: 2px;
      background: var(--good);
    }
    i.low {
      background: var(--danger);
    }
    :host::after {
      content: '';
      position: absolute;
      inset-block: 4px;
      inset-inline-end: -5px;
      width: 2.5px;
      border-radius: 2px;
      background: var(--text-quiet);
    }
  `,
})
export class BatteryGauge {
  /** In percent. */
  readonly level = input.required<number>();
  /**
   * Becomes the host's aria-label. The drawing holds no text, so this is the sole source for
   * screen readers.
   */
  readonly label = input.required<string>();
}
