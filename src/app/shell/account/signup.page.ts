/*
 * Collects the details of a new account and, once the cloud has sent a code, asks for that code on
 * the same page. The signal pendingSignUp decides which of the two forms is shown and keeps the
 * submitted values for the second request. Control passes from signupp through the validation to
 * the first request, then from checkOTP to loginHere, which starts the session and opens the setup
 * page. CodeStep holds the pending sign-up outside the page, so a newly created page can go on
 * with the code.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { ENVIRONMENT, partnerId } from '../../core/brand/environment';
import { partners } from '../../core/brand/partners';
import { Say } from '../../core/dialogs/say.service';
import { HelpService } from '../../core/utils/help.service';
import { splitMarkedText } from '../../core/language/text-pieces';
import { LoginSession, UserLoginObject } from '../../core/model/user';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { pageCloser, pageVisibility } from '../../core/pages/page-closer';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { SessionService } from '../../core/rest/session.service';
import { LocalService } from '../../core/storage/local.service';
import { Field } from '../../ui/field';
import { Form } from '../../ui/form';
import { PageHeader } from '../../ui/page-header';
import { ShowPassword } from '../../ui/show-password';
import { recoverBySignIn } from './recover-by-sign-in';
import { validateSignUp } from './validate-sign-up';
import { CodeStep } from './code-step';
import { localizedCountries } from './countries';
import { signInErrorAlert } from './sign-in-error-alert';

/**
 * The fields are bound to signals of the class, so their values outlast the switch between the two
 * forms. The pending sign-up is handed to the translation as its parameters, which lets the header
 * text quote submitted values. Inside the country loop, country means the loop's item and hides
 * the signal of that name.
 */
@Component({
  selector: 'page-signup',
  imports: [
    Field,
    Form,
    IonButton,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    PageHeader,
    ShowPassword,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/login" [title]="'SignupPage.title' | translate" />
    <ion-content class="narrow">
      @if (pendingSignUp(); as requested) {
        <ui-form
          [submitLabel]="'common.submit' | translate"
          [busy]="sending.busy()"
          (submitted)="checkOTP()"
        >
          <ion-list>
            <ion-list-header>
              {{
                (asksPhone() ? 'SignupPage.sentToBoth' : 'SignupPage.sent') | translate: requested
              }}
            </ion-list-header>
            <ui-field
              autocomplete="one-time-code"
              enterKeyHint="go"
              [label]="'SignupPage.otp' | translate"
              [(value)]="otp"
            />
          </ion-list>
          <ion-button fill="clear" (click)="resendOTP()">{{
            'common.resendOtp' | translate
          }}</ion-button>
        </ui-form>
      } @else {
        <ui-form
          [submitLabel]="'SignupPage.signUp' | translate"
          [busy]="sending.busy()"
          (submitted)="signupp()"
        >
          <ion-list>
            <ion-list-header>{{ 'SignupPage.details' | translate }}</ion-list-header>
            <ui-field
              autocomplete="name"
              autocapitalize="words"
              [label]="'SignupPage.name' | translate"
              [(value)]="name"
            />
            <ui-field
              autocomplete="email"
              inputMode="email"
              [label]="'SignupPage.email' | translate"
              [(value)]="email"
            />
            @if (intl_support) {
              <ion-item>
                <ion-select
                  [label]="'SignupPage.country' | translate"
                  [cancelText]="'common.cancel' | translate"
                  [okText]="'common.okay' | translate"
                  [value]="country()"
                  (ionChange)="country.set($event.detail.value)"
                >
                  @for (country of countries; track country.code) {
                    <ion-select-option [value]="country.name">{{ country.text }}</ion-select-option>
                  }
                </ion-select>
              </ion-item>
            }
            @if (asksPhone()) {
              <ui-field
                autocomplete="tel-national"
                inputMode="numeric"
                [label]="'SignupPage.mobileNumber' | translate"
                [(value)]="phone"
              />
            }
            <ui-field
              autocomplete="new-password"
              [label]="'SignupPage.password' | translate"
              [type]="showPassword() ? 'text' : 'password'"
              [(value)]="password"
            />
            <ui-field
              autocomplete="new-password"
              enterKeyHint="go"
              [label]="'SignupPage.repeatPassword' | translate"
              [type]="showPassword() ? 'text' : 'password'"
              [(value)]="repeatedPassword"
            />
          </ion-list>
          <ui-show-password [label]="'common.seePassword' | translate" [(shown)]="showPassword" />
        </ui-form>
        <p>
          {{ 'SignupPage.member' | translate }}
          <button type="button" class="link" (click)="goBack()">
            {{ 'common.login' | translate }}
          </button>
        </p>
        <p class="quiet">
          @for (piece of agreement(); track $index) {
            @switch (piece.tag) {
              @case ('terms') {
                <button type="button" class="link" (click)="help.goToTerms()">
                  {{ piece.text }}
                </button>
              }
              @case ('policy') {
                <button type="button" class="link" (click)="help.goToPrivacyPolicy()">
                  {{ piece.text }}
                </button>
              }
              @default {
                <span>{{ piece.text }}</span>
              }
            }
          }
        </p>
      }
    </ion-content>
  `,
  styles: `
    ion-button {
      margin-inline-start: -8px;
    }
    p {
      margin: 24px 0;
      line-height: 1.8;
      text-align: center;
    }
  `,
})
export class SignupPage {
  protected readonly help = inject(HelpService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly session = inject(SessionService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  /**
   * Asked when an answer arrives, since the user can leave the page while a request is running.
   */
  private readonly isShown = pageVisibility('SignupPage');
  private readonly leave = pageCloser('SignupPage');
  private readonly showError = signInErrorAlert({ quoteErr: true });
  /**
   * The returned function builds the error callback for postSignUp. It also gets the success
   * callback, so a failed request can still end in a sign-in.
   */
  private readonly recoverBySignIn = recoverBySignIn();
  private readonly partner = partnerId();
  /**
   * Must stay above pendingSignUp, whose initial value is read from it: field initializers run
   * from top to bottom.
   */
  private readonly codeStep = inject(CodeStep);

  /**
   * The template turns pieces tagged 'terms' and 'policy' into buttons and shows the others as
   * plain text. A translation can place the links anywhere in its sentence but has to keep these
   * two tags.
   */
  protected readonly agreement = computed(() =>
    splitMarkedText(this.say.translate('SignupPage.agree')),
  );
  protected readonly countries = localizedCountries();
  /**
   * False if the partner has no entry or the entry does not set enable_intl. Then no country is
   * offered, a phone number is always asked for, and checkOTP sends neither country nor timezone.
   */
  protected readonly intl_support =
    partners[inject(ENVIRONMENT).partner_meta?.name ?? '']?.enable_intl ?? false;

  protected readonly name = signal('');
  protected readonly email = signal('');
  /**
   * Holds the name of a country, not the text displayed for it. asksPhone compares it with
   * 'India', so the two spellings must agree.
   */
  protected readonly country = signal('India');
  protected readonly phone = signal('');
  protected readonly password = signal('');
  protected readonly repeatedPassword = signal('');
  protected readonly showPassword = signal(false);
  protected readonly otp = signal('');
  /**
   * Shared by signupp and checkOTP, whose forms both show its busy state. Resending has its own
   * request, so asking for another code does not make the submit button look busy.
   */
  protected readonly sending = exclusiveRequest();
  private readonly resending = exclusiveRequest();
  /** Set once the cloud has sent a code; the page then asks for it. */
  protected readonly pendingSignUp = signal<
    (ReturnType<SignupPage['formValues']> & { request_id: string }) | undefined
  >(this.codeStep.find('SignupPage'));
  /**
   * With international support, only users who chose India give a phone number. The template, the
   * validation and the request bodies all depend on this: for another country the field is hidden,
   * formValues returns an empty phone and checkOTP omits it.
   */
  protected asksPhone = () => !this.intl_support || this.country() === 'India';

  constructor() {
    // Passwords are not among the restored fields and have to be typed again.
    const saved = this.codeStep.readForm();
    for (const field of ['name', 'email', 'phone'] as const) this[field].set(saved[field] ?? '');
    // Without a saved country the default stays, since an empty name would match no option and
    // would hide the phone field where countries are offered.
    if (saved.country) this.country.set(saved.country);
    // Runs when the page is destroyed, not when another page merely covers it, because Ionic keeps
    // covered pages alive.
    inject(DestroyRef).onDestroy(() => this.codeStep.end('SignupPage'));
  }

  protected signupp() {
    // Read once, so that the values checked, sent and kept for the code step are the same even if
    // the user types during the request.
    const details = this.formValues();
    const error = validateSignUp(
      { ...details, repeatedPassword: this.repeatedPassword() },
      this.asksPhone(),
    );
    if (error) return this.say.toast(error);
    this.sending.send<{ request_id: string }>(
      (ok, err) => this.ds.postRequestSignUp({ ...details, partner: this.partner }, ok, err),
      ({ request_id }) => {
        // The user has gone back, perhaps because of a typing error.
        if (!this.isShown()) return;
        // The request_id is needed by resendOTP, the details by checkOTP.
        const pending = { ...details, request_id };
        // Switches the template to the code form.
        this.pendingSignUp.set(pending);
        this.codeStep.start('SignupPage', pending);
      },
      this.showError,
    );
  }

  /**
   * Called from the code form only, which is rendered while pendingSignUp is set; hence the
   * non-null assertion.
   */
  protected checkOTP() {
    const { name, email, password, phone, country, timezone } = this.pendingSignUp()!;
    // Spreading false adds no key. Without international support the body has a phone but no
    // country or timezone; with it and a country other than India, it is the other way round.
    const body = {
      name,
      email,
      password,
      otp: this.otp().trim() || undefined,
      notification_id: this.local.getOneSignalIds(),
      partner: this.partner,
      ...(this.asksPhone() && { phone }),
      ...(this.intl_support && { country, timezone }),
    };
    // loginHere runs after the request has succeeded, so its failures need their own catch.
    this.sending.send<LoginSession>(
      (ok, err) => this.ds.postSignUp(body, ok, this.recoverBySignIn(body, ok, err)),
      (reply) => this.loginHere(reply, body).catch(this.showError),
      this.showError,
    );
  }

  protected resendOTP() {
    const { request_id } = this.pendingSignUp()!;
    const purpose = 'request_registration';
    const body = { purpose, request_id, name: this.name(), partner: this.partner } as const;
    this.resending.send(
      (ok, err) => this.ds.postResendOTP(body, ok, err),
      () => {
        // Reached only after the cloud has accepted the request, so a failed resend leaves the
        // recorded step as it was.
        this.codeStep.renew('SignupPage');
        this.say.toast('SignupPage.otpSent');
      },
    );
  }

  protected goBack = () => this.navCtrl.navigateRoot('LoginPage');

  private async loginHere(reply: LoginSession, body: UserLoginObject) {
    // They have left the page, and somebody else may be signing in. The account can be used all the same.
    if (!this.isShown()) return;
    // Awaited before the page changes: if the session cannot be started, the error reaches the
    // catch in checkOTP and the user stays on the code form.
    await this.session.start(reply, body);
    await this.leave(() => this.navCtrl.navigateRoot('SetupPage'));
  }

  /**
   * The type of pendingSignUp derives from this result, so a field added here is kept for the code
   * step too. The password is not trimmed, as spaces may belong to it. A number typed before
   * choosing another country is dropped.
   */
  private formValues = () => ({
    // Keyboards add a space after completed words.
    name: this.name().trim(),
    email: this.email().trim(),
    password: this.password(),
    phone: this.asksPhone() ? this.phone().trim() : '',
    country: this.country(),
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  });
}
