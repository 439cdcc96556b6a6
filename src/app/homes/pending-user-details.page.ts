import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { isAnswered } from '../core/model/http-error';
import { oneRequest } from '../core/pages/attempts';
import { lastKnown } from '../core/pages/last-known';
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
    /** The id of the request. */
    PendingUserDetailsPage: { request: string };
  }
}

@Component({
  selector: 'page-pending-user-details',
  imports: [ActionButton, DetailsPage, TranslatePipe],
  template: `
    <ui-details-page
      heading="PendingUserDetailsPage.details"
      [title]="request()?.user?.name ?? ''"
      [back]="false"
      [rows]="rows()"
    >
      <ui-action-button
        [label]="'PendingUserDetailsPage.approve' | translate"
        [disabled]="refusal.busy()"
        [busy]="approval.busy()"
        (click)="approve('confirm')"
      />
      <ui-action-button
        kind="danger"
        [label]="'PendingUserDetailsPage.delete' | translate"
        [disabled]="approval.busy()"
        [busy]="refusal.busy()"
        (click)="approve('deleted')"
      />
    </ui-details-page>
  `,
})
export class PendingUserDetailsPage {
  private readonly visit = pageParams('PendingUserDetailsPage');
  private readonly requests = inject(JoinRequests);
  protected readonly request = lastKnown(() => this.requests.list.find(this.visit()?.request));
  protected readonly rows = computed(() => {
    const { name, phone } = this.request()?.user ?? {};
    return [
      { label: 'PendingUserDetailsPage.name', value: name },
      { label: 'PendingUserDetailsPage.mobile', value: phone },
    ];
  });
  protected readonly approval = oneRequest();
  protected readonly refusal = oneRequest();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly say = inject(Say);

  constructor() {
    onRefreshDue(() => this.requests.renew());
    leaveWhenGone('PendingUserDetailsPage', () => {
      const { list } = this.requests;
      const id = this.visit()?.request;
      if (!id || !list.isGone(id)) return undefined;
      return list.wasDeletedHere(id) ? '' : 'Gone.request';
    });
  }

  protected approve(status: 'confirm' | 'deleted') {
    const { _id, user, home } = this.request()!;
    const isConsent = status === 'confirm';
    const answer = isConsent ? this.approval : this.refusal;
    answer.send(
      (ok, err) => this.ds.postApproveJoinRequest({ req_id: _id, status }, ok, err),
      () => {
        const { _id: member, name, phone } = user;
        const added = { _id: member, name, ...(phone && { phone }) };
        if (isConsent) addMember(this.homes, home._id, added);
        this.say.toast(
          isConsent ? 'PendingUserDetailsPage.approved' : 'PendingUserDetailsPage.deleted',
        );
        this.requests.list.change(_id);
      },
      // Another phone may have answered it, or this one, and only the cloud's word was lost.
      (failure) => {
        const mayHaveWorked = !isAnswered(failure);
        if (mayHaveWorked) this.homes.refresh();
        this.requests.renew(() => {
          const { list } = this.requests;
          if (mayHaveWorked && list.isGone(_id)) list.change(_id);
        });
      },
    );
  }
}
