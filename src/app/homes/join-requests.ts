import { inject, Service } from '@angular/core';
import { recordList } from '../core/homes/record-list';
import { JoinRequest } from '../core/model/home';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { derivedFrom } from '../core/rest/schema';

/** Who waits to be let into the user's homes. */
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

  /** Reads them anew; nothing of another user stays. */
  reload(onEnd?: () => void) {
    const endedCount = this.session.endedCount();
    if (endedCount !== this.endedCount) this.list.reset();
    this.endedCount = endedCount;
    this.list.load(onEnd);
  }
}
