import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';
import { ifGone } from '../core/model/http-error';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

declare module '../core/pages/page-records' {
  interface PageRecords {
    OtherUserDetailsPage: OtherUser;
  }
}

interface OtherUser extends HomeMember {
  /** The home's id. */
  home: string;
  /** Its members, shared with the pages that show them. */
  other: HomeMember[];
  prim_email?: string | undefined;
}

@Component({
  selector: 'page-other-user-details',
  imports: [ActionButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    @let user = visit();
    <ui-page-header [title]="user?.name ?? ''" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'OtherUserDetailsPage.details' | translate }}</ion-list-header>
        <ui-row [label]="'OtherUserDetailsPage.name' | translate" [value]="user?.name" />
        <ui-row [label]="'OtherUserDetailsPage.email' | translate" [value]="user?.email" />
        <ui-row [label]="'OtherUserDetailsPage.mobile' | translate" [value]="user?.phone" />
      </ion-list>
      @if (isPrimeUser()) {
        <ui-action-button
          kind="danger"
          [label]="'OtherUserDetailsPage.delete' | translate"
          [busy]="removal.busy()"
          (click)="deleteUser()"
        />
      }
    </ion-content>
  `,
})
export class OtherUserDetailsPage {
  protected readonly visit = visitOf('OtherUserDetailsPage');
  protected readonly isPrimeUser = computed(() => {
    const email = this.visit()?.prim_email;
    return !!email && email === this.local.getUser().email;
  });
  protected readonly removal = oneRequest();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly leave = leaving('OtherUserDetailsPage');

  protected deleteUser() {
    const { _id, home, other } = this.visit()!;
    const gone = () => {
      const at = other.findIndex((member) => member._id === _id);
      if (at >= 0) other.splice(at, 1);
      this.homes.changed();
      return this.leave();
    };
    this.removal.send(
      (ok, err) => this.ds.postRemoveUser({ user: _id, home }, ok, err, true),
      gone,
      ifGone(gone),
    );
  }
}
