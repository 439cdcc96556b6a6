import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, peopleOutline, radioButtonOff, radioButtonOn } from 'ionicons/icons';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { NavService } from '../core/pages/nav.service';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { HomesModals } from './homes.modals';

/** All homes of the user; the one in use is marked as entered. */
@Component({
  selector: 'ib-page-registerHome',
  imports: [IonContent, IonIcon, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'RegisterHomePage.homes' | translate" />
    <ion-content>
      @if (state.homes(); as homes) {
        @if (homes.length) {
          <ion-list>
            <ion-list-header>{{ 'RegisterHomePage.all' | translate }}</ion-list-header>
            @for (home of homes; track home._id) {
              <ui-row
                opens="page"
                [icon]="isEntered(home) ? on : off"
                [label]="home.display_name"
                [value]="home.isDefault ? ('RegisterHomePage.default' | translate) : undefined"
                (click)="homeDetails(home)"
              />
            }
          </ion-list>
        }
      }
      <p class="legend quiet">
        <ion-icon aria-hidden="true" [icon]="on" /> {{ 'RegisterHomePage.indicates' | translate }}
      </p>
      <ion-list>
        <ui-row
          opens="page"
          [icon]="add"
          [label]="'RegisterHomePage.createTap' | translate"
          (click)="goToCreateHome()"
        />
        <ui-row
          opens="page"
          [icon]="people"
          [label]="'RegisterHomePage.joinTap' | translate"
          (click)="goToJoinHome()"
        />
      </ion-list>
    </ion-content>
  `,
  styles: `
    .legend {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      margin: 0 var(--space-4) var(--space-4);
      font: var(--type-small);
    }
  `,
})
export class RegisterHomePage {
  protected readonly on = radioButtonOn;
  protected readonly off = radioButtonOff;
  protected readonly add = addOutline;
  protected readonly people = peopleOutline;
  protected readonly state = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly modals = inject(HomesModals);
  private readonly navCtrl = inject(NavService);

  /** Reads on every entry: the pages opened from here create, rename and leave homes. */
  ionViewWillEnter() {
    this.state.load(!this.state.homes());
  }

  protected isEntered = ({ _id }: Home) => _id === this.local.getCurrentHome();
  protected homeDetails = (home: Home) => this.navCtrl.push('HomeDetailsPage', { home });
  protected goToCreateHome() {
    const homes = this.state.homes();
    void this.navCtrl.push('CreateHomePage', homes && { show: homes.length > 0 });
  }
  protected goToJoinHome = () => this.modals.joinHome();
}
