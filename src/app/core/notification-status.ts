import { computed, inject, Service, signal } from '@angular/core';
import { PushProvider } from '../platform/push/push-provider';
import { EventsService } from './events.service';
import { cloudData } from './pages/cloud-data';
import { DataService } from './rest/data.service';

/** Whether the user gets notifications on this phone. */
@Service()
export class NotificationStatus {
  private readonly ds = inject(DataService).background;
  private readonly push = inject(PushProvider);

  /** The user's setting, for all of their phones. */
  readonly setting = cloudData<boolean>((ok, err) =>
    this.ds.getNotificationStatus(({ show_notifications }) => ok(show_notifications), err, false),
  );
  /** Whether this phone allows them; undefined until the user was asked. */
  readonly isAllowed = signal<boolean | undefined>(undefined);
  /** False while the state is unknown. */
  readonly isOff = computed(() => this.setting.value() === false || this.isAllowed() === false);

  constructor() {
    const events = inject(EventsService);
    events.subscribe('signed-in', () => this.setting.reset());
    // It can be changed only in the phone's settings.
    events.subscribe('__resumed', () => this.readPermission());
    this.readPermission();
  }

  private readPermission() {
    this.push.readPermission().then(
      (isAllowed) => this.isAllowed.set(isAllowed),
      (error: unknown) => console.info('The permission for notifications is unknown', error),
    );
  }
}
