/*
 * Holds the tab bar and keeps the pages behind it in step with the current home. Application
 * events and taps on the bar arrive here; events mark tabs in staleTabs, and the mark is used up
 * by resetIfStale when the tab is next opened, which sends it back to its first page. A change of
 * home also closes open modals and may leave the tabs altogether. The name of a tab serves as its
 * key in the bar, in staleTabs and in the /app/ addresses.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { toggleInSet } from '../core/utils/values';
import { HomesState } from '../core/homes/homes-state';
import { afterFrame } from '../core/pages/after-frame';
import { NavService } from '../core/pages/nav.service';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { ensureHome } from '../core/storage/ensure-home';
import { LocalService } from '../core/storage/local.service';
import {
  alarm,
  alarmOutline,
  cube,
  cubeOutline,
  desktop,
  desktopOutline,
  home,
  homeOutline,
  settings,
  settingsOutline,
} from '../ui/startup-icons';
import { IonTabs } from './ion-tabs';
import { HighlightedRow } from './settings/highlighted-row';
import { ShellModals } from './shell.modals';

/** The five tabs, each with its own navigation stack. */
@Component({
  selector: 'page-tabs',
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs, TranslatePipe],
  template: `
    @if (isDemo()) {
      <button type="button" (click)="isDemo.set(false)">
        x {{ 'TabsPage.demoApp' | translate }}
      </button>
    }
    <ion-tabs (ionTabsWillChange)="selectedTab.set($event.tab)">
      <ion-tab-bar slot="bottom" class="tabbar" (ionTabButtonClick)="onTabClick($event)">
        @for (tab of tabs; track tab.name) {
          <!-- Without an address the button cannot be focused by keyboard. -->
          <ion-tab-button
            [tab]="tab.name"
            [href]="'/app/' + tab.name"
            [class.ion-hide]="hiddenTabs().has($index)"
          >
            <ion-icon
              aria-hidden="true"
              [icon]="tab.name === selectedTab() ? tab.chosenIcon : tab.icon"
            />
            <ion-label>{{ tab.label | translate }}</ion-label>
          </ion-tab-button>
        }
      </ion-tab-bar>
    </ion-tabs>
  `,
  styles: `
    /* The banner takes its own space, so that it does not cover the buttons in the pages' headers. */
    button {
      flex: none;
      min-height: 36px;
      padding: calc(4px + env(safe-area-inset-top)) var(--space-4) 4px;
      background: var(--surface-key);
      color: var(--text);
      font: var(--type-small);
      text-align: end;
    }
    button + ion-tabs {
      --ion-safe-area-top: 0px;
      position: relative;
      flex: 1 1 0;
      height: auto;
    }
  `,
})
export class TabsPage {
  /**
   * The order matters: the events change-tab and show-tab refer to tabs by position, and changeTab
   * treats 4 as settings. Each name must match a child path in the tab routes.
   */
  protected readonly tabs = [
    { name: 'home', label: 'TabsPage.home', icon: homeOutline, chosenIcon: home },
    { name: 'rooms', label: 'TabsPage.devices', icon: cubeOutline, chosenIcon: cube },
    { name: 'scenes', label: 'TabsPage.scenes', icon: alarmOutline, chosenIcon: alarm },
    { name: 'remotes', label: 'TabsPage.remotes', icon: desktopOutline, chosenIcon: desktop },
    { name: 'settings', label: 'TabsPage.settings', icon: settingsOutline, chosenIcon: settings },
  ];
  /**
   * Empty until the first ionTabsWillChange, so no tab has its chosen icon before that.
   */
  protected readonly selectedTab = signal('');
  /**
   * Positions in tabs, not names. A hidden button stays in the page and only gets the class
   * ion-hide.
   */
  protected readonly hiddenTabs = signal<ReadonlySet<number>>(new Set());
  /**
   * Closing the banner changes just this signal, so a demo user sees the banner again whenever a
   * new TabsPage is created.
   */
  protected readonly isDemo = signal(false);

  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly local = inject(LocalService);
  private readonly highlightedRow = inject(HighlightedRow);
  private readonly modals = inject(ShellModals);
  private readonly navCtrl = inject(NavService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly say = inject(Say);
  private readonly ionTabs = viewChild.required(IonTabs);
  /**
   * The home that was current at the last check; onHomeChange compares against it to tell a real
   * change from a repeated event.
   */
  private homeId?: string | undefined;
  /** Tabs whose open page is outdated: another home's, a changed room's, or one that was left. */
  private readonly staleTabs = new Set<string>();

  /**
   * The handlers registered here are fields declared further down; they exist already because
   * field initializers run before the constructor body. The default home is handled before homeId
   * is read, so homeId starts with the home that is current after that step.
   */
  constructor() {
    this.isDemo.set(this.local.isDemoUser());
    this.chooseDefaultHome();
    afterFrame(() => this.homes.refreshAccount());
    this.homeId = this.local.getCurrentHome();
    onAppEvent('change-tab', this.changeTab);
    onAppEvent('show-tab', this.setTabVisible);
    onAppEvent('__entered_home', this.onHomeChange);
    onAppEvent('room-changed', () => this.staleTabs.add('rooms'));
    onAppEvent('tab-left', (tab) => this.staleTabs.add(tab));
  }

  /** Deferred, so that the publisher of the event finishes first. */
  private readonly changeTab = (index: number, row = '') => {
    this.local.setCurrentTab(index);
    // Without a row the key becomes empty, which clears a highlight left by an earlier call.
    if (index === 4) this.highlightedRow.rowKey.set(row);
    setTimeout(() => {
      // An index outside 0 to 4 gives undefined, and then nothing is opened. A stale tab is opened
      // by resetIfStale itself, so select is needed only for the others. The required view child
      // is read here, inside the timeout, because it throws before the view exists.
      const tab = this.tabs[index];
      if (tab && !this.resetIfStale(tab.name)) void this.ionTabs().select(tab.name);
    }, 100);
  };

  /**
   * The signal stores what is hidden, hence the negation: (3, false) adds 3 and the remotes button
   * disappears, (3, true) removes it again.
   */
  private readonly setTabVisible = (index: number, visible: boolean) =>
    this.hiddenTabs.update((hidden) => toggleInSet(hidden, index, !visible));

  private readonly onHomeChange = () => {
    const home = this.local.getCurrentHome();
    if (home === this.homeId) return;
    // Asked about the previous home, so it has to come before homeId is overwritten. With no
    // previous home it is false.
    const isGone = !!this.homeId && this.homes.isGone(this.homeId);
    this.homeId = home;
    if (isGone) {
      this.modals.closeDialogs();
      this.say.gone('HomeSwitcher.gone');
    } else this.modals.closeModals();
    // Without a home there is nothing to show in the tabs, so none are marked and the setup page
    // replaces them.
    if (!home) return void this.navCtrl.navigateRoot('SetupPage');
    // Pages of the settings tab name the home they belong to.
    for (const { name } of this.tabs) if (name !== 'settings') this.staleTabs.add(name);
    // After a change that the user did not make, they start where the home's name is shown.
    if (isGone) return void this.navCtrl.navigateRoot('TabsPage');
    // The dashboard updates itself.
    if (this.selectedTab() !== 'home') this.resetIfStale(this.selectedTab());
  };

  /**
   * Stopping the event keeps it from reaching the elements around the tab bar, which would
   * otherwise switch tabs as well. The second check runs only if the first did not already start a
   * navigation.
   */
  protected onTabClick(event: Event) {
    const { tab } = (event as CustomEvent<{ tab: string }>).detail;
    if (this.resetIfStale(tab) || this.cancelLeaving(tab)) event.stopPropagation();
  }

  /** Ionic ignores a tap on the active tab's first page, even while another page is being opened. */
  private cancelLeaving(tab: string): boolean {
    // The router keeps the old address until a navigation ends. If the user is at /app/rooms and a
    // room is still opening, a tap on rooms finds both conditions true, and navigating to the same
    // address replaces the pending navigation.
    const isLeaving = this.router.url === `/app/${tab}` && this.router.currentNavigation() !== null;
    if (isLeaving) void this.router.navigateByUrl(this.router.url);
    return isLeaving;
  }

  /** Opens the tab's first page if its open page is outdated. */
  private resetIfStale(tab: string): boolean {
    // Set.delete returns true only if the name was present, so this tests and clears the mark in
    // one step: a second call straight after returns false and does not navigate.
    const isStale = this.staleTabs.delete(tab);
    if (isStale) void this.navigation.navigateRoot(`/app/${tab}`);
    return isStale;
  }

  /**
   * Saves the home that ensureHome returns to the user's profile; if it returns none, no request
   * is made. A failed request is only logged, so the tabs open regardless.
   */
  private chooseDefaultHome() {
    const default_home = ensureHome(this.local);
    if (!default_home) return;
    this.ds.putEditProfile(
      { default_home },
      () => console.log('Default home saved'),
      (failure) => console.info('Default home could not be saved', failure),
    );
  }
}
