import { inject, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import type { ScheduleTarget } from './schedule-target';

/** Opens the modals of schedules; each call ends when its modal has closed. */
@Service()
export class SchedulesModals {
  private readonly open = modalOpener();
  private readonly say = inject(Say);

  /** The runs of a schedule, or of a routine by its record's id. */
  async openHistory(componentProps: { id: string; is_routine: boolean }) {
    if (!componentProps.id) {
      return this.say.alert('common.error', 'ScheduleHistoryPage.notFound');
    }
    const { ScheduleHistoryPage } = await import('./schedule-history.modal');
    await this.open({ component: ScheduleHistoryPage, componentProps });
  }

  /** A new schedule of an air conditioner comes into the list itself. */
  async createTimer(componentProps: { target: ScheduleTarget }) {
    const { CreateTimerPage } = await import('./create-timer.modal');
    await this.open({ component: CreateTimerPage, componentProps });
  }
}
