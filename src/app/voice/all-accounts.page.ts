import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { logoAmazon, logoGoogle } from 'ionicons/icons';
import { modalOpener } from '../core/dialogs/modal-opener';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { SettingsAlexaPage } from './settings-alexa.modal';
import { SettingsGooglePage } from './settings-google.modal';

/** The voice assistants that can command the home. */
@Component({
  selector: 'page-all-accounts',
  imports: [IonContent, IonList, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'AllAccountsPage.title' | translate" />
    <ion-content>
      <ion-list>
        <ui-row
          opens="page"
          [icon]="icons.logoGoogle"
          [label]="'AllAccountsPage.google' | translate"
          (click)="openGoogle()"
        />
        <ui-row
          opens="page"
          [icon]="icons.logoAmazon"
          [label]="'AllAccountsPage.alexa' | translate"
          (click)="openAlexa()"
        />
      </ion-list>
    </ion-content>
  `,
})
export class AllAccountsPage {
  protected readonly icons = { logoAmazon, logoGoogle };
  private readonly open = modalOpener();
  protected openGoogle = () => this.open({ component: SettingsGooglePage });
  protected openAlexa = () => this.open({ component: SettingsAlexaPage });
}
