import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Form } from './form';
import { PageHeader } from './page-header';

/** A complete page with one form: header, projected fields and submit button. */
@Component({
  selector: 'ui-form-page',
  imports: [Form, IonContent, PageHeader],
  host: { style: 'display: contents' },
  template: `
    <ui-page-header [title]="title()" [backTo]="backTo()" />
    <ion-content class="narrow">
      <ui-form
        [ariaLabel]="ariaLabel()"
        [submitLabel]="submitLabel()"
        [canSubmit]="canSubmit()"
        [busy]="busy()"
        (submitted)="submitted.emit()"
      >
        <ng-content />
      </ui-form>
    </ion-content>
  `,
})
export class FormPage extends Form {
  readonly title = input('');
  /** Target of the back button after a reload, when there is no page to return to. */
  readonly backTo = input<string>();
}
