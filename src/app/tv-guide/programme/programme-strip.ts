import { Component } from '@angular/core';

/** Arranges cards in a horizontally scrolling strip. */
@Component({
  selector: 'guide-strip',
  template: '<ng-content />',
  styles: `
    :host {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: 108px;
      justify-content: start;
      gap: var(--space-2);
      /* Room for the focus ring. */
      margin: -6px calc(-1 * var(--space-4)) 0;
      padding: 6px var(--space-4) 0;
      overflow-x: auto;
      scrollbar-width: none;
    }
    @media (min-width: 651px) {
      :host {
        grid-auto-columns: 15%;
        margin-inline: 0;
        padding-inline: 0;
      }
    }
  `,
})
export class ProgrammeStrip {}
