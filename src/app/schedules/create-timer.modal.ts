import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { RecordList } from '../core/homes/record-list';
import { ScheduleRecord } from '../core/model/schedule';
import { oneRequest } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ModalHeader } from '../ui/modal-header';
import { AirConditioner, temperaturesOf } from './air-conditioner';
import { ScheduleForm } from './schedule-form';
import { listed, newPlan, newTimer } from './schedule-plan';

/** Makes a schedule that turns an air conditioner on or off. */
@Component({
  selector: 'page-create-timer',
  imports: [IonContent, ModalHeader, ScheduleForm, TranslatePipe],
  template: `
    <ui-modal-header
      way="common.cancel"
      [title]="'CreateTimerPage.title' | translate"
      [result]="0"
    />
    <ion-content class="narrow">
      <schedules-form
        [label]="'CreateTimerPage.createSchedule' | translate"
        [action]="'CreateTimerPage.save' | translate"
        [busy]="saving.busy()"
        [temperatures]="temperatures()"
        [(plan)]="plan"
        (saved)="createTimer()"
      />
    </ion-content>
  `,
})
export class CreateTimerPage {
  readonly unit = input.required<AirConditioner>();
  /** To which the new schedule comes. */
  readonly schedules = input.required<RecordList<ScheduleRecord>>();

  protected readonly plan = signal(newPlan({ on: false, repeats: false, days: [] }));
  protected readonly temperatures = computed(() => temperaturesOf(this.unit()));
  protected readonly saving = oneRequest();
  private readonly close = modalCloser();

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);

  protected createTimer() {
    const plan = this.plan();
    this.saving.send<{ scheduleId: string }>(
      (ok, err) =>
        this.ds.postCreateTimer(newTimer(plan, this.unit(), this.local.getCurrentHome()), ok, err),
      ({ scheduleId }) => {
        const made = listed(plan, 5, true);
        this.schedules().add({ _id: scheduleId, isActive: true, isTimed: false, ...made });
        this.say.topToast('CreateTimerPage.created');
        return this.close(0);
      },
    );
  }
}
