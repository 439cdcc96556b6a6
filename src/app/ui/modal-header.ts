import { Component, ElementRef, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { PageHeader } from './page-header';

/** A modal's title and the button that closes it without a result. */
@Component({
  selector: 'ui-modal-header',
  imports: [IonButton, PageHeader, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="title()" [back]="false">
      <ion-button class="text" (click)="closeModal()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
  `,
})
export class ModalHeader {
  readonly title = input('');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected closeModal = () => void this.element.closest('ion-modal')?.dismiss();
}
