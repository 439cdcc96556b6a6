/*
 * Takes an email address, requests an OTP for it and then opens the next page with the same
 * address. Submitting the form runs `goToOTP`, which normalises the input, answers an empty one
 * with a toast and hands the request to `sending`. The busy state of that object also drives the
 * submit button.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { partnerId } from '../core/brand/environment';
import { Say } from '../core/dialogs/say.service';
import { oneAtATime } from '../core/pages/attempts';
import { onScreen } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';

@Component({
  selector: 'page-forgot-password-details',
  imports: [ActionButton, Field, IonContent, IonList, PageHeader, TranslatePipe],
  template: `
    <ui-page-header backTo="/login" [title]="'ForgotPasswordDetailsPage.title' | translate" />
    <ion-content class="narrow">
      <form novalidate (submit)="$event.preventDefault(); goToOTP()">
        <ion-list>
          <ui-field
            autocomplete="username"
            keyboard="email"
            enter="go"
            [label]="'ForgotPasswordDetailsPage.label' | translate"
            [(value)]="email"
          />
        </ion-list>
        <ui-action-button
          type="submit"
          [label]="'common.submit' | translate"
          [busy]="sending.busy()"
        />
      </form>
    </ion-content>
  `,
})
export class ForgotPasswordDetailsPage {
  protected readonly email = signal('');
  protected readonly sending = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly isShown = onScreen('ForgotPasswordDetailsPage');
  private readonly partner = partnerId();

  /**
   * The template calls `preventDefault()` first. No Angular forms module is imported here, so the
   * browser would otherwise submit the form itself and reload the application.
   */
  protected goToOTP() {
    // Input of spaces alone becomes empty here and stops at the next line. The normalised value
    // goes both into the request and on to the next page, so the two cannot differ in case or
    // surrounding spaces.
    const email = this.email().trim().toLowerCase();
    if (!email) return this.say.toast('ForgotPasswordDetailsPage.toastEmailMessage');
    // `isShown` is called when the request has succeeded, not when it is sent: a user who has left
    // in the meantime is not pulled to the next page.
    this.sending.send(
      (ok, err) => this.ds.postRequestOtp({ email, partner: this.partner }, ok, err),
      () => this.isShown() && this.navCtrl.push('ForgotPasswordPage', { email }),
    );
  }
}
