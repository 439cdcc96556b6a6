import { Component } from '@angular/core';
import { IonFooter } from '@ionic/angular/ion-footer';

/** Buttons at the bottom of a narrow page, which do not scroll with it. */
@Component({
  selector: 'ui-page-footer',
  imports: [IonFooter],
  host: { style: 'display: contents' },
  template: `<ion-footer><ng-content /></ion-footer>`,
  styles: `
    ion-footer {
      padding: 0 max(var(--space-4), calc((100% - 440px) / 2)) env(safe-area-inset-bottom);
    }
  `,
})
export class PageFooter {}
