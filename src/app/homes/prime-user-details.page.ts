import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Home } from '../core/model/home';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { visitedHome } from './visited-home';

declare module '../core/pages/page-records' {
  interface PageRecords {
    PrimeUserDetailsPage: { home: Home };
  }
}

@Component({
  selector: 'page-prime-user-details',
  imports: [IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    @let user = home()?.prim_user;
    <ui-page-header [title]="user?.name ?? ''" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'PrimeUserDetailsPage.details' | translate }}</ion-list-header>
        <ui-row [label]="'PrimeUserDetailsPage.name' | translate" [value]="user?.name" />
        @if (!isDemoUser) {
          <ui-row [label]="'PrimeUserDetailsPage.email' | translate" [value]="user?.email" />
          <ui-row [label]="'PrimeUserDetailsPage.mobile' | translate" [value]="user?.phone" />
        }
      </ion-list>
    </ion-content>
  `,
})
export class PrimeUserDetailsPage {
  protected readonly home = visitedHome('PrimeUserDetailsPage');
  /** Everybody can be the demo user, and others' addresses are not for everybody. */
  protected readonly isDemoUser = inject(LocalService).isDemoUser();
}
