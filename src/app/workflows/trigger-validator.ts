import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Workflow } from '../core/model/workflow';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { findConflict, CompleteCondition } from './conditions';

/** Tells whether a device takes a trigger beside those that it has; these are read once for each device. */
@Service({ autoProvided: false })
export class TriggerValidator {
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly triggersByDevice = new Map<string, Workflow[]>();

  /** Says why not. `own` is the trigger that is changed. */
  async validate(condition: CompleteCondition, editedId?: string): Promise<boolean> {
    // Of states, a device may have as many triggers as one likes.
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

  /** A request without an answer may have made a trigger all the same. */
  reset = () => this.triggersByDevice.clear();

  private async loadTriggersOf(device: string): Promise<Workflow[] | undefined> {
    const known = this.triggersByDevice.get(device);
    if (known) return known;
    const triggers = await answerOf<Workflow[]>((ok, err) =>
      this.ds.getAllWorkflowsOnADevice(device, ok, err),
    );
    if (triggers) this.triggersByDevice.set(device, triggers);
    return triggers;
  }
}
