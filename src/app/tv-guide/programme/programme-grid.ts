import { Component } from '@angular/core';

/** Arranges programme cards in columns. */
@Component({
  selector: 'guide-grid',
  template: '<ng-content />',
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(3, minmax(0, 1fr));
      gap: var(--space-4) var(--gap-tiles);
      padding-top: 6px;
    }
    @media (min-width: 768px) {
      :host {
        grid-template-columns: repeat(6, minmax(0, 1fr));
      }
    }
  `,
})
export class ProgrammeGrid {}
