import { inject, Service } from '@angular/core';
import { HomesState } from '../../core/homes/homes-state';
import { User } from '../../core/model/user';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';

/** The user's account, shared by the pages that show and change it. */
@Service()
export class Profile {
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);

  readonly user = cloudData<Partial<User>>((ok, err) => this.ds.getUser(ok, err, false));

  /** Shows the stored account until the cloud has answered. */
  refresh() {
    const known = this.local.getUser();
    if (known._id !== this.user.value()?._id) this.user.reset();
    if (known.name) this.user.value.set(known);
    this.user.load();
  }

  /** Applies a name that the cloud has saved. */
  applyName(name: string) {
    this.local.setUser({ ...this.local.getUser(), name });
    this.user.value.update((user) => ({ ...user, name }));
    this.user.markChanged();
    this.homes.refreshAccount();
  }
}
