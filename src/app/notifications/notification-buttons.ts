import { checkmarkOutline, closeOutline, starHalf, tvOutline } from 'ionicons/icons';
import { Notification } from '../core/model/support';
import { toTimestamp } from '../core/utils/time';

export interface NotificationButton {
  /** The action that it performs. */
  actionID: number;
  /** Translation key. */
  label: string;
  icon: string;
}

const cancel = { actionID: 0, label: 'common.cancel', icon: closeOutline };
const continueRun = {
  actionID: 1,
  label: 'NotificationDispPage.continue',
  icon: checkmarkOutline,
};
export const watchNow = { actionID: 1, label: 'NotificationDispPage.watchNow', icon: tvOutline };

const buttons: Partial<Record<string, NotificationButton[]>> = {
  JOIN_HOME_REQUEST: [
    { actionID: 0, label: 'NotificationDispPage.reject', icon: closeOutline },
    { actionID: 1, label: 'NotificationDispPage.accept', icon: checkmarkOutline },
  ],
  SCHEDULE: [cancel, continueRun],
  REMINDER: [cancel, watchNow],
  TICKET_UPDATE_COMPLETED: [
    { actionID: 0, label: 'NotificationDispPage.feedback', icon: starHalf },
  ],
};

/** Assumed if the notification does not say when its run or programme starts. */
const defaultLeadMs = 60 * 60_000;

/** The buttons that a notification offers at a time. */
export function buttonsOf(
  { type, action_taken, display_time, data }: Notification,
  now: number,
): NotificationButton[] {
  const offered = (!action_taken && buttons[type]) || [];
  if (type !== 'SCHEDULE' && type !== 'REMINDER') return offered;
  const startsAt =
    toTimestamp(data.schedule?.action_time ?? data.reminder?.starttime) ??
    (toTimestamp(display_time) ?? 0) + defaultLeadMs;
  if (now < startsAt) return offered;
  // The cloud would cancel the next run or airing.
  return offered.filter((button) => button === watchNow);
}
