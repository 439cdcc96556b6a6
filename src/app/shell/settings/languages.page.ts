/*
 * Lets the user pick the language of the app from a list built once from the supported languages.
 * The choice is shown at once and then applied. If applying it fails, the stored preference is
 * read again, so the list does not go on showing a language that could not be loaded.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { I18nService } from '../../core/language/i18n.service';
import { PageHeader } from '../../ui/page-header';
import { Choice } from '../../ui/prompts/pick-one';
import { Select } from '../../ui/select';

@Component({
  selector: 'page-languages',
  imports: [IonContent, IonList, IonListHeader, PageHeader, Select, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'LanguagesPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'LanguagesPage.title' | translate }}</ion-list-header>
        <ui-select
          [label]="'LanguagesPage.appLang' | translate"
          [choices]="languages"
          [value]="lang()"
          (chosen)="useLanguage($event)"
        />
      </ion-list>
    </ion-content>
  `,
})
export class LanguagesPage {
  private readonly i18n = inject(I18nService);
  /**
   * A language with the name German and the native name Deutsch becomes "Deutsch (German)";
   * without a native name the label is just "German".
   */
  protected readonly languages = Object.values(this.i18n.SUPPORTED_LANGUAGES).map(
    ({ name, nativeName, value }): Choice<string> => ({
      label: nativeName ? `${nativeName} (${name})` : name,
      value,
    }),
  );
  /**
   * Shown until the stored preference has been read.
   */
  protected readonly lang = signal('en');

  constructor() {
    void this.getSelectedLang();
  }

  protected async useLanguage(code: string) {
    this.lang.set(code);
    try {
      await this.i18n.changeLanguage(code);
    } catch (error) {
      console.error(`The language ${code} could not be loaded`, error);
      await this.getSelectedLang();
    }
  }

  private async getSelectedLang() {
    // A failed read and a missing preference both end in 'en', so this method does not reject.
    this.lang.set((await this.i18n.getLanguageFromPrefs().catch(() => undefined)) ?? 'en');
  }
}
