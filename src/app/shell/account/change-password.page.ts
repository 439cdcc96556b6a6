import { Component, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { oneRequest } from '../../core/pages/attempts';
import { leaving } from '../../core/pages/leaving';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { ShowPassword } from '../../ui/show-password';

@Component({
  selector: 'page-change-password',
  imports: [Field, FormPage, IonList, IonListHeader, ShowPassword, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayProfilePage"
      [title]="'ChangePasswordPage.title' | translate"
      [action]="'ChangePasswordPage.update' | translate"
      [busy]="sending.busy()"
      (send)="getOtpPassword()"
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
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly leave = leaving('ChangePasswordPage', 'DisplayProfilePage');

  private readonly present = field('ChangePasswordPage.present', 'current-password');
  private readonly new = field('ChangePasswordPage.new', 'new-password');
  private readonly again = field('ChangePasswordPage.reEnter', 'new-password');
  protected readonly fields = [this.present, this.new, this.again];
  protected readonly shown = signal(false);
  protected readonly sending = oneRequest();

  protected getOtpPassword() {
    const old_password = this.present.text();
    const new_password = this.new.text();
    if (new_password !== this.again.text()) {
      this.say.alert('ChangePasswordPage.noMatch', 'ChangePasswordPage.passError');
      return;
    }
    this.sending.send<{ status?: number; err?: string }>(
      (ok, err) => this.ds.postUpdatePass({ old_password, new_password }, ok, err),
      ({ status, err = '' }) => {
        if (status === 0) return this.say.alert('common.error', err);
        this.keepForRelogin(new_password);
        this.say.toast('ChangePasswordPage.updateSuccess');
        return this.leave();
      },
      () => {
        this.say.longToast('ChangePasswordPage.failed');
        this.leave();
      },
    );
  }

  /** The silent sign-in replays what is stored. */
  private keepForRelogin(password = '') {
    const login = this.local.getUserLoginObject();
    if (login && login.password) this.local.setUserLoginObject({ ...login, password });
  }
}

const field = (label: string, autocomplete: 'current-password' | 'new-password') => ({
  label,
  autocomplete,
  text: signal<string | undefined>(undefined),
});
