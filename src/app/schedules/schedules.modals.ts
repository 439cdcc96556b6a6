import { inject, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { lazyInject } from '../core/lazy-inject';
import { IrAppliance } from '../core/model/infrared';
import type { ScheduleTarget } from './schedule-target';

/** What other features use of schedules; calls that open a modal resolve when it is closed. */
@Service()
export class SchedulesModals {
  private readonly open = modalOpener();
  private readonly say = inject(Say);
  private readonly remoteAutomations = lazyInject(async () => {
    const { RemoteAutomations } = await import('./remote-automations');
    return RemoteAutomations;
  });

  /**
   * Updates what runs by itself after a remote has got another blaster or other codes. `remote` is undefined if it
   * is gone.
   */
  async updateForRemote(
    remote: IrAppliance | undefined,
    { hasNewBlaster }: { hasNewBlaster: boolean },
  ) {
    if (!remote) return;
    const automations = await this.remoteAutomations();
    await automations.update(remote, hasNewBlaster);
  }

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
