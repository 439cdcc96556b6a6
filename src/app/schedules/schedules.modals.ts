import { inject, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import type { ScheduleTarget } from './schedule-target';

/** Opens the modals of schedules; calls resolve when the modal is closed. */
@Service()
export class SchedulesModals {
  private readonly open = modalOpener();
  private readonly say = inject(Say);

  /** Shows the runs of a schedule or routine; `id` is its record id. */
  async openHistory(componentProps: { id: string; is_routine: boolean }) {
    if (!componentProps.id) {
      return this.say.alert('common.error', 'ScheduleHistoryPage.notFound');
    }
    const { ScheduleHistoryPage } = await import('./schedule-history.modal');
    await this.open({ component: ScheduleHistoryPage, componentProps });
  }

  /** Creates a schedule for an air conditioner and adds it to the target's list. */
  async createTimer(componentProps: { target: ScheduleTarget }) {
    const { CreateTimerPage } = await import('./create-timer.modal');
    await this.open({ component: CreateTimerPage, componentProps });
  }
}
