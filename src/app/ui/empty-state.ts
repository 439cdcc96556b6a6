import { Component, input } from '@angular/core';

/** Shown instead of an empty list; the projected content tells how to add something. */
@Component({
  selector: 'ui-empty-state',
  template: `
    <img src="assets/img/box.svg" width="138" height="98" alt="" />
    <h2>{{ heading() }}</h2>
    <ng-content />
  `,
  styles: `
    :host {
      display: block;
      padding: 34px var(--space-4);
      border-radius: var(--radius-tile);
      background: var(--item-bg);
      color: var(--text-quiet);
      text-align: center;
    }
    h2 {
      margin: var(--space-4) 0 var(--space-1);
      font: var(--type-page);
      color: var(--text);
    }
  `,
})
export class EmptyState {
  readonly heading = input('');
}
