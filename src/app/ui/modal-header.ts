import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { PageHeader } from './page-header';

/** Title and close button of a modal, with projected buttons between them. */
@Component({
  selector: 'ui-modal-header',
  imports: [IonButton, PageHeader, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="title()" [subtitle]="subtitle()" [back]="false">
      <ng-content />
      <ion-button class="text" (click)="close(result())">{{ closeLabel() | translate }}</ion-button>
    </ui-page-header>
  `,
})
export class ModalHeader {
  readonly title = input('');
  readonly subtitle = input('');
  /** Label of the close button; a dictionary key. */
  readonly closeLabel = input('common.close');
  /** Passed to whoever opened the modal. */
  readonly result = input<unknown>();
  protected readonly close = modalCloser();
}
