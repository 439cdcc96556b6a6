import { inject } from '@angular/core';
import { HomeMember } from '../core/model/home';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';

/** Reads who lives in a home, its prime user first. */
export function homeUsers(homeId: string) {
  const ds = inject(DataService);
  const users = reading<HomeMember[]>((ok, err) =>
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
    ),
  );
  users.load();
  return users;
}
