/*
 * Lists the survey forms from the cloud and opens the one that is tapped. A tap first asks the
 * cloud whether the form was answered before: if so, an alert says sorry, otherwise the form goes
 * to FillSurveyFormPage. The list itself is loaded once, when the page is created.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { SurveyForm } from '../core/model/survey';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { pageVisibility } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { EmptyState } from '../ui/empty-state';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';

/**
 * The empty state needs a loaded list of length 0. Before that `surveys` is undefined, so the
 * other branch is shown, with nothing but the status row in it.
 */
@Component({
  selector: 'page-survey-form-list',
  imports: [
    EmptyState,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    PageHeader,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      [title]="'SurveyFormListPage.title' | translate"
      backTo="/app/settings/FeedbackPage"
    />
    <ion-content>
      @let surveys = forms.value();
      @if (surveys?.length === 0) {
        <ui-empty-state [heading]="'SurveyFormListPage.noForms' | translate" />
      } @else {
        <ion-list>
          @if (surveys) {
            <ion-list-header>{{ 'SurveyFormListPage.choose' | translate }}</ion-list-header>
          }
          @for (form of surveys; track form._id) {
            <ion-item button [detail]="true" (click)="checkSurvey(form)">
              <div class="form">
                {{ form.title }}
                <small class="quiet">{{ form.description }}</small>
              </div>
            </ion-item>
          }
          <ui-data-status-row [data]="forms" />
        </ion-list>
      }
    </ion-content>
  `,
  styles: `
    .form {
      flex: 1;
      min-width: 0;
      padding: 6px 0;
      overflow-wrap: anywhere;
    }
    small {
      display: block;
      overflow: hidden;
      font: var(--type-small);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class SurveyFormListPage {
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  /**
   * Read when a response arrives, because the user may have left the page since the tap.
   */
  private readonly isShown = pageVisibility('SurveyFormListPage');
  private readonly check = exclusiveRequest();

  /**
   * The cloud wraps the list in an object; it is unwrapped here so that `forms.value()` is the
   * array itself.
   */
  protected readonly forms = cloudData<SurveyForm[]>((ok, err) =>
    this.ds.getSurveyForms(({ surveys }) => ok(surveys), err),
  );

  constructor() {
    // Only once: the forms hold answers that are not sent yet.
    this.forms.load();
  }

  /** Opens the form unless it was answered before. */
  protected checkSurvey(form: SurveyForm) {
    // Null or an object without `_id` means that there is no earlier answer.
    this.check.send<{ _id?: string } | null>(
      (ok, err) => this.ds.checkSurveyForms(form._id, ok, err),
      (answer) => {
        // Drops a late answer; otherwise the form or the alert would turn up over whatever page
        // the user is on by then.
        if (!this.isShown()) return undefined;
        if (!answer?._id) return this.goToFillSurveyForm(form);
        return this.say.alert('SurveyFormListPage.sorry', 'SurveyFormListPage.sorryText');
      },
    );
  }

  /**
   * Hands over the whole form rather than its id, since the form also carries the answers given so
   * far.
   */
  private goToFillSurveyForm = (survey_form: SurveyForm) =>
    this.navCtrl.push('FillSurveyFormPage', { survey_form });
}
