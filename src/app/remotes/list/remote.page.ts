/*
 * Renders the appliances of the current home as tiles in room tabs, and adds a tile for the custom
 * remote to the tab that has no id. Lists and loading states arrive as signals from the state
 * object, while the opener handles taps on appliances; both are provided by the component, so each
 * page instance has its own. With no appliances to show, the status of the list decides between
 * placeholders, a failure row and a hint. A tap on the custom remote navigates at once if the
 * answer is known; otherwise it is kept in a signal until an effect can finish it.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';
import { add } from 'ionicons/icons';
import { AppConstants } from '../../core/brand/app-constants';
import { Say } from '../../core/dialogs/say.service';
import { HelpService } from '../../core/utils/help.service';
import { blasterOf } from '../../core/infrared/key-signal';
import { IrAppliance } from '../../core/model/infrared';
import { NavService } from '../../core/pages/nav.service';
import { NotificationsModals } from '../../notifications/notifications.modals';
import { FloatingButton } from '../../ui/floating-button';
import { DeviceTile } from '../../ui/device-tile';
import { EmptyState } from '../../ui/empty-state';
import { GoOnlineButton } from '../../ui/go-online-button';
import { remoteIconClass } from '../../ui/appliance-icons';
import { NotificationBell } from '../../ui/notification-bell';
import { PageHeader } from '../../ui/page-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { remoteAdder } from './remote-adder';
import { ApplianceOpener } from './appliance-opener';
import { RemotesState } from './remotes-state';
import { RoomTabs } from './room-tabs';

/** Lists the home's remotes by room. */
@Component({
  selector: 'page-remote',
  imports: [
    FloatingButton,
    DeviceTile,
    EmptyState,
    GoOnlineButton,
    IonContent,
    IonList,
    IonRefresher,
    IonRefresherContent,
    NotificationBell,
    PageHeader,
    DataStatusRow,
    RoomTabs,
    TranslatePipe,
  ],
  providers: [RemotesState, ApplianceOpener],
  template: `
    <ui-page-header [title]="'RemotePage.title' | translate" [isTabRoot]="true" [back]="false">
      @if (state.isOnline()) {
        <ui-notification-bell
          [label]="'RoomsPage.notifications' | translate"
          [count]="notifications.unseenCount()"
          (click)="notifications.openNotifications()"
        />
      } @else {
        <ui-go-online />
      }
    </ui-page-header>
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="doRefresh($event.target)">
        <ion-refresher-content />
      </ion-refresher>
      @if (state.appliances().length) {
        <remotes-room-tabs [tabs]="state.tabs()">
          <ng-template #pane let-tab>
            <div class="tiles">
              @if (!tab.id) {
                @let isNone = state.customRemote.value() === null;
                <ui-device-tile
                  [name]="'RemotePage.customRemote' | translate"
                  [busy]="isCustomRemoteLoading()"
                  [glyph]="isCustomRemoteLoading() ? '' : 'var(--glyph-remote)'"
                  [icon]="isNone ? add : undefined"
                  [actionLabel]="isNone ? ('common.add' | translate) : ''"
                  (opened)="goToCustomRemote()"
                />
              }
              @for (appliance of tab.appliances; track appliance._id) {
                <ui-device-tile
                  [name]="appliance.name"
                  [roomName]="roomNameOf(appliance)"
                  [applianceIconClass]="glyphOf(appliance.type)"
                  [isReachable]="state.isReachable(appliance)"
                  [busy]="opener.openingId() === appliance._id"
                  (opened)="opener.goToRemote(appliance)"
                />
              }
            </div>
          </ng-template>
        </remotes-room-tabs>
      } @else {
        @switch (state.records.remotes.status()) {
          @case ('loading') {
            <div class="tiles" role="status">
              @for (tile of [1, 2, 3, 4, 5, 6]; track tile) {
                <div class="tile waiting"></div>
              }
            </div>
          }
          @case ('failed') {
            <ion-list><ui-data-status-row [data]="state.records.remotes" /></ion-list>
          }
          @default {
            @if (state.isOnline()) {
              <ui-empty-state [heading]="'RemotePage.none' | translate">
                @if (tutorialVideo) {
                  <button type="button" class="link" (click)="help.goToRemoteAddingVideo()">
                    {{ 'RemotePage.followVideo' | translate }}
                  </button>
                } @else {
                  {{ 'RemotePage.tapToAdd' | translate }}
                }
              </ui-empty-state>
            }
          }
        }
      }
      @if (state.isOnline()) {
        <ui-floating-button
          slot="fixed"
          [label]="'RemotePage.add' | translate"
          (click)="addRemote()"
        />
      }
    </ion-content>
  `,
})
export class RemotePage {
  /**
   * Templates reach only members of the class, so the imported icon and function are exposed as
   * fields.
   */
  protected readonly add = add;
  protected readonly glyphOf = remoteIconClass;
  /**
   * If set, the empty page offers a link to the video instead of the plain hint.
   */
  protected readonly tutorialVideo = AppConstants.remote_adding_video;
  protected readonly state = inject(RemotesState);
  protected readonly opener = inject(ApplianceOpener);
  protected readonly help = inject(HelpService);
  protected readonly notifications = inject(NotificationsModals);
  protected readonly addRemote = remoteAdder('RemotePage');
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  /** Set if the custom remote was tapped before it was known whether the home has one. */
  private readonly shouldOpenCustomRemote = signal(false);
  /** Offline it is only loaded after a tap. */
  protected readonly isCustomRemoteLoading = computed(() => {
    // Undefined means not known yet, while null is an answer: the home has none. Null therefore
    // never counts as loading.
    const { value, status } = this.state.customRemote;
    // Without this condition the tile would look busy offline although nobody asked for the data:
    // value undefined and status 'loading' give false before a tap and true after it.
    const isRequested = this.state.isOnline() || this.shouldOpenCustomRemote();
    return value() === undefined && status() === 'loading' && isRequested;
  });

  constructor() {
    // Completes a tap that came too early. It runs again when the flag or the loading state
    // changes, so it needs no callback from the loader.
    effect(() => {
      const { value, status } = this.state.customRemote;
      // While no tap is pending, the condition ends at the flag, so changes of the status do not
      // rerun the effect.
      if (!this.shouldOpenCustomRemote() || status() === 'loading') return;
      // Cleared before acting, so that a later change of the value does not repeat the same tap.
      this.shouldOpenCustomRemote.set(false);
      // The user may have gone to another page while the answer was on its way. The tap is then
      // dropped, with neither navigation nor a message.
      if (!this.navCtrl.isAt('RemotePage')) return;
      // Loading has ended here, so a value that is still undefined means there was no answer. Null
      // goes to the other branch, because it is a valid result.
      if (value() === undefined) this.say.toast('common.notLoaded');
      else this.goToCustomRemote();
    });
  }

  /** Without a blaster there is no room yet: pairing moves the appliance to the blaster's. */
  protected roomNameOf = (appliance: IrAppliance) =>
    (blasterOf(appliance) && appliance.room_id?.name) || '-';

  /**
   * The refresher shows its spinner until it is told to complete, so that call has to wait for the
   * reload.
   */
  protected async doRefresh(refresher: EventTarget | null) {
    await this.opener.refresh();
    await (refresher as HTMLIonRefresherElement).complete();
  }

  /**
   * Used by the tile and by the effect above. An id opens that remote, null leads to the list
   * page, in line with the add label on the tile, and undefined starts or joins a load and
   * remembers the tap.
   */
  protected goToCustomRemote() {
    const id = this.state.customRemote.value();
    // Navigation is not awaited; `void` marks the promise as dropped on purpose.
    if (id) void this.navCtrl.push('CustomRemotePage', { id });
    else if (id === null) void this.navCtrl.push('RemotesListPage', {});
    else {
      // This check must come before the flag is set. Offline, the flag alone can turn the loading
      // signal to true, and the first tap would then skip the load that it is meant to start. A
      // second tap during the load finds true and does not start another.
      if (!this.isCustomRemoteLoading()) this.state.customRemote.load();
      this.shouldOpenCustomRemote.set(true);
    }
  }
}
