/*
 * Edits one stored schedule in the shared form. The record is looked up by the id in the page
 * parameters and turned into a draft, which the form changes field by field. Saving does not send
 * the draft as it stands: it lays the user's changes over the newest version of the record and
 * builds the request from that. After success the local list is updated from the same merged
 * draft, the page closes and a toast tells the result. For an infrared appliance the form waits
 * until `acContext` is there, since the conversions depend on it.
 */
import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { shownListRecord } from '../core/homes/record-list';
import { RecordEdit } from '../core/records/save-record';
import { EditScheduleRequest, ScheduleRecord } from '../core/model/schedule';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { pageCloser } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { temperaturesFor } from './ac-timer-context';
import { ScheduleForm } from './schedule-form';
import { editScheduleBody, toScheduleRecord } from './schedule-bodies';
import { ActType, newScheduleDraft, ScheduleDraft, toScheduleDraft } from './schedule-draft';
import { SchedulePageParams, scheduleTarget } from './schedule-target';

/**
 * The same parameters as for the list of schedules, plus the id of the schedule to edit.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    EditSchedulePage: SchedulePageParams & { id: string };
  }
}

/** Edits a schedule. */
@Component({
  selector: 'page-edit-schedule',
  imports: [IonButton, IonContent, IonList, PageHeader, DataStatusRow, ScheduleForm, TranslatePipe],
  template: `
    <ui-page-header [title]="'EditSchedulePage.title' | translate" [back]="false">
      <ion-button class="text" (click)="goBack()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @if (target.kind() === 'ir' && !target.acContext()) {
        <ion-list><ui-data-status-row [data]="target.codesets" /></ion-list>
      } @else if (schedule()) {
        <schedules-form
          [label]="'EditSchedulePage.title' | translate"
          [buttonLabel]="'EditSchedulePage.save' | translate"
          [busy]="saving.busy()"
          [actionTypes]="actionTypes()"
          [dimmerSteps]="dimmerSteps()"
          [temperatures]="temperatures()"
          [draft]="draft()"
          (draftChange)="draft.change($event)"
          (saved)="saveSchedule()"
        />
      }
    </ion-content>
  `,
})
export class EditSchedulePage {
  private readonly params = pageParams('EditSchedulePage');
  protected readonly target = scheduleTarget('EditSchedulePage', this.params);
  /**
   * A function and not a value, so that the id is read from the parameters at the time it is
   * needed.
   */
  private readonly id = () => this.params()?.id;
  protected readonly schedule = shownListRecord(
    'EditSchedulePage',
    this.target.schedules,
    this.id,
    'Gone.schedule',
  );
  /**
   * Five steps if the appliance does not tell. Reading and saving must use the same number, or a
   * stored level would turn into a different step.
   */
  protected readonly dimmerSteps = computed(() => this.target.appliance().dimming_steps ?? 5);
  /**
   * Follows the mode in the draft, as codes can support different temperatures per mode, for
   * example 20 and 21 for heating but just 18 for cooling. Falsy without an air conditioner.
   */
  protected readonly temperatures = computed(() => {
    const acContext = this.target.acContext();
    return acContext && temperaturesFor(acContext, this.draft().mode);
  });
  /** The type of action can be changed for colour lights only. */
  protected readonly actionTypes = computed((): ActType[] =>
    this.target.appliance().switch_type === 'color' ? ['switch', 'color', 'brightness'] : [],
  );
  /**
   * Starts from the stored schedule, or from a new draft as long as there is none; the template
   * shows the form only once the schedule exists.
   */
  protected readonly draft = formDraft(() => {
    const schedule = this.schedule();
    return schedule ? this.toDraft(schedule) : newScheduleDraft();
  });
  protected readonly saving = exclusiveRequest();

  private readonly leave = pageCloser('EditSchedulePage');
  private readonly say = inject(Say);

  protected goBack = () => void this.leave();

  /** A schedule that turned an air conditioner off has no mode of its own. */
  private toDraft = (schedule: ScheduleRecord): ScheduleDraft => ({
    mode: this.target.lastMode(),
    ...toScheduleDraft(schedule, this.dimmerSteps(), this.target.acContext()),
  });

  /**
   * Relies on the form being visible, which requires a schedule and thereby its id and list; hence
   * the assertions on both.
   */
  protected saveSchedule() {
    const id = this.id()!;
    const schedules = this.target.schedules()!;
    // As of the tap: the form can be changed while the newest schedule is loaded.
    const changes = this.draft.changes();
    // `build` returns the draft next to the body: the body is what gets sent, the draft is what
    // the success handler needs to update the local list.
    const edit: RecordEdit<ScheduleRecord, { draft: ScheduleDraft; body: EditScheduleRequest }> = {
      build: (newest) => {
        // Fills in the number of steps that `toDraft` uses too, so that an appliance without
        // `dimming_steps` is converted with 5 in both directions.
        const appliance = { ...this.target.appliance(), dimming_steps: this.dimmerSteps() };
        // The user's changes win and all other fields come from the newest record. If the user
        // moved the time while somebody else changed the days, the request carries both.
        const draft = { ...this.toDraft(newest), ...changes };
        return {
          draft,
          body: editScheduleBody(draft, newest, appliance, this.target.acContext()),
        };
      },
      send: (cloud, { body }, ok, err) => cloud.postEditSchedule(body, ok, err),
    };
    this.saving.send(
      schedules.save(id, edit),
      async ({ draft }) => {
        // Taken from the list before `change` and before the page closes. The record may be gone
        // by now, in which case both are undefined.
        const { args, isActive } = schedules.find(id) ?? {};
        const { args: changed, ...fields } = toScheduleRecord(
          draft,
          this.dimmerSteps(),
          !!this.target.acContext(),
        );
        // `args` is merged by hand, so that stored keys which the draft does not yield survive the
        // update.
        schedules.change(id, { ...fields, args: { ...args, ...changed } });
        await this.leave();
        // Only a stored `false` leads to the longer message that the schedule is still paused; an
        // unknown state gets the ordinary one.
        if (isActive === false) this.say.longToast('EditSchedulePage.editedOff');
        else this.say.toast('EditSchedulePage.editSuccess');
      },
      () => schedules.load(),
    );
  }
}
