/*
 * Shows who asks to join a home and sends the answer, with both buttons leading to approve. After
 * a success the request is taken out of the JoinRequests list, and an approval also adds the
 * member to the home. After a failure the list is reloaded to find out whether the request still
 * exists. The callback given to leaveWhenGone watches the same list.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { isResponseLost } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { lastDefined } from '../core/pages/last-defined';
import { leaveWhenGone } from '../core/pages/leave-when-gone';
import { onRefreshDue } from '../core/pages/refresh';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { DetailsPage } from '../ui/details-page';
import { JoinRequests } from './join-requests';
import { addMember } from './members';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the join request. */
    PendingUserDetailsPage: { request: string };
  }
}

@Component({
  selector: 'page-pending-user-details',
  imports: [ActionButton, DetailsPage, TranslatePipe],
  template: `
    <ui-details-page
      heading="PendingUserDetailsPage.details"
      [title]="joinRequest()?.user?.name ?? ''"
      [back]="false"
      [rows]="rows()"
    >
      <ui-action-button
        [label]="'PendingUserDetailsPage.approve' | translate"
        [disabled]="rejection.busy()"
        [busy]="approval.busy()"
        (click)="approve('confirm')"
      />
      <ui-action-button
        kind="danger"
        [label]="'PendingUserDetailsPage.delete' | translate"
        [disabled]="approval.busy()"
        [busy]="rejection.busy()"
        (click)="approve('deleted')"
      />
    </ui-details-page>
  `,
})
export class PendingUserDetailsPage {
  private readonly params = pageParams('PendingUserDetailsPage');
  private readonly joinRequests = inject(JoinRequests);
  protected readonly joinRequest = lastDefined(() =>
    this.joinRequests.list.find(this.params()?.request),
  );
  protected readonly rows = computed(() => {
    const { name, phone } = this.joinRequest()?.user ?? {};
    return [
      { label: 'PendingUserDetailsPage.name', value: name },
      { label: 'PendingUserDetailsPage.mobile', value: phone },
    ];
  });
  /**
   * Kept apart from the rejection so that each button shows its own progress, while the template
   * disables the other one.
   */
  protected readonly approval = exclusiveRequest();
  protected readonly rejection = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly say = inject(Say);

  constructor() {
    onRefreshDue(() => this.joinRequests.reload());
    leaveWhenGone('PendingUserDetailsPage', () => {
      const { list } = this.joinRequests;
      const id = this.params()?.request;
      // Undefined as long as the request is not known to be gone. After that, only a request that
      // was not deleted on this phone gets the message.
      if (!id || !list.isGone(id)) return undefined;
      return list.wasDeletedHere(id) ? '' : 'Gone.request';
    });
  }

  protected approve(status: 'confirm' | 'deleted') {
    // Taken once at the start, because the callbacks run later and must still refer to the request
    // that was answered.
    const { _id, user, home } = this.joinRequest()!;
    const isApproval = status === 'confirm';
    const request = isApproval ? this.approval : this.rejection;
    request.send(
      (ok, err) => this.ds.postApproveJoinRequest({ req_id: _id, status }, ok, err),
      () => {
        const { _id: member, name, phone } = user;
        // Without a phone number the spread adds nothing, so the member gets no phone key at all:
        // only _id and name remain. The member's id is renamed above to keep it apart from the
        // request's _id, which is needed below.
        const newMember = { _id: member, name, ...(phone && { phone }) };
        if (isApproval) addMember(this.homes, home._id, newMember);
        this.say.toast(
          isApproval ? 'PendingUserDetailsPage.approved' : 'PendingUserDetailsPage.deleted',
        );
        // Without changes, the list treats the request as deleted. This comes last, after the new
        // member is in the home, as it is what makes the page leave.
        this.joinRequests.list.change(_id);
      },
      // Another phone may have answered the join request, or the response of this one was lost.
      (failure) => {
        // An aborted request says nothing about the join request, so nothing is reloaded.
        if (failure?.aborted) return;
        const mayHaveWorked = isResponseLost(failure);
        // A lost response may hide a successful approval, in which case the cloud's list of homes
        // already has the new member.
        if (mayHaveWorked) this.homes.refresh();
        // The check has to wait for the end of the reload, as the old list still contains the
        // request. If it is gone after a lost response, the answer counts as given here; after
        // other failures it is left as gone by another's doing.
        this.joinRequests.reload(() => {
          const { list } = this.joinRequests;
          if (mayHaveWorked && list.isGone(_id)) list.change(_id);
        });
      },
    );
  }
}
