import { inject, Service } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { HomeRecords } from '../homes/home-records';
import { IrAppliance } from '../model/infrared';

/** One check is enough for several quick presses. */
const debounceMs = 500;

/** What determines the signals of a remote: codeset, provider and blaster. */
const transmissionOf = ({ remote_codeset, stb_provider_id, paired_ud }: IrAppliance) =>
  [remote_codeset, stb_provider_id, paired_ud?._id].join();

/**
 * Loads the home's remotes after a signal was sent, and tells the user if another phone has changed or
 * deleted the one that they used.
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
    const current = records.find('remotes', id);
    if (current && transmissionOf(current) !== transmissionOf(used))
      say.longToast('RemoteCheck.changed');
    if (records.isGone('remotes', id) && !records.wasDeletedHere('remotes', id))
      say.gone('Gone.remote');
  }
}
