import { Component, input } from '@angular/core';

/** Preview of a light: its colour, or white with a ring that grows with the level. */
@Component({
  selector: 'ui-light-dot',
  host: {
    '[style.background-color]': 'colour() ?? "#fff"',
    '[style.--ring.px]': 'colour() ? 0 : whiteLevel() / 20',
  },
  template: '',
  styles: `
    :host {
      display: inline-block;
      flex: none;
      width: 16px;
      height: 16px;
      margin: 5px;
      border-radius: 50%;
      box-shadow: 0 0 0 var(--ring) rgb(255 255 255 / 45%);
    }
  `,
})
export class LightDot {
  /** "#rrggbb" */
  readonly colour = input<string | null>();
  /** In percent. */
  readonly whiteLevel = input(0);
}
