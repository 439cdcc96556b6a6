import { inject, Service } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { HomeRecords } from '../homes/home-records';
import { IrAppliance } from '../model/infrared';

/** Quick presses, as for the volume, need one look at the end. */
const debounceMs = 500;

/** By what an appliance is reached: its codes, its provider's numbers, and its blaster. */
const transmissionOf = ({ remote_codeset, stb_provider_id, paired_ud }: IrAppliance) =>
  [remote_codeset, stb_provider_id, paired_ud?._id].join();

/**
 * A key does not wait for the home's list, which may be old on a screen that stays open. It is read
 * behind the signal, and tells the user when another phone has changed or removed what he used.
 */
@Service()
export class RemoteChangeCheck {
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private timer: ReturnType<typeof setTimeout> | undefined;

  schedule(id: string) {
    const used = this.records.find('remotes', id);
    if (!used) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(
      () => this.records.remotes.load(() => this.compare(id, used)),
      debounceMs,
    );
  }

  private compare(id: string, used: IrAppliance) {
    const { records, say } = this;
    const known = records.find('remotes', id);
    if (known && transmissionOf(known) !== transmissionOf(used))
      say.longToast('RemoteCheck.changed');
    if (records.isGone('remotes', id) && !records.wasDeletedHere('remotes', id))
      say.gone('Gone.remote');
  }
}
