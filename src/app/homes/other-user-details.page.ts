/*
 * Shows the contact details of one member of a home and lets the prime user remove them. The
 * member is looked up in the home by the ids from the page parameters. A removal records the
 * member's id and then changes HomesState; once the home no longer lists the member, the recorded
 * id decides which text leaveWhenGone gets and whether the locks are named.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { formatList } from '../core/language/format-list';
import { DoorLocks } from '../core/locks/door-locks';
import { isResponseLost } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { lastDefined } from '../core/pages/last-defined';
import { leaveWhenGone } from '../core/pages/leave-when-gone';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { DetailsPage } from '../ui/details-page';
import { removeMember } from './members';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Ids of the home and of one of its members. */
    OtherUserDetailsPage: { home: string; member: string };
  }
}

@Component({
  selector: 'page-other-user-details',
  imports: [ActionButton, DetailsPage, TranslatePipe],
  template: `
    <ui-details-page
      heading="OtherUserDetailsPage.details"
      [title]="user()?.name ?? ''"
      [rows]="rows()"
    >
      @if (isPrimeUser()) {
        <ui-action-button
          kind="danger"
          [label]="'OtherUserDetailsPage.delete' | translate"
          [busy]="removal.busy()"
          (click)="deleteUser()"
        />
      }
    </ui-details-page>
  `,
})
export class OtherUserDetailsPage {
  private readonly params = pageParams('OtherUserDetailsPage');
  private readonly home = shownHome('OtherUserDetailsPage', () => this.params()?.home);
  /**
   * Undefined if either the home or the member is missing, so code that must tell these cases
   * apart also checks the home.
   */
  private readonly member = computed(() =>
    this.home()?.other_users?.find(({ _id }) => _id === this.params()?.member),
  );
  /**
   * The title and rows read this one, while the checks for a removal read member, which has to
   * become undefined when the member is gone.
   */
  protected readonly user = lastDefined(this.member);
  protected readonly rows = computed(() => {
    const { name, email, phone } = this.user() ?? {};
    return [
      { label: 'OtherUserDetailsPage.name', value: name },
      { label: 'OtherUserDetailsPage.email', value: email },
      { label: 'OtherUserDetailsPage.mobile', value: phone },
    ];
  });
  /**
   * The check for an email comes first, because two missing addresses would otherwise be equal and
   * make the user the prime user.
   */
  protected readonly isPrimeUser = computed(() => {
    const email = this.home()?.prim_user?.email;
    return !!email && email === this.local.getUser().email;
  });
  protected readonly removal = exclusiveRequest();
  /** The member that this phone has removed; after a lost response the next list of homes tells. */
  private readonly removedId = signal('');
  /**
   * Needs the home, as a home that is not available would otherwise look like a removed member. If
   * this phone removed m1 and the home no longer lists m1, this is true; if another phone did it,
   * removedId is still empty and this is false.
   */
  private readonly isRemoved = computed(
    () => !!this.home() && !this.member() && this.params()?.member === this.removedId(),
  );
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly locks = inject(DoorLocks);
  private readonly say = inject(Say);

  constructor() {
    leaveWhenGone('OtherUserDetailsPage', () => {
      if (!this.home() || this.member()) return undefined;
      return this.isRemoved() ? '' : 'Gone.member';
    });
    // Untracked, so that signals read while the locks are looked up do not become dependencies and
    // run the effect again. The parameters exist here, because isRemoved has matched their member.
    effect(() => {
      if (this.isRemoved()) void untracked(() => this.nameLocks(this.params()!.home));
    });
  }

  /** The locks keep their codes themselves, and do not know whose they are. */
  private async nameLocks(home: string) {
    const names = formatList(await this.locks.findNames(home));
    if (names)
      this.say.alert('OtherUserDetailsPage.checkLocks', 'OtherUserDetailsPage.codesStay', {
        names,
      });
  }

  protected deleteUser() {
    const { home, member } = this.params()!;
    // The id must be set before the member leaves the list. In the other order, the member could
    // be seen as gone while the removal still counted as someone else's.
    const onRemoved = () => {
      this.removedId.set(member);
      removeMember(this.homes, home, member);
    };
    this.removal.send(
      (ok, err) => this.ds.postRemoveUser({ user: member, home }, ok, err, true),
      onRemoved,
      (failure) => {
        // A 404 is treated like a success, since there is then nothing left to remove.
        if (failure?.status === 404) onRemoved();
        if (!isResponseLost(failure)) return;
        // It is unknown whether the removal took effect, so the id is only noted and the homes are
        // refreshed. If the member is still listed, isRemoved stays false and the page remains.
        this.removedId.set(member);
        this.homes.refresh();
      },
    );
  }
}
