import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { HomeMember, JoinRequest } from '../core/model/home';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { addMember } from './members';

declare module '../core/pages/page-records' {
  interface PageRecords {
    PendingUserDetailsPage: PendingUser;
  }
}

interface PendingUser extends HomeMember {
  request: JoinRequest;
  /** The members of the home, shared with the pages that show them. */
  other: HomeMember[];
}

@Component({
  selector: 'page-pending-user-details',
  imports: [ActionButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    @let user = visit();
    <ui-page-header [title]="user?.name ?? ''" [back]="false" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'PendingUserDetailsPage.details' | translate }}</ion-list-header>
        <ui-row [label]="'PendingUserDetailsPage.name' | translate" [value]="user?.name" />
        <ui-row [label]="'PendingUserDetailsPage.mobile' | translate" [value]="user?.phone" />
      </ion-list>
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
    </ion-content>
  `,
})
export class PendingUserDetailsPage {
  protected readonly visit = visitOf('PendingUserDetailsPage');
  protected readonly approval = oneRequest();
  protected readonly refusal = oneRequest();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly say = inject(Say);
  private readonly leave = leaving('PendingUserDetailsPage');

  protected approve(status: 'confirm' | 'deleted') {
    const { _id, name, phone, request, other } = this.visit()!;
    const isConsent = status === 'confirm';
    const answer = isConsent ? this.approval : this.refusal;
    answer.send(
      (ok, err) => this.ds.postApproveJoinRequest({ req_id: request._id, status }, ok, err),
      () => {
        request.status = status;
        if (isConsent) addMember(other, { _id, name, ...(phone && { phone }) });
        this.homes.changed();
        this.say.toast(
          isConsent ? 'PendingUserDetailsPage.approved' : 'PendingUserDetailsPage.deleted',
        );
        return this.leave();
      },
    );
  }
}
