import { inject, Service } from '@angular/core';
import { recordList } from '../core/homes/record-list';
import { JoinRequest } from '../core/model/home';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { derivedFrom } from '../core/rest/schema';

/** Pending requests of other users to join the user's homes. */
@Service()
export class JoinRequests {
  private readonly ds = inject(DataService).background;
  private readonly session = inject(SessionService);
  private endedCount = this.session.endedCount();

  readonly list = recordList<JoinRequest>((ok, err) =>
    this.ds.getJoinRequests(
      (all) =>
        ok(
          derivedFrom(
            all,
            all.filter(({ status }) => status === 'pending'),
          ),
        ),
      err,
      false,
    ),
  );

  /** Reloads the list, and resets it first if another user has signed in. */
  reload(onEnd?: () => void) {
    const endedCount = this.session.endedCount();
    if (endedCount !== this.endedCount) this.list.reset();
    this.endedCount = endedCount;
    this.list.load(onEnd);
  }
}
