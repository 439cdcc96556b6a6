/*
 * Converts a workflow group between its stored record and the strings of its form, and renders the
 * fields for them. The component holds no values of its own: it shows the draft it is given and
 * emits each edit, which the parent must merge and pass back.
 */
import { Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { parseHHmm, tolvanesTimeToString } from '../core/utils/time';
import { WorkflowGroup } from '../core/model/workflow';
import { EnterClosesKeyboard } from '../ui/enter-closes-keyboard';
import { Field } from '../ui/field';
import { HomeTimeZone } from '../ui/home-time-zone';
import { TimeField } from '../ui/time-field';

/** The form values of a workflow group; times are "07:05". */
export interface GroupDraft {
  name: string;
  starts: string;
  ends: string;
}

export const emptyGroupDraft: GroupDraft = { name: '', starts: '', ends: '' };
/**
 * Keeps just what the form edits; the other fields of the record are dropped.
 */
export const toGroupDraft = ({ name, starts_at, ends_at }: WorkflowGroup): GroupDraft => ({
  name,
  starts: tolvanesTimeToString(starts_at, true),
  ends: tolvanesTimeToString(ends_at, true),
});

/** The hours may include midnight but must not be empty. */
export const isGroupComplete = ({ name, starts, ends }: GroupDraft) =>
  !!name && !!starts && !!ends && starts !== ends;

/**
 * Packs a time into one number: "07:05" becomes 100 * 7 + 5 = 705. This is no count of minutes, so
 * the difference of two such numbers is not a duration.
 */
const toHhmm = (time: string) => {
  const { hour, mins } = parseHHmm(time);
  return 100 * hour + mins;
};
/**
 * Returns the times as numbers again: "22:00" to "06:00" gives 2200 and 600, so the end can be the
 * smaller one.
 */
export const toGroupRecord = ({ name, starts, ends }: GroupDraft) => ({
  name,
  starts_at: toHhmm(starts),
  ends_at: toHhmm(ends),
});

/** The fields of a workflow group; content is projected between the name and the hours. */
@Component({
  selector: 'workflows-group-fields',
  imports: [EnterClosesKeyboard, Field, HomeTimeZone, IonItem, IonList, TimeField, TranslatePipe],
  template: `
    <ion-list>
      <ui-field
        autocapitalize="words"
        enterKeyHint="done"
        enterCloses
        [label]="'CreateWorkflowPage.name' | translate"
        [value]="draft().name"
        (valueChange)="changed.emit({ name: $event })"
      />
      <ng-content />
      @for (time of times; track time.field) {
        <ion-item>
          <div class="line">
            {{ time.label | translate }}
            <ui-time-field
              [label]="time.label | translate"
              [value]="draft()[time.field]"
              (valueChange)="changed.emit(time.change($event))"
            />
          </div>
        </ion-item>
      }
    </ion-list>
    <ui-home-time-zone class="note" />
  `,
  styles: `
    /* A button that does not fit beside its label wraps below it. */
    .line {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
    }
    ui-time-field {
      margin-inline-start: auto;
    }
  `,
})
export class GroupFields {
  readonly draft = input.required<GroupDraft>();
  /**
   * Carries the changed field alone, so a parent must not replace its whole draft with it.
   */
  readonly changed = output<Partial<GroupDraft>>();

  /**
   * Each `change` puts the time under its own key, because a computed key would lose its literal
   * type. `as const` keeps `field` narrow enough to index the draft.
   */
  protected readonly times = [
    { field: 'starts', label: 'common.startsAt', change: (starts: string) => ({ starts }) },
    { field: 'ends', label: 'common.endsAt', change: (ends: string) => ({ ends }) },
  ] as const;
}
