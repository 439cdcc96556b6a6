import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { creation } from '../core/homes/creation';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { ScheduleRecord } from '../core/model/schedule';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { AirConditioner, temperaturesOf } from './air-conditioner';
import { ScheduleForm } from './schedule-form';
import { listed, newPlan, newTimer } from './schedule-plan';
import type { ScheduledAppliance } from './scheduled-appliance';

/** Makes a schedule that turns an air conditioner on or off. */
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
      @if (of().unit(); as unit) {
        <schedules-form
          [label]="'CreateTimerPage.createSchedule' | translate"
          [action]="'CreateTimerPage.save' | translate"
          [busy]="saving.busy()"
          [temperatures]="temperatures()"
          [(plan)]="plan"
          (saved)="createTimer(unit)"
        />
      } @else {
        <ion-list><ui-reading-row [data]="of().codesets" /></ion-list>
      }
    </ion-content>
  `,
})
export class CreateTimerPage {
  /** The air conditioner, to whose schedules the new one comes. */
  readonly of = input.required<ScheduledAppliance>();

  protected readonly plan = signal(newPlan({ on: false, repeats: false, days: [] }));
  protected readonly temperatures = computed(() => temperaturesOf(this.of().unit()));
  protected readonly saving = creation<ScheduleRecord>(
    () => this.of().schedules()?.value(),
    (cloud, ok, err) => cloud.getSchedules('ir', this.of().id(), ok, err),
  );
  private readonly close = modalCloser();

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  protected createTimer(unit: AirConditioner) {
    const plan = this.plan();
    const made = listed(plan, 5, true);
    const schedules = this.of().schedules()!;
    this.saving.send(
      made,
      (ok, err) =>
        this.ds.postCreateTimer(
          newTimer(plan, unit, this.local.getCurrentHome()),
          ({ scheduleId }) => ok(scheduleId),
          err,
        ),
      (_id) => {
        if (!schedules.find(_id)) schedules.add({ _id, isActive: true, isTimed: false, ...made });
        this.say.topToast('CreateTimerPage.created');
        return this.close(0);
      },
    );
  }
}
