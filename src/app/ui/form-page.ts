import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Form } from './form';
import { PageHeader } from './page-header';

/** The whole of a page that is one form: its header, what stands in the control, and the button. */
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
  /** Where Back leads after a reload, when nothing lies under the page. */
  readonly backTo = input<string>();
}
