/*
 * Shows one of three views: a retry panel when offline, the welcome when the home is empty,
 * otherwise the tiles. Page entry, refreshes and the entered-home event all run load(), which
 * connects the home and then fills the states that this component provides to itself and its
 * children. While the home is locked the tiles keep their space and turn invisible after one
 * second, beneath an overlay fixed to the content; on unlocking they reappear at once.
 * Placeholders stand in until the device list has a value.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { HomesState } from '../core/homes/homes-state';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { LocalService } from '../core/storage/local.service';
import { SensorsModals } from '../sensors/sensors.modals';
import { NotificationsModals } from '../notifications/notifications.modals';
import { EnergyCard } from '../ui/energy-card';
import { chevronDown, lockClosed } from '../ui/startup-icons';
import { NotificationBell } from '../ui/notification-bell';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { RetryPanel } from '../ui/retry-panel';
import { DashboardState } from './dashboard-state';
import { FavouriteChannels } from './favourite-channels';
import { HomeCounters } from './home-counters';
import { HomeLockOverlay } from './home-lock-overlay';
import { HomeSensors } from './home-sensors';
import { HomeShortcuts } from './home-shortcuts';
import { homePicker } from './home-picker';
import { HomeWelcome } from './home-welcome';
import { ShortcutKeySender } from './shortcut-key-sender';
import { ShortcutsState } from './shortcuts-state';
import { FavouriteChannelsState } from './favourite-channels-state';

/** The dashboard of the current home, with the user's shortcuts. */
@Component({
  selector: 'page-home',
  imports: [
    DataStatusRow,
    EnergyCard,
    FavouriteChannels,
    HomeCounters,
    HomeLockOverlay,
    HomeSensors,
    HomeShortcuts,
    HomeWelcome,
    IonContent,
    IonIcon,
    IonList,
    NotificationBell,
    PageHeader,
    RetryPanel,
    TranslatePipe,
  ],
  providers: [DashboardState, ShortcutKeySender, ShortcutsState, FavouriteChannelsState],
  template: `
    <ui-page-header [isTabRoot]="true" [back]="false">
      <button type="button" page-title class="title" (click)="enterHome()">
        @if (state.isLocked()) {
          <ion-icon
            role="img"
            [icon]="icons.lockClosed"
            [attr.aria-label]="'HomePage.locked' | translate"
          />
        }
        <bdi>{{ homes.current()?.display_name || ('HomePage.title' | translate) }}</bdi>
        @if (hasOtherHomes()) {
          <ion-icon
            role="img"
            [icon]="icons.chevronDown"
            [attr.aria-label]="'HomePage.chooseHome' | translate"
          />
        }
      </button>
      @if (state.isOnline()) {
        <ui-notification-bell
          [label]="'HomePage.notifications' | translate"
          [count]="notifications.unseenCount()"
          (click)="notifications.openNotifications()"
        />
      }
    </ui-page-header>
    <ion-content [class.narrow]="!state.isOnline()">
      @if (!state.isOnline()) {
        @defer (on immediate) {
          <ui-retry-panel
            [label]="'HomePage.retry' | translate"
            [note]="'HomePage.offlineText' | translate"
            (reconnected)="load()"
          />
        }
      } @else if (state.isEmpty()) {
        @defer (on immediate) {
          <home-welcome />
        }
      } @else {
        <div [class.hidden]="state.isLocked()">
          @if (!state.deviceList.value()) {
            @if (state.deviceList.status() === 'failed') {
              @defer (on immediate) {
                <ion-list><ui-data-status-row [data]="state.deviceList" /></ion-list>
              }
            } @else {
              <div class="tile waiting energy"></div>
              <div class="tiles small devices counters">
                @for (tile of [1, 2, 3]; track tile) {
                  <div class="tile waiting"></div>
                }
              </div>
            }
          } @else if (state.hasSwitches()) {
            @if (state.reportsPower()) {
              <ui-energy-card
                [isLarge]="true"
                [title]="'HomePage.todaysPower' | translate"
                [data]="state.energy"
                (click)="goToPowerStats()"
              />
            }
            <home-counters />
          }
          <home-shortcuts />
          <home-sensors />
          <home-favourite-channels />
        </div>
      }
      <home-lock-overlay slot="fixed" />
    </ion-content>
  `,
  styles: `
    .title {
      display: flex;
      align-items: center;
      gap: 8px;
      max-width: 100%;
      min-height: var(--touch);
      padding: 0;
      background: none;
      color: inherit;
      font: inherit;

      bdi {
        overflow: hidden;
        text-overflow: ellipsis;
      }
      ion-icon {
        flex: none;
        font-size: 20px;
      }
    }
    .hidden {
      visibility: hidden;
      transition: visibility 0s 1s;
    }
    home-counters,
    .counters {
      margin: var(--gap-tiles) 0;
    }
    /* As high as the final content, so that the shortcuts below do not move. */
    .energy {
      height: 198px;
    }
    .counters .tile {
      min-height: 0;
      height: 76px;

      &::after {
        display: none;
      }
    }
  `,
})
export class HomePage {
  /**
   * The template asks isOnline() before isEmpty(), so an offline home without devices shows the
   * retry panel and not the welcome. A failed device list is reported only while there is no
   * value; if an earlier value is still there, the tiles stay.
   */
  protected readonly state = inject(DashboardState);
  protected readonly homes = inject(HomesState);
  /**
   * Templates can read only members of the class, so the imported icons are made available through
   * this field.
   */
  protected readonly icons = { chevronDown, lockClosed };

  /**
   * Comes from this component's own providers, so a child that injects ShortcutsState gets the
   * same instance, and what load() fetches here reaches it without inputs.
   */
  private readonly shortcuts = inject(ShortcutsState);
  private readonly favouriteChannels = inject(FavouriteChannelsState);
  /**
   * Supplies the homes from the token while homes() is still null or undefined, so the chevron of
   * the home picker need not wait for the full list.
   */
  private readonly local = inject(LocalService);
  private readonly sensorsModals = inject(SensorsModals);
  protected readonly notifications = inject(NotificationsModals);

  /**
   * homePicker() runs once during construction and returns the function that a tap on the title
   * calls.
   */
  protected readonly enterHome = homePicker();

  /**
   * The three triggers can fire close together, for example when a page entry coincides with a due
   * refresh, so load() and whatever is added to it must bear repeated calls.
   */
  constructor() {
    onAppEventWhileShown('__entered_home', () => this.load());
    onRefreshDue(() => this.load());
    onPageEnter(() => this.load());
  }

  protected load() {
    // Goes first because the steps below depend on the same state: isOnline() decides what is
    // requested, and the shortcuts take their home id from its records.
    this.state.connectToHome();
    // The header hides the bell under the same condition, so an offline count would have no place
    // to appear.
    if (this.state.isOnline()) this.notifications.countUnseen();
    // Called offline too, since ShortcutsState.load() can fill the list from the cache and checks
    // for itself whether to ask the cloud.
    this.shortcuts.load();
    this.favouriteChannels.load();
  }

  /** The token lacks homes that the user has joined since signing in. */
  protected hasOtherHomes = () => (this.homes.homes() ?? this.local.getHomesFromToken()).length > 1;

  /**
   * deviceIds() is read at the tap, so the statistics open with the devices known then and not
   * with those from construction.
   */
  protected goToPowerStats = () =>
    this.sensorsModals.openPowerStats({
      devices: this.state.deviceIds(),
      scope: 'home',
    });
}
