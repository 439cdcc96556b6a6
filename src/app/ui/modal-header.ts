import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { PageHeader } from './page-header';

/** A modal's title, what stands beside it, and the button that closes it. */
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
  /** What the modal is about. */
  readonly subtitle = input('');
  /** What the button says. */
  readonly closeLabel = input('common.close');
  /** What closing hands back. */
  readonly result = input<unknown>();
  protected readonly close = modalCloser();
}
