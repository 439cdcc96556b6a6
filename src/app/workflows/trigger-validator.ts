import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Workflow } from '../core/model/workflow';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { findConflict, CompleteCondition } from './conditions';

/** Checks a new trigger against the device's other triggers, which are loaded once per device. */
@Service({ autoProvided: false })
export class TriggerValidator {
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly triggersByDevice = new Map<string, Workflow[]>();

  /** Shows an alert and resolves to false on a conflict. `editedId` is the trigger being edited. */
  async validate(condition: CompleteCondition, editedId?: string): Promise<boolean> {
    // Triggers for states never conflict.
    if (condition.comparison === 'equal') return true;
    const triggers = await this.loadTriggersOf(condition.device.id);
    if (!triggers) return false;
    const conflict = findConflict(
      triggers.filter(({ _id }) => _id !== editedId),
      condition,
    );
    if (conflict) {
      const sensor = this.say.translate(`Trigger.${condition.sensor}`);
      const comparison = this.say.translate(`Trigger.${condition.comparison}`);
      this.say.alert(conflict.head, conflict.text, { sensor, comparison, value: conflict.value });
    }
    return !conflict;
  }

  /** Called after failures: the trigger may have been created all the same. */
  reset = () => this.triggersByDevice.clear();

  private async loadTriggersOf(device: string): Promise<Workflow[] | undefined> {
    const loaded = this.triggersByDevice.get(device);
    if (loaded) return loaded;
    const triggers = await answerOf<Workflow[]>((ok, err) =>
      this.ds.getAllWorkflowsOnADevice(device, ok, err),
    );
    if (triggers) this.triggersByDevice.set(device, triggers);
    return triggers;
  }
}
