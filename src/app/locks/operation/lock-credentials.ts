/*
 * Lists the credentials of one kind and hands taps on to LockSettingsState. The kind input selects
 * both the texts and the list, so a change of kind switches the whole view. The class itself
 * starts no loading: it watches the list's value and renders more of its rows as the user nears
 * the end.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { FloatingButton } from '../../ui/floating-button';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { EmptyState } from '../../ui/empty-state';
import { DataStatusRow } from '../../ui/data-status-row';
import { Row } from '../../ui/row';
import { CredentialKind } from '../credentials/credential';
import { LockSettingsState } from './lock-settings-state';

/**
 * Translation keys. The Record type makes the compiler demand an entry for each kind, so a kind
 * added to CredentialKind cannot be left without texts.
 */
const textsByKind: Record<CredentialKind, { head: string; empty: string; add: string }> = {
  fingerprint: {
    head: 'LockLockPage.registeredFingerPrints',
    empty: 'LockLockPage.noRegisteredFingerPrints',
    add: 'LockLockPage.addFingerprint',
  },
  passcode: {
    head: 'LockLockPage.registeredPasscodes',
    empty: 'LockLockPage.noRegisteredPasscodes',
    add: 'LockLockPage.addPasscode',
  },
  keycard: {
    head: 'LockLockPage.registeredKeyCards',
    empty: 'LockLockPage.noRegisteredKeyCards',
    add: 'LockLockPage.addKeyCard',
  },
};

/** A third-party lock's credentials of one kind. */
@Component({
  selector: 'locks-credentials',
  imports: [
    FloatingButton,
    EmptyState,
    IonContent,
    IonList,
    IonListHeader,
    ListEnd,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  host: { style: 'display: contents' },
  template: `
    <ion-content class="narrow">
      @if (list().value()?.length === 0) {
        <ui-empty-state [heading]="text().empty | translate" />
      } @else {
        <ion-list>
          <ion-list-header>{{ text().head | translate }}</ion-list-header>
          @for (row of renderedRows.rows(); track $index) {
            <ui-row
              opens="page"
              [label]="
                row.fingerprintName ||
                row.keyboardPwdName ||
                row.cardName ||
                (kind() === 'passcode'
                  ? ('LockLockPage.customPasscode' | translate: { number: $index + 1 })
                  : '')
              "
              (click)="settings.openCredential(kind(), row)"
            />
          }
          <ui-data-status-row [data]="list()" />
        </ion-list>
        @if (renderedRows.hasMore()) {
          <ui-list-end (approached)="renderedRows.renderMore()" />
        }
      }
      <ui-floating-button
        slot="fixed"
        [label]="text().add | translate"
        (click)="settings.addCredential(kind())"
      />
    </ion-content>
  `,
})
export class LockCredentials {
  /**
   * Has no value until the parent binds it and throws if read earlier, which is why the fields
   * below read it inside computed().
   */
  readonly kind = input.required<CredentialKind>();
  protected readonly text = computed(() => textsByKind[this.kind()]);
  protected readonly settings = inject(LockSettingsState);
  /**
   * While its value() is undefined, the empty state stays away, because only a length of exactly 0
   * brings it up; the heading and the status row are shown instead.
   */
  protected readonly list = computed(() => this.settings.lists[this.kind()]);
  /**
   * An undefined list counts as no rows. The template numbers nameless passcodes by their place
   * among all rows, named ones included: a nameless one at index 2 becomes number 3.
   */
  protected readonly renderedRows = scrollRows(computed(() => this.list().value() ?? []));
}
