import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { HomesState } from '../core/homes/homes-state';
import { LocalService } from '../core/storage/local.service';
import { findOtherAccountZone } from '../core/utils/time-zone';

/**
 * Names the time zone of what runs at a time of day in the user's own home, while the phone is in
 * another one. The zones of other users are unknown.
 */
@Component({
  selector: 'ui-home-time-zone',
  imports: [TranslatePipe],
  template: `
    @if (zone(); as zone) {
      {{ 'common.timeIn' | translate: { zone } }}
    }
  `,
  styles: `
    :host {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);

      &:empty {
        display: none;
      }
    }
  `,
})
export class HomeTimeZone {
  private readonly homes = inject(HomesState);
  private readonly user = inject(LocalService).getUser();
  private readonly otherZone = findOtherAccountZone(this.user.timezone);
  protected readonly zone = computed(() =>
    this.homes.current()?.prim_user?._id === this.user._id ? this.otherZone : undefined,
  );

  constructor() {
    // The prime user is only in the list of all homes.
    if (this.otherZone && !this.homes.current()?.prim_user) this.homes.refresh();
  }
}
