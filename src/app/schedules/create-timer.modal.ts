/*
 * Creates an on or off schedule for an air conditioner in a modal. The form appears once the
 * target has its acContext; until then a status row shows how loading the codesets goes. The
 * context limits the temperatures on offer and is needed again to build the request, after which
 * the new record joins the target's schedules and the modal closes.
 */
import { Component, computed, inject, input, linkedSignal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../core/records/create-once';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { ScheduleRecord } from '../core/model/schedule';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { AcTimerContext, temperaturesFor } from './ac-timer-context';
import { ScheduleForm } from './schedule-form';
import { createTimerBody, toScheduleRecord } from './schedule-bodies';
import { newScheduleDraft } from './schedule-draft';
import type { ScheduleTarget } from './schedule-target';

/** Creates a schedule that turns an air conditioner on or off. */
@Component({
  selector: 'page-create-timer',
  imports: [IonContent, IonList, ModalHeader, DataStatusRow, ScheduleForm, TranslatePipe],
  template: `
    <ui-modal-header
      closeLabel="common.cancel"
      [title]="'CreateTimerPage.title' | translate"
      [result]="0"
    />
    <ion-content class="narrow">
      @if (target().acContext(); as context) {
        <schedules-form
          [label]="'CreateTimerPage.createSchedule' | translate"
          [buttonLabel]="'CreateTimerPage.save' | translate"
          [busy]="saving.busy()"
          [temperatures]="temperatures()"
          [(draft)]="draft"
          (saved)="createTimer(context)"
        />
      } @else {
        <ion-list><ui-data-status-row [data]="target().codesets" /></ion-list>
      }
    </ion-content>
  `,
})
export class CreateTimerPage {
  /** The air conditioner and its schedules. */
  readonly target = input.required<ScheduleTarget>();

  /**
   * The draft starts as a single switch-off with the last mode. That mode is read untracked, so a
   * later change of it does not reset what the user has entered; another target does.
   */
  protected readonly draft = linkedSignal(() => {
    const mode = untracked(this.target().lastMode);
    return newScheduleDraft({ on: false, repeats: false, days: [], mode });
  });
  /**
   * Follows the mode in the draft, as a code table can offer different temperatures per mode. With
   * limits the mode has no effect: 16 to 30 gives 15 values.
   */
  protected readonly temperatures = computed(() =>
    temperaturesFor(this.target().acContext(), this.draft().mode),
  );
  protected readonly saving = createOnce<ScheduleRecord>(
    () => this.target().schedules()?.value(),
    (cloud, ok, err) => cloud.getSchedules('ir', this.target().id(), ok, err),
  );
  private readonly close = modalCloser();

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  /**
   * The template passes the context it has just checked, so no test for a missing one is needed
   * here.
   */
  protected createTimer(context: AcTimerContext) {
    const draft = this.draft();
    const record = toScheduleRecord(draft, 5, true);
    const schedules = this.target().schedules()!;
    this.saving.send(
      { ...record, target: context.ir_appliance_id },
      (ok, err) =>
        this.ds.postCreateTimer(
          createTimerBody(draft, context, this.local.getCurrentHome()),
          ({ scheduleId }) => ok(scheduleId),
          err,
        ),
      (_id) => {
        // Here record is spread last, so any field it has wins over the defaults before it. A
        // record that is already in the list is left as it is.
        if (!schedules.find(_id)) schedules.add({ _id, isActive: true, isTimed: false, ...record });
        this.say.topToast('CreateTimerPage.created');
        // Closes with 0, the same result as the cancel button, so the opener cannot tell the two
        // apart by it.
        return this.close(0);
      },
    );
  }
}
