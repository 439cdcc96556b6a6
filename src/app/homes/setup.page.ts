import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { askFirst } from '../core/dialogs/confirm-then';
import { ToastService } from '../core/dialogs/toast.service';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { signOut } from '../core/rest/sign-out';
import { ActionButton } from '../ui/action-button';
import { Logo } from '../ui/logo';
import { Slides } from '../ui/slides';
import { HomesModals } from './homes.modals';

/** Where a user is who belongs to no home. */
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
            kind="other"
            [label]="'SetupPage.joinHome' | translate"
            (click)="joinHome()"
          />
        </div>
        <ion-button class="logout" fill="clear" (click)="logout()">
          <u>{{ 'common.logout' | translate }}</u>
        </ion-button>
        <ion-button fill="clear" [disabled]="checking()" (click)="checkForHomes()">
          <span class="quiet">{{ 'SetupPage.requestSend' | translate }}&nbsp;</span>
          <u>{{ 'SetupPage.checkApproval' | translate }}</u>
        </ion-button>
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
    ion-button {
      white-space: normal;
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
    .quiet {
      font-weight: 400;
    }
  `,
})
export class SetupPage {
  protected readonly checking = signal(false);
  private readonly ds = inject(DataService);
  private readonly toast = inject(ToastService);
  private readonly modals = inject(HomesModals);
  private readonly navCtrl = inject(NavService);
  private readonly translate = inject(TranslateService);
  private readonly ask = askFirst();
  private readonly signOut = signOut();

  protected createHome = () => this.navCtrl.push('CreateHomePage_X', { from_setup: true });
  protected joinHome = () => this.modals.joinHome();

  /** A new sign-in brings the homes that the user was let into meanwhile. */
  protected checkForHomes() {
    if (this.checking()) return;
    this.checking.set(true);
    this.ds.tryRelogin(
      ({ user }) => {
        this.checking.set(false);
        if (user.homes?.length) void this.navCtrl.navigateRoot('TabsPage');
        else void this.toast.topToast_Short(this.translate.instant('SetupPage.noHomes') as string);
      },
      () => {
        this.checking.set(false);
        void this.toast.topToast_Short(this.translate.instant('SetupPage.onlineText') as string);
      },
    );
  }

  protected logout = () =>
    this.ask({ head: 'common.confirmLogout', ok: 'common.logout' }, () => void this.signOut());
}
