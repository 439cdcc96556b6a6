import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { partnerId } from '../../core/brand/environment';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { pageCloser } from '../../core/pages/page-closer';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter, whenPageEntered } from '../../core/pages/on-page-enter';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { ShowPassword } from '../../ui/show-password';
import { CodeStep } from './code-step';
import { isPasswordTooShort } from './validate-sign-up';
import { recoverBySignIn } from './recover-by-sign-in';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    ForgotPasswordPage: { email: string } | undefined;
  }
}

@Component({
  selector: 'page-forgot-password',
  imports: [Field, FormPage, IonButton, IonList, IonListHeader, ShowPassword, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/forgot-password-details"
      [title]="'common.enterOtp' | translate"
      [submitLabel]="'common.submit' | translate"
      [busy]="sending.busy()"
      (submitted)="resetPass()"
    >
      <ion-list>
        <ion-list-header>{{ 'ForgotPasswordPage.optDescription' | translate }}</ion-list-header>
        <ui-field
          autocomplete="one-time-code"
          [label]="'ForgotPasswordPage.otpLabel' | translate"
          [placeholder]="'ForgotPasswordPage.otpPlaceholder' | translate"
          [(value)]="otp"
        />
      </ion-list>
      <ion-button fill="clear" (click)="resendOTP()">{{
        'common.resendOtp' | translate
      }}</ion-button>
      <ion-list>
        <ui-field
          autocomplete="new-password"
          enterKeyHint="go"
          [label]="'ForgotPasswordPage.newPassword' | translate"
          [placeholder]="'ForgotPasswordPage.newPasswordPlaceholder' | translate"
          [type]="showPassword() ? 'text' : 'password'"
          [(value)]="password"
        />
      </ion-list>
      <ui-show-password [label]="'common.seePassword' | translate" [(shown)]="showPassword" />
    </ui-form-page>
  `,
  styles: `
    ion-button {
      margin-inline-start: -8px;
    }
  `,
})
export class ForgotPasswordPage {
  protected readonly otp = signal('');
  protected readonly password = signal('');
  protected readonly showPassword = signal(false);
  protected readonly sending = exclusiveRequest();
  private readonly resending = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly leave = pageCloser('ForgotPasswordPage');
  private readonly recoverBySignIn = recoverBySignIn();
  private readonly partner = partnerId();
  private readonly codeStep = inject(CodeStep);
  private email = this.codeStep.find('ForgotPasswordPage')?.email ?? '';

  constructor() {
    onPageEnter(() => {
      const params = this.navCtrl.takeParams('ForgotPasswordPage');
      if (!params) return;
      this.email = params.email;
      this.codeStep.start('ForgotPasswordPage', params);
    });
    inject(DestroyRef).onDestroy(() => this.codeStep.end('ForgotPasswordPage'));
    // Without a request there is no code to enter.
    void whenPageEntered().then(() => !this.email && this.navCtrl.navigateRoot('LoginPage'));
  }

  protected resetPass() {
    const otp = this.otp().trim();
    const password = this.password();
    if (this.sending.busy()) return;
    if (!otp) return this.say.toast('ForgotPasswordPage.otpToast');
    if (!password) return this.say.toast('ForgotPasswordPage.passwordToast');
    if (isPasswordTooShort(password))
      return this.say.toast('ForgotPasswordPage.passwordLengthToast');
    const body = { otp, password, email: this.email, partner: this.partner };
    this.sending.send(
      (ok, err) => this.ds.postResetPass(body, ok, this.recoverBySignIn(body, ok, err)),
      () => {
        this.say.longToast('ForgotPasswordPage.success');
        return this.leave(() => this.navCtrl.navigateRoot('LoginPage'));
      },
    );
  }

  protected resendOTP() {
    const { email, partner } = this;
    this.resending.send(
      (ok, err) => this.ds.postResendOTP({ purpose: 'forgot_password', email, partner }, ok, err),
      () => {
        this.codeStep.renew('ForgotPasswordPage');
        this.say.toast('ForgotPasswordPage.otpSend');
      },
    );
  }
}
