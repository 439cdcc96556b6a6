/*
 * Collects the present password and the new one twice, and hands them to `PasswordChange` once the
 * two new entries agree. Submitting runs `getOtpPassword`, which compares them and starts
 * `sending`. The result of the change decides between staying on the page and leaving it with a
 * message.
 */
import { Component, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { pageCloser } from '../../core/pages/page-closer';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { ShowPassword } from '../../ui/show-password';
import { PasswordChange } from './password-change';

@Component({
  selector: 'page-change-password',
  imports: [Field, FormPage, IonList, IonListHeader, ShowPassword, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayProfilePage"
      [title]="'ChangePasswordPage.title' | translate"
      [submitLabel]="'ChangePasswordPage.update' | translate"
      [busy]="sending.busy()"
      (submitted)="getOtpPassword()"
    >
      <ion-list>
        <ion-list-header>{{ 'ChangePasswordPage.update' | translate }}</ion-list-header>
        @for (field of fields; track field.label) {
          <ui-field
            [type]="shown() ? 'text' : 'password'"
            [autocomplete]="field.autocomplete"
            [label]="field.label | translate"
            [placeholder]="field.label | translate"
            [value]="field.text() ?? ''"
            (valueChange)="field.text.set($event)"
          />
        }
      </ion-list>
      <ui-show-password [label]="'ChangePasswordPage.show' | translate" [(shown)]="shown" />
    </ui-form-page>
  `,
  styles: `
    ui-show-password {
      justify-content: end;
    }
  `,
})
export class ChangePasswordPage {
  private readonly password = inject(PasswordChange);
  private readonly say = inject(Say);
  private readonly leave = pageCloser('ChangePasswordPage', 'DisplayProfilePage');

  private readonly currentPassword = createField('ChangePasswordPage.present', 'current-password');
  private readonly newPassword = createField('ChangePasswordPage.new', 'new-password');
  private readonly repeatedPassword = createField('ChangePasswordPage.reEnter', 'new-password');
  /**
   * Holds the same objects as the three fields above, so what the template writes is what
   * `sending` reads. The order here is the order on the page.
   */
  protected readonly fields = [this.currentPassword, this.newPassword, this.repeatedPassword];
  /**
   * One switch for all the fields: they change between hidden and plain text together.
   */
  protected readonly shown = signal(false);
  /**
   * Its `busy` state is bound to the form while the change is under way.
   */
  protected readonly sending = exclusiveAction(async () => {
    const old_password = this.currentPassword.text();
    const new_password = this.newPassword.text();
    const result = await this.password.change({ old_password, new_password });
    // Ends without a message and leaves the page and its entries as they are.
    if (result === 'aborted') return;
    // An object carries the reason for a refusal. The page stays open so that the user can correct
    // the entries.
    if (typeof result === 'object') return this.say.alert('common.error', result.refusal);
    // Any other text that gets here becomes part of a dictionary key, so a new result of `change`
    // needs an entry under `ChangePasswordPage`.
    if (result === 'changed') this.say.toast('ChangePasswordPage.updateSuccess');
    else this.say.longToast(`ChangePasswordPage.${result}`);
    return this.leave();
  });

  /**
   * The entries are compared here because `change` receives the new password just once and could
   * not notice a typing error.
   */
  protected getOtpPassword() {
    if (this.newPassword.text() === this.repeatedPassword.text()) void this.sending();
    else this.say.alert('ChangePasswordPage.noMatch', 'ChangePasswordPage.passError');
  }
}

/**
 * Declared below the class that uses it, which works because the fields are initialized when the
 * page is created, after the module has run.
 */
const createField = (label: string, autocomplete: 'current-password' | 'new-password') => ({
  label,
  autocomplete,
  text: signal<string | undefined>(undefined),
});
