import { checkmarkOutline, closeOutline, starHalf, tvOutline } from 'ionicons/icons';
import { Notification } from '../core/model/support';

export interface NotificationButton {
  /** Translation key. */
  label: string;
  icon: string;
}

const cancel = { label: 'common.cancel', icon: closeOutline };

/** Buttons by type of notification; a button's index is its action. */
const buttons: Partial<Record<string, NotificationButton[]>> = {
  JOIN_HOME_REQUEST: [
    { label: 'NotificationDispPage.reject', icon: closeOutline },
    { label: 'NotificationDispPage.accept', icon: checkmarkOutline },
  ],
  SCHEDULE: [cancel, { label: 'NotificationDispPage.continue', icon: checkmarkOutline }],
  REMINDER: [cancel, { label: 'NotificationDispPage.watchNow', icon: tvOutline }],
  TICKET_UPDATE_COMPLETED: [{ label: 'NotificationDispPage.feedback', icon: starHalf }],
};

export const buttonsOf = ({ type, action_taken }: Notification): NotificationButton[] =>
  (!action_taken && buttons[type]) || [];
