import { inject, Service } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { Workflow } from '../core/model/workflow';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { refusal, WholeCondition } from './trigger-rules';

/** Tells whether a device takes a trigger beside those that it has; these are read once for each device. */
@Service({ autoProvided: false })
export class DeviceRules {
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly known = new Map<string, Workflow[]>();

  /** Says why not. `own` is the trigger that is changed. */
  async allow(condition: WholeCondition, own?: string): Promise<boolean> {
    // Of states, a device may have as many triggers as one likes.
    if (condition.comparison === 'equal') return true;
    const workflows = await this.workflowsOn(condition.watched.id);
    if (!workflows) return false;
    const refused = refusal(
      workflows.filter(({ _id }) => _id !== own),
      condition,
    );
    if (refused) {
      const sensor = this.say.text(`Trigger.${condition.sensor}`);
      const comparison = this.say.text(`Trigger.${condition.comparison}`);
      this.say.alert(refused.head, refused.text, { sensor, comparison, value: refused.value });
    }
    return !refused;
  }

  /** A request without an answer may have made a trigger all the same. */
  forget = () => this.known.clear();

  private async workflowsOn(device: string): Promise<Workflow[] | undefined> {
    const known = this.known.get(device);
    if (known) return known;
    const read = await answerOf<Workflow[]>((ok, err) =>
      this.ds.getAllWorkflowsOnADevice(device, ok, err),
    );
    if (read) this.known.set(device, read);
    return read;
  }
}
