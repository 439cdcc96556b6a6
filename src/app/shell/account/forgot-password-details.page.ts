import { Component, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { partnerId } from '../../core/brand/environment';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { pageVisibility } from '../../core/pages/page-closer';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';

@Component({
  selector: 'page-forgot-password-details',
  imports: [Field, FormPage, IonList, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/login"
      [title]="'ForgotPasswordDetailsPage.title' | translate"
      [submitLabel]="'common.submit' | translate"
      [busy]="sending.busy()"
      (submitted)="goToOTP()"
    >
      <ion-list>
        <ui-field
          autocomplete="username"
          inputMode="email"
          enterKeyHint="go"
          [label]="'ForgotPasswordDetailsPage.label' | translate"
          [(value)]="email"
        />
      </ion-list>
    </ui-form-page>
  `,
})
export class ForgotPasswordDetailsPage {
  protected readonly email = signal('');
  protected readonly sending = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly isShown = pageVisibility('ForgotPasswordDetailsPage');
  private readonly partner = partnerId();

  protected goToOTP() {
    const email = this.email().trim().toLowerCase();
    if (!email) return this.say.toast('ForgotPasswordDetailsPage.toastEmailMessage');
    this.sending.send(
      (ok, err) => this.ds.postRequestOtp({ email, partner: this.partner }, ok, err),
      () => this.isShown() && this.navCtrl.push('ForgotPasswordPage', { email }),
    );
  }
}
