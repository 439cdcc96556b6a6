import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { shownListRecord } from '../core/homes/record-list';
import { exclusiveRequest } from '../core/pages/attempts';
import { editing } from '../core/pages/editing';
import { pageCloser } from '../core/pages/leaving';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { temperaturesOf } from './air-conditioner';
import { ScheduleForm } from './schedule-form';
import { ActType, changedSchedule, listed, newPlan, planOf, SchedulePlan } from './schedule-plan';
import { ScheduledVisit, scheduledAppliance } from './scheduled-appliance';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    EditSchedulePage: ScheduledVisit & { id: string };
  }
}

/** Changes a schedule: its time, its days and its values. */
@Component({
  selector: 'page-edit-schedule',
  imports: [IonButton, IonContent, IonList, PageHeader, DataStatusRow, ScheduleForm, TranslatePipe],
  template: `
    <ui-page-header [title]="'EditSchedulePage.title' | translate" [back]="false">
      <ion-button class="text" (click)="goBack()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @if (of.kind() === 'ir' && !of.unit()) {
        <ion-list><ui-reading-row [data]="of.codesets" /></ion-list>
      } @else if (schedule()) {
        <schedules-form
          [label]="'EditSchedulePage.title' | translate"
          [action]="'EditSchedulePage.save' | translate"
          [busy]="saving.busy()"
          [types]="types()"
          [steps]="steps()"
          [temperatures]="temperatures()"
          [plan]="plan()"
          (planChange)="plan.change($event)"
          (saved)="saveSchedule()"
        />
      }
    </ion-content>
  `,
})
export class EditSchedulePage {
  private readonly visit = pageParams('EditSchedulePage');
  protected readonly of = scheduledAppliance('EditSchedulePage', this.visit);
  private readonly id = () => this.visit()?.id;
  protected readonly schedule = shownListRecord(
    'EditSchedulePage',
    this.of.schedules,
    this.id,
    'Gone.schedule',
  );
  protected readonly steps = computed(() => this.of.appliance().dimming_steps ?? 5);
  protected readonly temperatures = computed(() => {
    const unit = this.of.unit();
    return unit && temperaturesOf(unit);
  });
  /** Only a colour light's schedule can come to do something else. */
  protected readonly types = computed((): ActType[] =>
    this.of.appliance().switch_type === 'color' ? ['switch', 'color', 'brightness'] : [],
  );
  protected readonly plan = editing(() => {
    const schedule = this.schedule();
    return schedule ? planOf(schedule, this.steps()) : newPlan();
  });
  protected readonly saving = exclusiveRequest();

  private readonly ds = inject(DataService);
  private readonly leave = pageCloser('EditSchedulePage');
  private readonly say = inject(Say);

  protected goBack = () => void this.leave();

  protected saveSchedule() {
    const id = this.id()!;
    const schedules = this.of.schedules()!;
    this.saving.send<SchedulePlan>(
      // Another phone may have changed, paused or deleted it.
      (ok, err) =>
        schedules.load(() => {
          const newest = schedules.find(id);
          if (!newest) return err();
          const appliance = { ...this.of.appliance(), dimming_steps: this.steps() };
          const plan = this.plan();
          const body = changedSchedule(plan, newest, appliance, this.of.unit());
          this.ds.postEditSchedule(body, () => ok(plan), err);
        }),
      async (plan) => {
        const { args, isActive } = schedules.find(id) ?? {};
        const { args: changed, ...changes } = listed(plan, this.steps(), !!this.of.unit());
        schedules.change(id, { ...changes, args: { ...args, ...changed } });
        await this.leave();
        if (isActive === false) this.say.longToast('EditSchedulePage.editedOff');
        else this.say.toast('EditSchedulePage.editSuccess');
      },
      () => schedules.load(),
    );
  }
}
