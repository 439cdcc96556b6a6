/*
 * Greets the user by first name and offers a button that goes through ProfilePage to
 * SboardListPage. A configured shop link adds a second button beside it, which hands over to
 * HelpService.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { HelpService } from '../core/utils/help.service';
import { NavService } from '../core/pages/nav.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { Logo } from '../ui/logo';

/** Shown in a home without devices; leads to adding the first one. */
@Component({
  selector: 'home-welcome',
  imports: [ActionButton, Logo, TranslatePipe],
  template: `
    <ui-logo />
    <h2>{{ 'HomePage.welcome' | translate: { name: firstName() } }}</h2>
    <p class="quiet">{{ 'HomePage.noDevices' | translate }}</p>
    <div [class.button-pair]="hasShop">
      <ui-action-button [label]="'HomePage.addDevice' | translate" (click)="goToSettings()" />
      @if (hasShop) {
        <ui-action-button
          kind="secondary"
          [label]="'HomePage.buyNow' | translate"
          (click)="help.goToWuboBuyNow()"
        />
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      padding-top: 15vh;
      text-align: center;
    }
    h2 {
      margin: var(--space-6) 0 var(--space-1);
      font: var(--type-page);
      overflow-wrap: anywhere;
    }
    div {
      width: 100%;
      max-width: 440px;
    }
  `,
})
export class HomeWelcome {
  protected readonly help = inject(HelpService);
  /**
   * Read once when the component is created. An empty or missing link removes both the second
   * button and the two-button layout class.
   */
  protected readonly hasShop = !!AppConstants.wubo_buy_now_link;
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);

  protected firstName() {
    // The name 'ADA lovelace' gives first = 'ADA' and then 'Ada'. A null name becomes '', which
    // stays '' through charAt and slice, so the greeting gets an empty name and nothing throws.
    const [first = ''] = (this.local.getUser().name ?? '').split(' ');
    return first.charAt(0).toUpperCase() + first.slice(1).toLowerCase();
  }

  protected async goToSettings() {
    // Awaited so that the isAt check below runs after this navigation has ended.
    await this.navCtrl.push('ProfilePage');
    // The user may have navigated on meanwhile.
    if (this.navCtrl.isAt('ProfilePage')) await this.navCtrl.push('SboardListPage');
  }
}
