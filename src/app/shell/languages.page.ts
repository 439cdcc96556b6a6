/*
 * Lets the user choose the application's language from those the i18n service supports. The `lang`
 * signal feeds the select: it takes the new value at once, and the change itself follows. If that
 * fails, the stored preference is read again and shown instead.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { I18nService } from '../core/language/i18n.service';
import { PageHeader } from '../ui/page-header';

@Component({
  selector: 'page-languages',
  imports: [
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'LanguagesPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'LanguagesPage.title' | translate }}</ion-list-header>
        <ion-item>
          <ion-select
            interface="action-sheet"
            [label]="'LanguagesPage.appLang' | translate"
            [cancelText]="'common.cancel' | translate"
            [value]="lang()"
            (ionChange)="useLanguage($event.detail.value)"
          >
            @for (language of availableLanguages; track language.value) {
              <ion-select-option [value]="language.value">{{ language.name }}</ion-select-option>
            }
          </ion-select>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
})
export class LanguagesPage {
  private readonly i18n = inject(I18nService);
  /**
   * `Object.values` drops the keys, so the template relies on the `value` and `name` inside each
   * entry.
   */
  protected readonly availableLanguages = Object.values(this.i18n.SUPPORTED_LANGUAGES);
  /**
   * Shown until the stored preference, which is read asynchronously, has arrived.
   */
  protected readonly lang = signal('en');

  constructor() {
    void this.getSelectedLang();
  }

  protected async useLanguage(code: string) {
    // Set before the attempt so that a failure has something to undo. If the signal still held the
    // old language, setting it to the same value would count as no change, and the select would go
    // on showing the rejected choice.
    this.lang.set(code);
    try {
      await this.i18n.changeLanguage(code);
    } catch (error) {
      console.error(`The language ${code} cannot be used`, error);
      await this.getSelectedLang();
    }
  }

  private async getSelectedLang() {
    // A failed read and a missing preference both end as `en`, so neither caller has to handle a
    // rejected read.
    this.lang.set((await this.i18n.getLanguageFromPrefs().catch(() => undefined)) ?? 'en');
  }
}
