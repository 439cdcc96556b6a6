import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  signal,
  Signal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';
import { mailOpenOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { toTimestamp } from '../core/utils/time';
import { toggleInSet } from '../core/utils/values';
import { formatTime } from '../core/language/localized-time';
import { HttpErrorObject, hasResponse } from '../core/model/http-error';
import { Notification, ProgrammeReminder } from '../core/model/support';
import { currentTime } from '../core/pages/current-time';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { pagedData } from '../core/pages/paged-data';
import { onRefreshDue } from '../core/pages/refresh';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { isIntact } from '../core/rest/schema';
import { SupportModals } from '../support/support.modals';
import { TvGuideModals } from '../tv-guide/tv-guide.modals';
import { ModalHeader } from '../ui/modal-header';
import { LoadMore } from '../ui/load-more';
import { missingChannel, NotificationActionService } from './notification-action.service';
import { buttonsOf, watchNow } from './notification-buttons';
import { NotificationCard } from './notification-card';

const pageSize = 20;

/** Lists the user's notifications, newest first, with their actions. */
@Component({
  selector: 'page-notification-disp',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    ModalHeader,
    LoadMore,
    NotificationCard,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'NotificationDispPage.title' | translate" [result]="hasRead()">
      <ion-button
        [attr.aria-label]="'NotificationDispPage.markAll' | translate"
        (click)="markAllAsRead()"
        ><ion-icon slot="icon-only" aria-hidden="true" [icon]="mailOpenOutline"
      /></ion-button>
    </ui-modal-header>
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="doRefresh($event.target)">
        <ion-refresher-content />
      </ion-refresher>
      @for (section of sections(); track section.head) {
        <h2 class="section-heading">{{ section.head | translate }}</h2>
        <div class="card" role="list">
          @for (notification of section.notifications; track notification._id) {
            <notifications-card
              [notification]="notification"
              [isToday]="section.isToday"
              [now]="now()"
              [isUnseen]="!notification.seen && !isAllRead()"
              [isGone]="goneIds().has(notification._id)"
              [pendingAction]="pendingActions()[notification._id]"
              (opened)="moreDetails(notification)"
              (answered)="notifAction(notification, $event)"
            />
          }
        </div>
      }
      <ui-load-more [data]="list" [emptyText]="'NotificationDispPage.none' | translate" />
    </ion-content>
  `,
  styles: `
    h2 {
      margin-top: var(--space-2);
    }
    .card {
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    ui-load-more {
      margin-top: var(--space-4);
    }
  `,
})
export class NotificationDispPage {
  /** Increases with each request to open the list, also while it is open; the list then reloads. */
  readonly openRequests = input<Signal<number>>(signal(0));

  protected readonly mailOpenOutline = mailOpenOutline;
  private readonly ds = inject(DataService);
  private readonly actions = inject(NotificationActionService);
  private readonly say = inject(Say);
  private readonly guide = inject(TvGuideModals);
  private readonly support = inject(SupportModals);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly now = currentTime();

  protected readonly hasRead = signal(false);
  protected readonly isAllRead = signal(false);
  /** The action being sent, by notification id. */
  protected readonly pendingActions = signal<Partial<Record<string, number>>>({});
  /** Notifications whose subject was deleted. */
  protected readonly goneIds = signal<ReadonlySet<string>>(new Set());
  /** Older notifications are listed under "Earlier". */
  private readonly dayStart = signal(0);

  protected readonly list = pagedData<Notification>(
    (limit, offset, ok, err, loader) => this.ds.getAllNotifications(offset, limit, ok, err, loader),
    {
      pageSize,
      isLastPage: (page) => page.length < pageSize && isIntact(page),
      onPage: () => this.markSeen(),
    },
  );
  protected readonly sections = computed(() => {
    const isToday = (one: Notification) => (toTimestamp(one.display_time) ?? 0) > this.dayStart();
    const all = this.list.items();
    return [
      {
        head: 'NotificationDispPage.today',
        isToday: true,
        notifications: all.filter(isToday),
      },
      {
        head: 'NotificationDispPage.earlier',
        isToday: false,
        notifications: all.filter((one) => !isToday(one)),
      },
    ].filter(({ notifications }) => notifications.length);
  });

  constructor() {
    effect(() => {
      this.openRequests()();
      untracked(() => this.load());
    });
    onRefreshDue(this.updateDayStart);
  }

  private updateDayStart = () => this.dayStart.set(new Date().setHours(0, 1, 1, 1));

  private load(loader = true) {
    this.updateDayStart();
    this.isAllRead.set(false);
    this.list.load(loader);
  }

  /** The list has its own loading indicator. */
  protected doRefresh(refresher: HTMLIonRefresherElement) {
    this.load(false);
    void refresher.complete();
  }

  /** Tells the cloud only: new notifications stay highlighted while the list is open. */
  private markSeen() {
    this.hasRead.set(true);
    const unseen = this.list.items().filter(({ seen }) => !seen);
    this.ds.postSetNotificationSeen(
      { notifications: unseen.map(({ _id }) => _id) },
      () => undefined,
      (failure) => console.info('The notifications were not marked as seen', failure),
    );
  }

  protected markAllAsRead() {
    this.ds.getMarkAllNotificationsAsRead(
      () => this.isAllRead.set(true),
      (failure) => console.info('The notifications were not marked as read', failure),
    );
  }

  protected moreDetails(notification: Notification) {
    const { type, data, display_time } = notification;
    if (type === 'TICKET_UPDATE_COMPLETED') return;
    if (type === 'SUPPORT') return void this.support.openTicket(data.ticketId);
    if (type === 'REMINDER' && data.reminder)
      return void this.openProgramme(notification, data.reminder);
    const { notif_heading = '', notif_message: message = '' } = data;
    const time = formatTime(display_time, 'dayAndTime');
    if (time) this.say.alert(notif_heading, 'NotificationDispPage.details', { message, time });
    else this.say.alert(notif_heading, message);
  }

  private readonly openProgramme = exclusiveAction(
    async (notification: Notification, reminder: ProgrammeReminder) => {
      const { upid, programid, channelname, channelno } = reminder;
      const isAnswered = !!notification.action_taken;
      const isReminded = !isAnswered && (await this.hasReminder(reminder));
      if (this.destroyRef.destroyed) return;
      await this.guide.openProgram({
        upid,
        programid,
        channel_name: channelname,
        channel_number: String(channelno ?? 'unknown'),
        ...(isReminded && { isReminded }),
        ...(!isAnswered && { watch: () => this.notifAction(notification, watchNow.actionID) }),
      });
    },
  );

  /** The reminder may have been removed in the TV guide or on another phone. */
  private async hasReminder({ ir_appliance_id = '', upid }: ProgrammeReminder) {
    const reminders = await undefinedOnTimeout(
      answerOf<{ upid?: { _id: string } }[]>((ok, err) =>
        this.ds.background.getReminders(ir_appliance_id, ok, err),
      ),
    );
    return reminders?.some((reminder) => reminder.upid?._id === upid) ?? true;
  }

  protected async notifAction(shown: Notification, actionID: number) {
    const { _id, type, data } = shown;
    // The button may have become invalid since the time was last updated.
    this.now.refresh();
    if (!buttonsOf(shown, this.now()).some((button) => button.actionID === actionID)) return;
    if (type === 'TICKET_UPDATE_COMPLETED') return this.support.openTicketFeedback(data.ticketId);
    if (this.pendingActions()[_id] !== undefined) return;
    this.pendingActions.update((all) => ({ ...all, [_id]: actionID }));
    try {
      const notification = { type, data: { ...data, noti_id: _id } };
      await this.actions.invokeNotificationAction(notification, { actionID });
      if (!this.destroyRef.destroyed) this.load();
    } catch (failure) {
      console.info('The notification was not answered', failure);
      const error = Object(failure) as HttpErrorObject;
      if (error.status === 404) this.goneIds.update((ids) => toggleInSet(ids, _id, true));
      // After a lost response, 404 or 409 the notification may have been answered already.
      const isUnanswered = hasResponse(error) && ![404, 409].includes(error.status);
      if (!isUnanswered && !this.destroyRef.destroyed) this.load(false);
      if (failure !== missingChannel) return;
      this.say.alert('NotificationDispPage.sorry', 'NotificationDispPage.channelNotThere', {
        channel: data.reminder?.channelname ?? '',
      });
    } finally {
      this.pendingActions.update(({ [_id]: _done, ...others }) => others);
    }
  }
}
