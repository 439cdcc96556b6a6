import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { visibleLength } from '../../core/help/values';
import { HomesState } from '../../core/homes/homes-state';
import { isAnswered } from '../../core/model/http-error';
import { User } from '../../core/model/user';
import { oneRequest } from '../../core/pages/attempts';
import { leaving } from '../../core/pages/leaving';
import { visitOf } from '../../core/pages/visit';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';

declare module '../../core/pages/page-records' {
  interface PageRecords {
    EditProfilePage: { user: Partial<User> };
  }
}

@Component({
  selector: 'page-edit-profile',
  imports: [Field, FormPage, IonList, IonListHeader, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayProfilePage"
      [title]="'EditProfilePage.title' | translate"
      [action]="'EditProfilePage.update' | translate"
      [ready]="name() === user().name || !isTooShort()"
      [busy]="sending.busy()"
      (send)="updateProfile()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditProfilePage.details' | translate }}</ion-list-header>
        <ui-field
          autocomplete="name"
          capitals="words"
          enter="done"
          [label]="'EditProfilePage.name' | translate"
          [placeholder]="'EditProfilePage.enterName' | translate"
          [(value)]="name"
        />
      </ion-list>
    </ui-form-page>
  `,
})
export class EditProfilePage {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly say = inject(Say);
  private readonly leave = leaving('EditProfilePage');

  private readonly visit = visitOf('EditProfilePage');
  protected readonly user = computed(() => this.visit()?.user ?? {});
  protected readonly name = linkedSignal(() => this.user().name ?? '');
  protected readonly isTooShort = computed(() => visibleLength(this.name().trim()) < 3);
  protected readonly sending = oneRequest();

  protected updateProfile() {
    if (this.isTooShort()) return this.say.alert('common.error', 'EditProfilePage.nameError');
    const name = this.name().trim();
    // The default appliances are read as records and written as ids.
    const {
      default_home: _home,
      default_appliances: _appliances,
      email: _email,
      gender: _gender,
      ...record
    } = this.user();
    this.sending.send(
      (ok, err) => this.ds.putEditProfile({ ...record, name }, ok, err),
      () => {
        this.say.toast('EditProfilePage.updated');
        this.local.setUser({ ...this.local.getUser(), name });
        this.homes.followAccount();
        return this.leave();
      },
      (failure) => isAnswered(failure) && this.say.longToast('common.notSaved'),
    );
  }
}
