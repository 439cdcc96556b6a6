/*
 * Edits the draft of a new credential: its name, its validity and, for a timed one, its start and
 * end. The parent owns the draft through a two-way model, and every input goes through change,
 * which replaces the draft with an altered copy. Nothing is validated or sent here. Each bound is
 * one local string such as "2021-03-14T07:05", which the template splits for the date and time
 * fields and joins again.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalService } from '../../core/storage/local.service';
import { findOtherPhoneZone } from '../../core/utils/time-zone';
import { DateField } from '../../ui/date-field';
import { Field } from '../../ui/field';
import { Select } from '../../ui/select';
import { TimeField } from '../../ui/time-field';
import { CredentialKind, CredentialDraft } from './credential';

/**
 * Typed as a full record, so a new credential kind does not compile until it has its texts here.
 */
const labels: Record<CredentialKind, { head: string; name: string; validity: string }> = {
  fingerprint: {
    head: 'AddFingerprintPage.addFingerprint',
    name: 'AddFingerprintPage.nameFingerprint',
    validity: 'AddFingerprintPage.validity',
  },
  passcode: {
    head: 'AddPassscodePage.addPasscode',
    name: 'AddPassscodePage.namePasscode',
    validity: 'AddPassscodePage.validity',
  },
  keycard: {
    head: 'AddKeycardPage.addKeycard',
    name: 'AddKeycardPage.nameKeycard',
    validity: 'AddKeycardPage.validity',
  },
};

/**
 * Returns a date such as "2031-03-14", the first ten characters of the ISO string, which is the
 * form the date field's value has as well.
 */
function dateInYears(years: number) {
  const date = new Date();
  date.setFullYear(date.getFullYear() + years);
  return date.toISOString().slice(0, 10);
}

/** Form for the name and validity of a new credential. */
@Component({
  selector: 'locks-credential-form',
  imports: [DateField, Field, IonItem, IonList, Select, TimeField, TranslatePipe],
  template: `
    @let texts = labels();
    <div class="group-heading">{{ texts.head | translate }}</div>
    <ion-list>
      <ui-field
        autocapitalize="words"
        enterKeyHint="done"
        [label]="texts.name | translate"
        [value]="draft().name"
        (valueChange)="change('name', $event)"
      />
      <ui-select
        translateLabels
        [label]="texts.validity | translate"
        [choices]="choices()"
        [value]="draft().validity"
        (chosen)="change('validity', $event)"
      />
      @if (draft().validity === 'timed') {
        @for (row of periodFields; track row.field) {
          @let label = row.label | translate;
          @let time = draft()[row.field];
          <ion-item role="group" [attr.aria-label]="label">
            <div class="bound">
              {{ label }}
              <div>
                <ui-date-field
                  [label]="label"
                  [max]="latestDate"
                  [value]="time.slice(0, 10)"
                  (valueChange)="change(row.field, $event + time.slice(10))"
                />
                <ui-time-field
                  [label]="label"
                  [value]="time.slice(11)"
                  (valueChange)="change(row.field, time.slice(0, 11) + $event)"
                />
              </div>
            </div>
          </ion-item>
        }
      }
    </ion-list>
    @if (draft().validity === 'timed' && phoneZone) {
      <p class="note">{{ 'common.timeIn' | translate: { zone: phoneZone } }}</p>
    }
  `,
  styles: `
    /* Date and time wrap below the label when space is short. */
    .bound,
    .bound div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      column-gap: var(--space-1);
    }
    .bound {
      flex: 1;
      justify-content: space-between;
      padding-block: var(--space-1);
    }
    .bound div {
      margin-inline-start: auto;
    }
  `,
})
export class CredentialForm {
  readonly kind = input.required<CredentialKind>();
  readonly draft = model.required<CredentialDraft>();

  protected readonly labels = computed(() => labels[this.kind()]);
  /**
   * One-time validity is offered for passcodes only. It must stay last, because the other kinds
   * get just the first two choices.
   */
  protected readonly choices = computed(() => {
    const choices = [
      { label: 'CredentialForm.permanent', value: 'permanent' },
      { label: 'CredentialForm.timed', value: 'timed' },
      { label: 'CredentialForm.once', value: 'once' },
    ] as const;
    return this.kind() === 'passcode' ? choices : choices.slice(0, 2);
  });
  /**
   * The field names are keys of the draft, so one template loop can read and change both bounds.
   */
  protected readonly periodFields = [
    { field: 'from', label: 'CredentialForm.from' },
    { field: 'to', label: 'CredentialForm.to' },
  ] as const;
  protected readonly latestDate = dateInYears(10);
  /**
   * Determined once, when the form is created. If it is empty, the note about the time zone is
   * left out.
   */
  protected readonly phoneZone = findOtherPhoneZone(inject(LocalService).getUser().timezone);

  /**
   * Copies the draft because a signal compares objects by identity and would not report one
   * changed in place. For the date, "2021-03-20" joined with "T07:05" keeps the time; a cleared
   * date leaves "T07:05", which validateDraft rejects.
   */
  protected change = <Field extends keyof CredentialDraft>(
    field: Field,
    value: CredentialDraft[Field],
  ) => this.draft.update((draft) => ({ ...draft, [field]: value }));
}
