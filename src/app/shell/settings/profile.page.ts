/*
 * Shows the root of the settings tab: rows that push other pages, or a retry panel while the
 * stored status is offline. Other pages reach it in two ways. A row key in the shared
 * HighlightedRow makes a row flash, and a "select" parameter opens a list as soon as the page has
 * been entered. The status is a copy taken from storage, so it has to be read again on entering
 * and on reconnecting. The homes come from shared state, first from the cache and then by a
 * request.
 */
import { Component, effect, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import {
  cartOutline,
  chatbubblesOutline,
  cloudDownloadOutline,
  cubeOutline,
  gridOutline,
  helpCircleOutline,
  homeOutline,
  informationCircleOutline,
  languageOutline,
  linkOutline,
  logOutOutline,
  micOutline,
  personCircleOutline,
} from 'ionicons/icons';
import { AppConstants } from '../../core/brand/app-constants';
import { ENVIRONMENT } from '../../core/brand/environment';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { HelpService } from '../../core/utils/help.service';
import { HomesState } from '../../core/homes/homes-state';
import { signOut } from '../../core/homes/sign-out';
import { afterFrame } from '../../core/pages/after-frame';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { whenOnline } from '../../core/pages/refresh';
import { onAppEvent } from '../../core/pages/on-app-event';
import { LocalService } from '../../core/storage/local.service';
import { Phone } from '../../platform/phone/phone';
import { PageHeader } from '../../ui/page-header';
import { RetryPanel } from '../../ui/retry-panel';
import { Row } from '../../ui/row';
import { HighlightedRow } from './highlighted-row';

/**
 * Adds this page's parameter to the shared type, so that takeParams('ProfilePage') knows about
 * "select". The parameter may be missing, as the page is usually opened as a plain tab.
 */
declare module '../../core/pages/page-params-types' {
  interface PageParams {
    ProfilePage: { select?: string } | undefined;
  }
}

/**
 * Only the exact status 'offline' swaps the rows for the retry panel and hides the header button;
 * every other status shows the rows. A row lights up when the key equals its own name, and the
 * device row also accepts 'devices_auto'. A key such as 'homes_auto' matches no row and just runs
 * out.
 */
@Component({
  selector: 'page-profile',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    PageHeader,
    RetryPanel,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [isTabRoot]="true" [title]="'ProfilePage.title' | translate">
      @if (internet() !== 'offline') {
        <ion-button
          [attr.aria-label]="'ProfileSettingsPage.settings' | translate"
          (click)="goToProfileSettings()"
          ><ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.personCircleOutline"
        /></ion-button>
      }
    </ui-page-header>
    @if (internet() === 'offline') {
      <ion-content class="narrow">
        <ui-retry-panel
          [label]="'ProfilePage.retry' | translate"
          [note]="'ProfilePage.offlineText' | translate"
          (reconnected)="returnOnline()"
        />
      </ion-content>
    } @else {
      <ion-content>
        <h2>{{ homes.current()?.display_name }}</h2>
        @if (!hasOneHome()) {
          <p class="quiet">{{ 'ProfilePage.toChange' | translate }}</p>
        }
        <ion-list>
          <ion-list-header>{{ 'ProfilePage.homeAndDevice' | translate }}</ion-list-header>
          <ui-row
            opens="page"
            [icon]="icons.homeOutline"
            [label]="'ProfilePage.home' | translate"
            [highlighted]="highlightedRow.rowKey() === 'homes'"
            (click)="goTomyHomes()"
          />
          <ui-row
            opens="page"
            [icon]="icons.gridOutline"
            [label]="'ProfilePage.room' | translate"
            [highlighted]="highlightedRow.rowKey() === 'rooms'"
            (click)="goTomyHomesForRooms()"
          />
          <ui-row
            opens="page"
            [icon]="icons.cubeOutline"
            [label]="'ProfilePage.device' | translate"
            [highlighted]="['devices', 'devices_auto'].includes(highlightedRow.rowKey())"
            (click)="goTomyHomesForSboards()"
          />
          <ui-row
            opens="page"
            glyph="remote"
            [label]="'ProfilePage.remote' | translate"
            [highlighted]="highlightedRow.rowKey() === 'remotes'"
            (click)="goToHomeListForIR()"
          />
          <ui-row
            opens="page"
            [icon]="icons.cloudDownloadOutline"
            [label]="'UpdatesPage.title' | translate"
            (click)="goToUpdates()"
          />
        </ion-list>
        <ion-list>
          <ion-list-header>{{ 'ProfilePage.support' | translate }}</ion-list-header>
          @if (!brand.disable_faq) {
            <ui-row
              opens="page"
              [icon]="icons.helpCircleOutline"
              [label]="'ProfilePage.faq' | translate"
              (click)="goToHelp()"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.chatbubblesOutline"
            [label]="'ProfilePage.support' | translate"
            (click)="goToSupport()"
          />
        </ion-list>
        <ion-list>
          <ion-list-header>{{ 'ProfilePage.other' | translate }}</ion-list-header>
          @if (!isIos) {
            <ui-row
              opens="page"
              [icon]="icons.micOutline"
              [label]="'ProfilePage.voice' | translate"
              (click)="goToAccounts()"
            />
          }
          @if (!environment.partner) {
            <ui-row
              opens="action"
              [icon]="icons.cartOutline"
              [label]="'ProfilePage.buyWubo' | translate"
              (click)="help.goToWuboBuyNow()"
            />
            @for (link of brand.cta_urls; track link.url) {
              <ui-row
                opens="action"
                [icon]="icons.linkOutline"
                [label]="link.placeholder"
                (click)="help.goToDynamicLink(link.url)"
              />
            }
          } @else if (brand.wubo_buy_now_link) {
            <ui-row
              opens="action"
              [icon]="icons.cartOutline"
              [label]="'ProfilePage.buy' | translate: environment.partner_meta"
              (click)="help.goToWuboBuyNow()"
            />
          }
          <ui-row
            opens="page"
            [icon]="icons.languageOutline"
            [label]="'ProfilePage.languages' | translate"
            (click)="goToLanguages()"
          />
          <ui-row
            opens="page"
            [icon]="icons.informationCircleOutline"
            [label]="'ProfilePage.about' | translate"
            (click)="goToAbout()"
          />
          <ui-row
            opens="action"
            [icon]="icons.logOutOutline"
            [label]="'common.logout' | translate"
            (click)="logout()"
          />
        </ion-list>
      </ion-content>
    }
  `,
  styles: `
    h2 {
      margin: var(--space-2) 0 0;
      font: 600 22px/1.3 var(--font);
      overflow-wrap: anywhere;
    }
    p {
      margin: var(--space-1) 0 var(--space-2);
      font: var(--type-small);
    }
  `,
})
export class ProfilePage {
  protected readonly icons = {
    cartOutline,
    chatbubblesOutline,
    cloudDownloadOutline,
    cubeOutline,
    gridOutline,
    helpCircleOutline,
    homeOutline,
    informationCircleOutline,
    languageOutline,
    linkOutline,
    logOutOutline,
    micOutline,
    personCircleOutline,
  };
  protected readonly brand = AppConstants;
  protected readonly environment = inject(ENVIRONMENT);
  protected readonly help = inject(HelpService);
  protected readonly homes = inject(HomesState);
  /**
   * Shared with the page that sets the key, which may do so before this page exists. The effect
   * below then finds the key on its first run.
   */
  protected readonly highlightedRow = inject(HighlightedRow);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly ask = confirmDialog();
  /**
   * The right side calls the imported function, not this field. It returns the function that
   * logout() runs later.
   */
  private readonly signOut = signOut();
  /**
   * A function, because the answer is needed at the moment a delayed step runs, not when it was
   * planned.
   */
  private readonly isShown = () => this.navCtrl.isAt('ProfilePage');

  protected readonly isIos = inject(Phone).kind === 'ios';
  /** Falls back to the stored user, so that the rows below do not move when the homes arrive. */
  protected readonly hasOneHome = () =>
    (this.homes.homes() ?? this.local.getUser().homes)?.length === 1;
  /**
   * Does not follow the storage by itself; readStatus() has to copy each change.
   */
  protected readonly internet = signal(this.local.getInternetStatus());

  constructor() {
    // Asks for the cached homes before requesting new ones, so that the page need not wait for the
    // cloud if there are any.
    this.homes.loadCached();
    this.homes.load(false);
    // This page may stay open below the pages that switch the home.
    onAppEvent('__entered_home', () => this.homes.load(false));
    // The key is read inside the effect, which makes every change of it start clearHighlight()
    // again with a cleanup of its own.
    effect((cleanUp) => this.clearHighlight(this.highlightedRow.rowKey(), cleanUp));
    onPageEnter(() => {
      this.readStatus();
      // Read on every entry and not just in the constructor, since the page can be kept and
      // entered again with another parameter.
      const select = this.navCtrl.takeParams('ProfilePage')?.select;
      // After the transition to this page.
      if (select) afterFrame(() => this.isShown() && this.openList(select));
    });
    // The retry panel calls the same method, so a reconnection may be reported twice; the second
    // call only repeats the status and, if homes are still missing, the request.
    whenOnline(() => this.returnOnline());
  }

  /**
   * Knows three names and ignores all others. They are compared exactly, so the "_auto" form of a
   * highlight key opens nothing here.
   */
  private openList(list: string) {
    if (list === 'homes') void this.goTomyHomes();
    if (list === 'devices') void this.goTomyHomesForSboards();
    if (list === 'remotes') void this.goToHomeListForIR();
  }

  protected returnOnline() {
    this.readStatus();
    // Homes that are already there are kept; the request is only repeated if none have arrived so
    // far, for example because the page was created offline.
    if (!this.homes.homes()) this.homes.load(false);
  }

  /**
   * These functions return the promise of the navigation. Callers in this class that do not wait
   * for it mark that with void.
   */
  protected goToProfileSettings = () => this.navCtrl.push('ProfileSettingsPage');
  protected goTomyHomes = () => this.navCtrl.push('RegisterHomePage');
  protected goTomyHomesForRooms = () => this.navCtrl.push('DisplayRoomsPage');
  /**
   * Unlike its neighbours this passes an empty parameter object instead of none.
   */
  protected goTomyHomesForSboards = () => this.navCtrl.push('SboardListPage', {});
  protected goToHomeListForIR = () => this.navCtrl.push('DisplayIrAppsPage');
  protected goToUpdates = () => this.navCtrl.push('UpdatesPage');
  protected goToHelp = () => this.navCtrl.push('SupportMainPage');
  protected goToSupport = () => this.navCtrl.push('ContactUsPage');
  protected goToAccounts = () => this.navCtrl.push('AllAccountsPage');
  protected goToLanguages = () => this.navCtrl.push('LanguagesPage');
  protected goToAbout = () => this.navCtrl.push('AboutPage');

  /**
   * Nothing happens until the question is answered, and any answer but a confirmation leaves the
   * session as it is.
   */
  protected async logout() {
    const isConfirmed = await this.ask({
      head: 'ProfilePage.confirm',
      text: 'ProfilePage.confirmText',
      cancel: 'common.no',
      ok: 'common.yes',
    });
    if (isConfirmed) await this.signOut();
  }

  /**
   * Written below the constructor but ready when it runs, because all fields are initialised
   * before the constructor's body.
   */
  private readStatus = () => this.internet.set(this.local.getInternetStatus());

  /** Ends the highlight after a while, and then opens the list if "_auto" asks for it. */
  private clearHighlight(row: string, cleanUp: (stop: () => void) => void) {
    // An empty key means that no row is highlighted. The reset in the timer starts the effect once
    // more, and that run ends here.
    if (!row) return;
    // With 'devices_auto' the device row flashes for 1200 ms, then the key is emptied and
    // SboardListPage opens. With 'devices' only the flash happens.
    const timer = setTimeout(() => {
      // Emptying the key also lets the same row be pointed to again later, as a signal does not
      // report a value equal to the one it holds.
      this.highlightedRow.rowKey.set('');
      // Not if the user has opened another page.
      if (row === 'devices_auto' && this.isShown()) void this.goTomyHomesForSboards();
    }, 1200);
    // Runs when the key changes or the page is destroyed. Without it, the timer of an earlier row
    // would cut short the highlight of the next one, or open a list for a page that is gone.
    cleanUp(() => clearTimeout(timer));
  }
}
