/*
 * Shows who publishes the application and which version is running. The values are worked out
 * once, when the page is created, from the brand environment and the kind of phone. Builds that
 * are not for production also list the server address and the broker address.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { AppVersions, PartnerAppVersions } from '../core/brand/app-versions';
import { ENVIRONMENT, maker } from '../core/brand/environment';
import { TimePipe } from '../core/language/localized-time';
import { BrokerConnection } from '../core/transport/broker-connection';
import { Phone } from '../platform/phone/phone';
import { Logo } from '../ui/logo';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

/**
 * For a partner brand the build row shows the version of the common application instead of a build
 * number, so the row tells which shared code the branded application rests on.
 */
@Component({
  selector: 'page-about',
  imports: [IonContent, IonList, Logo, PageHeader, Row, TimePipe, TranslatePipe],
  template: `
    <ui-page-header [title]="'AboutPage.about' | translate" backTo="/app/settings" />
    <ion-content>
      <div class="publisher">
        <ui-logo />
        <h2>{{ publisher?.full_name }}</h2>
        <p class="quiet">{{ publisher?.location }}</p>
      </div>
      <ion-list>
        <ui-row [label]="'AboutPage.platform' | translate" [value]="platform" />
        <ui-row [label]="'AboutPage.version' | translate" [value]="appVersion.version" />
        <ui-row
          [label]="'AboutPage.build' | translate"
          [value]="environment.partner ? wubo_version : appVersion.build"
        />
        <ui-row
          [label]="'AboutPage.date' | translate"
          [value]="appVersion.build_date | time: 'date'"
        />
      </ion-list>
      @if (!environment.prod) {
        <ion-list>
          <ui-row [label]="'AboutPage.base' | translate" [value]="environment.BASE_URL" />
          <ui-row [label]="'AboutPage.host' | translate" [value]="brokerAddress" />
        </ion-list>
      }
    </ion-content>
  `,
  styles: `
    .publisher {
      display: grid;
      justify-items: center;
      padding: var(--space-6) 0 var(--space-8);
      text-align: center;
      overflow-wrap: anywhere;
    }
    ui-logo {
      font-size: 52px;
    }
    h2 {
      margin: var(--space-4) 0 0;
      font: var(--type-page);
    }
    p {
      margin: 2px 0 0;
    }
  `,
})
export class AboutPage {
  /**
   * Must stay above publisher, which reads it during initialization; in the same way platform must
   * precede the two version fields.
   */
  protected readonly environment = inject(ENVIRONMENT);
  /**
   * partner_meta can be absent, which is why the template reads it with ?. and leaves the name and
   * location blank in that case.
   */
  protected readonly publisher = this.environment.partner ? this.environment.partner_meta : maker;
  /**
   * Any kind other than 'ios' counts as Android. The result is both the text of the platform row
   * and the key into the version tables, so its spelling must match their keys.
   */
  protected readonly platform = inject(Phone).kind === 'ios' ? 'iOS' : 'Android';
  protected readonly appVersion = PartnerAppVersions[this.platform];
  /** Version of the common application that all brands share. */
  protected readonly wubo_version = AppVersions[this.platform].version;
  /**
   * Read on every build, but displayed only when environment.prod is false.
   */
  protected readonly brokerAddress = inject(BrokerConnection).address;
}
