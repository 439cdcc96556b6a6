import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../../core/brand/app-constants';
import { partnerId } from '../../core/brand/environment';
import { SiriShortcutsService } from '../../core/devices/siri-shortcuts.service';
import { TyService } from '../../core/cameras/ty.service';
import { HttpErrorObject } from '../../core/model/http-error';
import { LoginSession, UserLoginObject } from '../../core/model/user';
import { pageCloser } from '../../core/pages/page-closer';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { SessionService } from '../../core/rest/session.service';
import { LocalService } from '../../core/storage/local.service';
import { Phone } from '../../platform/phone/phone';
import { ActionButton } from '../../ui/action-button';
import { Field } from '../../ui/field';
import { lockClosedOutline, personOutline } from '../../ui/startup-icons';
import { Form } from '../../ui/form';
import { Logo } from '../../ui/logo';
import { ShowPassword } from '../../ui/show-password';
import { signInErrorAlert } from './sign-in-error-alert';

@Component({
  selector: 'page-login',
  imports: [ActionButton, Field, Form, IonButton, IonContent, Logo, ShowPassword, TranslatePipe],
  template: `
    <ion-content>
      <main>
        <div class="street"></div>
        <ui-form
          [submitLabel]="'common.login' | translate"
          [canSubmit]="!!email() && !!password()"
          [busy]="busy()"
          (submitted)="login()"
        >
          <ui-logo role="heading" aria-level="1" [showName]="true" />
          <ui-field
            inputMode="email"
            autocomplete="username"
            [icon]="personIcon"
            [label]="'LoginPage.email' | translate"
            [(value)]="email"
          />
          <ui-field
            autocomplete="current-password"
            enterKeyHint="go"
            [icon]="lockIcon"
            [label]="'LoginPage.password' | translate"
            [type]="showPassword() ? 'text' : 'password'"
            [(value)]="password"
          />
          <ui-show-password [label]="'common.seePassword' | translate" [(shown)]="showPassword" />
        </ui-form>
        <nav>
          <ion-button fill="clear" (click)="goToForgotPassword()">{{
            'LoginPage.forgot_password' | translate
          }}</ion-button>
          <ion-button fill="clear" (click)="goToSignUp()">{{
            'LoginPage.create_new_account' | translate
          }}</ion-button>
        </nav>
        <ui-action-button
          class="demo"
          kind="secondary"
          [label]="'LoginPage.demoAccount' | translate"
          (click)="loginDemo()"
        />
      </main>
    </ion-content>
  `,
  styles: `
    ion-content {
      --padding-start: 0;
      --padding-end: 0;
      --padding-bottom: 0;
    }
    main {
      display: flex;
      flex-direction: column;
      min-height: 100%;
      padding: env(safe-area-inset-top) 0 calc(8px + env(safe-area-inset-bottom));
    }
    main > :not(.street) {
      box-sizing: border-box;
      width: min(100%, 488px);
      margin-inline: auto;
      padding-inline: 24px;
    }
    .street {
      flex: none;
      height: min(138px, 16.4vh);
      margin-top: 10.4vh;
      background: url('/assets/img/street.svg') center / auto 100% repeat-x;
    }
    ui-logo {
      margin: 40px 0 28px;
    }
    ui-show-password {
      margin-bottom: 20px;
    }
    nav {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
    }
    nav ion-button {
      margin-inline: -8px;
    }
    .demo {
      margin-top: auto;
      padding-top: 24px;
    }
  `,
})
export class LoginPage {
  protected readonly personIcon = personOutline;
  protected readonly lockIcon = lockClosedOutline;
  protected readonly email = signal('');
  protected readonly password = signal('');
  protected readonly showPassword = signal(false);
  protected readonly busy = signal(false);

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly session = inject(SessionService);
  private readonly navCtrl = inject(NavService);
  private readonly phone = inject(Phone);
  private readonly shortcuts = inject(SiriShortcutsService);
  private readonly ty = inject(TyService);
  private readonly showError = signInErrorAlert();
  private readonly partner = partnerId();
  private readonly leave = pageCloser('LoginPage');

  constructor() {
    void this.ty.logout();
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((query) => {
        if (query.get('d') === '1') this.loginDemo();
      });
  }

  protected login = () =>
    this.signIn({
      email: this.email(),
      password: this.password(),
      loginType: 'password',
      partner: this.partner,
    });
  protected loginDemo = () => this.signIn({ ...AppConstants.DEMO_LOGIN, loginType: 'password' });
  protected goToSignUp = () => this.navCtrl.push('SignupPage');
  protected goToForgotPassword = () => this.navCtrl.push('ForgotPasswordDetailsPage');

  private signIn(body: UserLoginObject) {
    if (this.busy()) return;
    this.busy.set(true);
    const refused = (failure?: HttpErrorObject) => {
      this.busy.set(false);
      this.showError(failure);
    };
    this.ds.postLogin(body, (reply) => this.afterLogin(reply, body).catch(refused), refused);
  }

  private async afterLogin(reply: LoginSession, body: UserLoginObject) {
    await this.session.start(reply, body);
    if (!reply.user.homes?.length) return this.leaveFor('SetupPage');
    this.local.setInternetStatus('online');
    await this.leaveFor('TabsPage');
    this.siriShortcutsDonate();
    if (this.ty.isTyEnabled()) this.ty.login().catch(() => undefined);
  }

  /** Replaces the previous user's Siri shortcuts with this user's switches and scenes. */
  private siriShortcutsDonate() {
    if (this.phone.kind !== 'ios') return;
    const home = this.local.getCurrentHome() ?? '';
    const removed = this.shortcuts.logoutAction();
    const failed = (failure?: HttpErrorObject) =>
      console.error('Siri shortcuts could not be updated', failure);
    this.ds.getSboards(
      home,
      (devices) => void removed.then(() => this.shortcuts.loginAction(devices)),
      failed,
      false,
      'wubodevice,swappliance,room',
    );
    this.ds.getAllScenes(
      home,
      ({ scenes }) => void removed.then(() => this.shortcuts.loginSceneAction(scenes)),
      failed,
    );
  }

  private async leaveFor(page: 'SetupPage' | 'TabsPage') {
    await this.leave(() => this.navCtrl.navigateRoot(page));
    this.busy.set(false);
  }
}
