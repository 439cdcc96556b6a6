import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { PageHeader } from './page-header';

/** A modal's title and the button that closes it without a result. */
@Component({
  selector: 'ui-modal-header',
  imports: [IonButton, PageHeader, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="title()" [back]="false">
      <ion-button class="text" (click)="close()">{{ way() | translate }}</ion-button>
    </ui-page-header>
  `,
})
export class ModalHeader {
  readonly title = input('');
  /** What the button says. */
  readonly way = input('common.close');
  protected readonly close = modalCloser();
}
