/*
 * Draws a survey from its sections and questions, picking an input for each field type, and sends
 * the answers. The inputs write straight into the form object received as a page parameter, so
 * there is no separate state to keep in step. submitForm() checks that object, builds the request
 * body from it and passes the request to feedbackOnce, which asks the cloud whether this survey
 * was already answered before it posts.
 */
import { Component, inject } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { SurveyForm, SurveyQuestion } from '../core/model/survey';
import { pageCloser } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { DateField } from '../ui/date-field';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';
import { Select } from '../ui/select';
import { TextArea } from '../ui/text-area';
import { TimeField } from '../ui/time-field';
import { feedbackOnce } from './feedback-once';
import { constructAnswers, validated } from './survey-answers';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The page writes the answers into the form, so that they are kept when it is reopened. */
    FillSurveyFormPage: { survey_form: SurveyForm };
  }
}

/**
 * Answers are stored in two places. A checkbox question keeps a response on each option, so
 * several can be ticked; the other types keep a single response on the question. Code that reads
 * the answers has to know both. A missing response appears as an unticked box or an empty value,
 * and a field type without a case shows its title but no input.
 */
@Component({
  selector: 'page-fill-survey-form',
  imports: [
    ActionButton,
    DateField,
    Field,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonRadio,
    IonRadioGroup,
    PageHeader,
    Select,
    TextArea,
    TimeField,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      [title]="'FillSurveyFormPage.title' | translate"
      backTo="/app/settings/SurveyFormListPage"
    />
    <ion-content class="narrow">
      @let answer = 'FillSurveyFormPage.answer' | translate;
      @for (section of params()?.survey_form?.survey_sections; track $index) {
        <h2>{{ section.title }}</h2>
        @if (section.description) {
          <p class="quiet">{{ section.description }}</p>
        }
        @for (question of section.questions; track $index) {
          <div role="group" [attr.aria-label]="question.title + (question.is_required ? ' *' : '')">
            <div class="group-heading" aria-hidden="true">
              {{ question.title }}
              @if (question.is_required) {
                <span class="required">*</span>
              }
            </div>
            @switch (question.field_type) {
              @case ('checkbox') {
                <ion-list>
                  @for (one of question.options; track $index) {
                    <ion-item>
                      <ion-checkbox
                        justify="space-between"
                        [checked]="!!one.response"
                        (ionChange)="one.response = $event.detail.checked"
                        >{{ one.option }}</ion-checkbox
                      >
                    </ion-item>
                  }
                </ion-list>
              }
              @case ('multiplechoice') {
                <ion-radio-group
                  [value]="question.response"
                  (ionChange)="question.response = $event.detail.value"
                >
                  <ion-list>
                    @for (one of question.options; track $index) {
                      <ion-item>
                        <ion-radio justify="space-between" [value]="one.option">{{
                          one.option
                        }}</ion-radio>
                      </ion-item>
                    }
                  </ion-list>
                </ion-radio-group>
              }
              @case ('dropdown') {
                <ion-list>
                  <ui-select
                    [label]="answer"
                    [choices]="choicesOf(question)"
                    [value]="question.response ?? ''"
                    (chosen)="question.response = $event"
                  />
                </ion-list>
              }
              @case ('longanswer') {
                <ion-list>
                  <ui-text-area
                    [label]="answer"
                    [maxLength]="300"
                    [value]="question.response ?? ''"
                    (valueChange)="question.response = $event"
                  />
                </ion-list>
              }
              @case ('shortanswer') {
                <ion-list>
                  <ui-field
                    autocapitalize="sentences"
                    enterKeyHint="done"
                    [label]="answer"
                    [value]="question.response ?? ''"
                    (valueChange)="question.response = $event"
                  />
                </ion-list>
              }
              @case ('date') {
                <ion-list>
                  <ion-item>
                    {{ answer }}
                    <ui-date-field
                      slot="end"
                      separator="/"
                      [label]="question.title"
                      [value]="question.response ?? ''"
                      (valueChange)="question.response = $event"
                    />
                  </ion-item>
                </ion-list>
              }
              @case ('time') {
                <ion-list>
                  <ion-item>
                    {{ answer }}
                    <ui-time-field
                      slot="end"
                      [label]="question.title"
                      [value]="question.response ?? ''"
                      (valueChange)="question.response = $event"
                    />
                  </ion-item>
                </ion-list>
              }
            }
          </div>
        }
      }
      <ui-action-button
        [label]="'common.submit' | translate"
        [busy]="sending.busy()"
        (click)="submitForm()"
      />
    </ion-content>
  `,
  styles: `
    h2 {
      margin: var(--space-6) 0 var(--space-1);
      font: var(--type-page);
    }
    p {
      margin: 0;
    }
    .required {
      color: var(--danger);
    }
  `,
})
export class FillSurveyFormPage {
  /**
   * May be undefined, so the template and submitForm() guard against it.
   */
  protected readonly params = pageParams('FillSurveyFormPage');
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  /**
   * An answer with an _id means that the survey was already filled in. The check runs before
   * posting and again, through the background interface, when posting fails without a response, so
   * it must use the ds it is given and not the field of that name. The assertion on params()
   * relies on submitForm() having returned early when there is no form.
   */
  protected readonly sending = feedbackOnce(
    (ds, ok, err) =>
      ds.checkSurveyForms(this.params()!.survey_form._id, (answer) => ok(!!answer?._id), err),
    pageCloser('FillSurveyFormPage'),
  );

  /**
   * The leading empty choice is what the select shows while there is no response, and it lets the
   * user take an answer back. Options "Yes" and "No" thus give three choices, and a question
   * without options gives just the first. The option text is both label and stored value.
   */
  protected choicesOf = ({ options = [] }: SurveyQuestion) => [
    { label: this.say.translate('common.select'), value: '' },
    ...options.map(({ option }) => ({ label: option, value: option })),
  ];

  protected submitForm() {
    const form = this.params()?.survey_form;
    if (!form) return;
    // Must come before sending, because feedbackOnce knows nothing of required questions. The page
    // stays open with its answers, so the user can complete them.
    if (!validated(form)) {
      this.say.alert('FillSurveyFormPage.mandatoryHeading', 'FillSurveyFormPage.mandatoryText');
      return;
    }
    // Built before the request starts, as feedbackOnce may post only after its first check has
    // returned.
    const body = { survey_id: form._id, answers: constructAnswers(form) };
    // If the first check finds an answer, for example from another phone, nothing is posted and
    // the user sees the "sorry" alert. If a post gets no response but the second check finds the
    // answer, he is thanked. If that check fails too, feedbackOnce remembers the doubt, and a
    // later tap that finds the answer also ends in thanks. The page closes in each of these
    // successful cases, before the message appears; after an error it stays open.
    this.sending.send(
      (ok, err) => this.ds.postsubmitSurveyForm(body, ok, err),
      'FillSurveyFormPage.thanks',
    );
  }
}
