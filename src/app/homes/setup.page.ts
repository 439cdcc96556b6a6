/*
 * Lets a user without a home create one, join one or log out, and leaves for the tabs once a home
 * is there. The '__entered_home' event leads to the tabs directly. The recheck button signs in
 * again and goes there if the answer contains homes. Page entry and refresh first ask quietly for
 * the list of homes, and a list that is not empty starts the same new sign-in as the button.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { signOut } from '../core/homes/sign-out';
import { LoginSession } from '../core/model/user';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { pageCloser } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Logo } from '../ui/logo';
import { Slides } from '../ui/slides';
import { HomesModals } from './homes.modals';

/** The start page of a user without a home. */
@Component({
  selector: 'page-setup',
  imports: [ActionButton, IonButton, IonContent, Logo, Slides, TranslatePipe],
  template: `
    <ion-content class="narrow">
      <main>
        <ui-logo />
        <ui-slides>
          <img src="assets/img/new-home.svg" [alt]="'SetupPage.newHome' | translate" />
          <img src="assets/img/join-home.svg" [alt]="'SetupPage.joinHome' | translate" />
        </ui-slides>
        <div class="button-pair">
          <ui-action-button [label]="'SetupPage.newHome' | translate" (click)="createHome()" />
          <ui-action-button
            kind="secondary"
            [label]="'SetupPage.joinHome' | translate"
            (click)="joinHome()"
          />
        </div>
        <ion-button class="logout" fill="clear" (click)="logout()">
          <u>{{ 'common.logout' | translate }}</u>
        </ion-button>
        <button
          type="button"
          class="recheck"
          [disabled]="checking.busy()"
          (click)="checkForHomes()"
        >
          {{ 'SetupPage.requestSend' | translate }}
          <u>{{ 'SetupPage.checkApproval' | translate }}</u>
        </button>
      </main>
    </ion-content>
  `,
  styles: `
    main {
      display: flex;
      flex-direction: column;
      min-height: 100%;
      padding-top: calc(var(--space-8) + env(safe-area-inset-top));
    }
    ui-logo {
      align-self: center;
      font-size: 39px;
    }
    ui-slides {
      --slide-width: calc(100% - 48px);
      flex: 1 1 300px;
      margin-block-start: var(--space-6);
      margin-inline-end: calc(-1 * var(--space-4));
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
      border-radius: var(--radius-tile);
    }
    .logout {
      align-self: center;
    }
    .logout u {
      color: var(--text);
    }
    u {
      font-weight: 600;
      text-underline-offset: 4px;
    }
    .recheck {
      min-height: var(--touch);
      background: none;
      font: var(--type-body);
      color: var(--text-quiet);
      text-wrap: balance;
    }
    .recheck u {
      color: var(--text-link);
    }
    /* No room to show a part of the next picture. */
    @media (min-width: 651px) {
      ui-slides {
        --slide-width: 100%;
        margin-inline-end: 0;
      }
    }
    /* Phones in landscape: the pictures stand beside the buttons. */
    @media (max-height: 500px) and (min-width: 651px) {
      main {
        display: grid;
        grid-template-columns: 1fr 1fr;
        grid-template-rows: 1fr repeat(3, auto) 1fr;
        column-gap: var(--space-6);
      }
      ui-slides {
        grid-row: 1 / -1;
        grid-column: 1;
        margin-top: 0;
      }
    }
  `,
})
export class SetupPage {
  /**
   * Shared by the button and the background check, so the button is disabled during a sign-in that
   * either of them started.
   */
  protected readonly checking = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly modals = inject(HomesModals);
  private readonly navCtrl = inject(NavService);
  /**
   * This helper and the two below are called while the fields are initialised, when Angular's
   * injection context is open. The functions they return are used later, from event handlers,
   * where inject() would throw.
   */
  private readonly confirm = confirmDialog();
  private readonly signOut = signOut();
  private readonly leave = pageCloser('SetupPage');

  /**
   * Kept as arrow function fields; from_setup tells the pushed page that it was opened from here.
   */
  protected createHome = () => this.navCtrl.push('CreateHomePage_X', { from_setup: true });
  protected joinHome = () => this.modals.joinHome();

  constructor() {
    // The home may be created only after the user has returned to this page.
    onAppEventWhileShown('__entered_home', () => this.goToTabs());
    // Both hooks use the quiet check, so an empty list or a failed request for it shows no toast.
    // A toast can come only from the sign-in that a list with homes starts.
    onPageEnter(() => this.checkInBackground());
    onRefreshDue(() => this.checkInBackground());
  }

  /** Signing in again loads homes that the user was added to meanwhile. */
  protected checkForHomes() {
    // Missing and empty homes are treated alike: an empty array has length 0 and gives the noHomes
    // toast, while one entry is enough to go to the tabs. An aborted request stays silent; other
    // failures, even without an error object, show the onlineText toast.
    this.checking.send<LoginSession>(
      (ok, err) => this.ds.tryRelogin(ok, err),
      ({ user }) => (user.homes?.length ? this.goToTabs() : this.say.topToast('SetupPage.noHomes')),
      (failure) => failure?.aborted || this.say.topToast('SetupPage.onlineText'),
    );
  }

  /** Another user may have accepted the join request. */
  private checkInBackground() {
    // A list with homes does not navigate by itself, since the session still has to load them; it
    // starts the sign-in, whose answer decides. An empty list ends the check here, and a failure
    // is only logged.
    this.ds.background.getUserHomes(
      (homes) => homes.length && this.checkForHomes(),
      () => console.info('Could not check for new homes'),
    );
  }

  /**
   * The navigation is handed over as a function, so it is leave() that runs it. The event and the
   * sign-in can both arrive here, and both take this one way out.
   */
  private goToTabs = () => this.leave(() => this.navCtrl.navigateRoot('TabsPage'));

  /**
   * Signs out only after the user has confirmed; otherwise the session and the page stay as they
   * are.
   */
  protected async logout() {
    if (await this.confirm({ head: 'common.confirmLogout', ok: 'common.logout' }))
      await this.signOut();
  }
}
