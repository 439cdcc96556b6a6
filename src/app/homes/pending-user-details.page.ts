import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ToastService } from '../core/dialogs/toast.service';
import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';
import { oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

declare module '../core/pages/page-records' {
  interface PageRecords {
    PendingUserDetailsPage: PendingUser;
  }
}

interface PendingUser extends HomeMember {
  /** The request's id. */
  req: string;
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
  protected readonly visit = visitOf('PendingUserDetailsPage', 'ProfilePage');
  protected readonly approval = oneAtATime();
  protected readonly refusal = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly navCtrl = inject(NavService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);

  protected approve(status: 'confirm' | 'deleted') {
    const { _id, name, phone, req, other } = this.visit()!;
    const answer = status === 'confirm' ? this.approval : this.refusal;
    answer.send(
      (ok, err) => this.ds.postApproveJoinRequest({ req_id: req, status }, ok, err),
      () => {
        if (status === 'confirm') {
          // The user may have been added by hand while the request was waiting.
          if (!other.some((member) => member._id === _id))
            other.push({ _id, name, ...(phone && { phone }) });
          this.homes.changed();
        }
        const text =
          status === 'confirm'
            ? 'PendingUserDetailsPage.approved'
            : 'PendingUserDetailsPage.deleted';
        void this.toast.bottomToast_Short(this.translate.instant(text) as string);
        void this.navCtrl.leave('PendingUserDetailsPage');
      },
    );
  }
}
