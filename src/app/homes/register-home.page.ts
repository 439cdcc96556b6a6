/*
 * Shows the homes held by HomesState and leads to the pages for details and creation and to the
 * modal for joining. The list is loaded again on every entry, and the rows follow its value. Which
 * home is marked comes from LocalService instead, by comparing ids.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, peopleOutline, radioButtonOff, radioButtonOn } from 'ionicons/icons';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { HomesModals } from './homes.modals';

/** Lists the user's homes and marks the current one. */
@Component({
  selector: 'ib-page-registerHome',
  imports: [
    DataStatusRow,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'RegisterHomePage.homes' | translate" />
    <ion-content>
      @if (!hasNoHomes()) {
        <ion-list>
          <ion-list-header>{{ 'RegisterHomePage.all' | translate }}</ion-list-header>
          @for (home of homes.value(); track home._id) {
            @let entered = isEntered(home);
            <ui-row
              opens="page"
              [icon]="entered ? enteredIcon : notEnteredIcon"
              [iconLabel]="entered ? ('RegisterHomePage.entered' | translate) : undefined"
              [label]="home.display_name"
              [value]="home.isDefault ? ('RegisterHomePage.default' | translate) : undefined"
              (click)="homeDetails(home._id)"
            />
          }
          <ui-data-status-row [data]="homes" />
        </ion-list>
      }
      <p class="legend quiet">
        <ion-icon aria-hidden="true" [icon]="enteredIcon" />
        {{ 'RegisterHomePage.indicates' | translate }}
      </p>
      <ion-list>
        <ui-row
          opens="page"
          [icon]="addIcon"
          [label]="'RegisterHomePage.createTap' | translate"
          (click)="goToCreateHome()"
        />
        <ui-row
          opens="page"
          [icon]="peopleIcon"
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
  /**
   * The icons are fields because a template can reach only members of its class, not imports.
   */
  protected readonly enteredIcon = radioButtonOn;
  protected readonly notEnteredIcon = radioButtonOff;
  protected readonly addIcon = addOutline;
  protected readonly peopleIcon = peopleOutline;
  private readonly homesState = inject(HomesState);
  /**
   * The template reads the rows from this object and also hands it to the status row. Its
   * initializer runs at construction, so homesState has to be declared above it.
   */
  protected readonly homes = this.homesState.cloudData;
  /**
   * True only for a loaded, empty list. Without a value the comparison is undefined === 0 and
   * therefore false, so the group stays visible and its status row has a place while there is no
   * list yet.
   */
  protected readonly hasNoHomes = computed(() => this.homes.value()?.length === 0);
  private readonly local = inject(LocalService);
  private readonly modals = inject(HomesModals);
  private readonly navCtrl = inject(NavService);

  constructor() {
    // On every entry, as the pages opened from here change the homes.
    onPageEnter(() => this.homes.load());
  }

  /**
   * Compares with the current home in local storage, which is independent of isDefault: one home
   * can be marked as entered while another carries the default label.
   */
  protected isEntered = ({ _id }: Home) => _id === this.local.getCurrentHome();
  protected homeDetails = (home: string) => this.navCtrl.push('HomeDetailsPage', { home });
  protected goToCreateHome() {
    // The parameter is passed only if the list is known. An empty array is truthy, so no homes
    // give show: false and two homes give show: true, while a list without a value passes
    // undefined and leaves the question open.
    void this.navCtrl.push('CreateHomePage', this.homes.value() && { show: !this.hasNoHomes() });
  }
  /**
   * Opens a modal instead of pushing a page; the returned promise resolves when it has closed.
   */
  protected goToJoinHome = () => this.modals.joinHome();
}
