import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../../core/dialogs/say.service';
import { visibleLength } from '../../core/utils/values';
import { hasResponse } from '../../core/model/http-error';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { pageCloser } from '../../core/pages/page-closer';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { formDraft } from '../../core/pages/form-draft';
import { DataService } from '../../core/rest/data.service';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { Profile } from './profile';

@Component({
  selector: 'page-edit-profile',
  imports: [Field, FormPage, IonList, IonListHeader, TranslatePipe],
  template: `
    <ui-form-page
      backTo="/app/settings/DisplayProfilePage"
      [title]="'EditProfilePage.title' | translate"
      [submitLabel]="'EditProfilePage.update' | translate"
      [canSubmit]="draft().name === user().name || !isTooShort()"
      [busy]="sending.busy()"
      (submitted)="updateProfile()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditProfilePage.details' | translate }}</ion-list-header>
        <ui-field
          autocomplete="name"
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'EditProfilePage.name' | translate"
          [placeholder]="'EditProfilePage.enterName' | translate"
          [value]="draft().name"
          (valueChange)="draft.change({ name: $event })"
        />
      </ion-list>
    </ui-form-page>
  `,
})
export class EditProfilePage {
  private readonly ds = inject(DataService);
  private readonly profile = inject(Profile);
  private readonly say = inject(Say);
  private readonly leave = pageCloser('EditProfilePage');

  protected readonly user = computed(() => this.profile.user.value() ?? {});
  protected readonly draft = formDraft(() => ({ name: this.user().name ?? '' }));
  protected readonly isTooShort = computed(() => visibleLength(this.draft().name.trim()) < 3);
  protected readonly sending = exclusiveRequest();

  constructor() {
    // Not loaded yet after a reload.
    onPageEnter(() => this.profile.user.value() ?? this.profile.refresh());
  }

  protected updateProfile() {
    if (this.isTooShort()) return this.say.alert('common.error', 'EditProfilePage.nameError');
    const name = this.draft().name.trim();
    // The cloud returns `default_appliances` as records but expects ids.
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
        this.profile.applyName(name);
        return this.leave();
      },
      (failure) => hasResponse(failure) && this.say.longToast('common.notSaved'),
    );
  }
}
