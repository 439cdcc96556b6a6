import { inject } from '@angular/core';
import { HomeMember } from '../core/model/home';
import { Request } from '../core/requests';
import { CloudApi, DataService } from '../core/rest/data.service';

/** Requests a home's users, the primary user first. */
export function createHomeUsersRequest(
  homeId: string,
  ds: CloudApi = inject(DataService),
): Request<HomeMember[]> {
  return (ok, err) =>
    ds.getUserHomes(
      (homes) => {
        const home = homes.find(({ _id }) => _id === homeId);
        // A home that no longer exists is an error, not a home without users.
        if (!home) return err();
        ok(
          [home.prim_user, ...(home.other_users ?? [])].filter(
            (user) => !!user?._id,
          ) as HomeMember[],
        );
      },
      err,
      false,
    );
}
