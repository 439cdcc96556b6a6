import { inject } from '@angular/core';
import { HomeMember } from '../core/model/home';
import { Request } from '../core/requests';
import { DataService } from '../core/rest/data.service';

/** Asks who lives in a home, its prime user first. */
export function createHomeUsersRequest(homeId: string): Request<HomeMember[]> {
  const ds = inject(DataService);
  return (ok, err) =>
    ds.getUserHomes(
      (homes) => {
        const home = homes.find(({ _id }) => _id === homeId);
        // A home that is gone has no users to choose from, which is not the same as none.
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
