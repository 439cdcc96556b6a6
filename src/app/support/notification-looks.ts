/*
 * Tells how a notification looks: its icon by category and its answer buttons by type. Both tables
 * are partial, so an unlisted key gives undefined; `buttonsOf` turns that into an empty list,
 * while users of `categoryIcons` have to handle it.
 */
import {
  alarmOutline,
  alertCircleOutline,
  checkmarkOutline,
  closeOutline,
  cubeOutline,
  helpBuoyOutline,
  homeOutline,
  notificationsOutline,
  settingsOutline,
  starHalf,
  tvOutline,
} from 'ionicons/icons';
import { Notification } from '../core/model/support';

export interface NotificationButton {
  /** A key of the dictionary. */
  label: string;
  icon: string;
}

/**
 * Stands first wherever it is used, so cancelling is action 0 for both schedules and reminders.
 */
const cancel = { label: 'common.cancel', icon: closeOutline };

/** What can be answered to each type of notification; the place of a button is its action. */
const buttons: Partial<Record<string, NotificationButton[]>> = {
  JOIN_HOME_REQUEST: [
    { label: 'NotificationDispPage.reject', icon: closeOutline },
    { label: 'NotificationDispPage.accept', icon: checkmarkOutline },
  ],
  SCHEDULE: [cancel, { label: 'NotificationDispPage.continue', icon: checkmarkOutline }],
  REMINDER: [cancel, { label: 'NotificationDispPage.watchNow', icon: tvOutline }],
  TICKET_UPDATE_COMPLETED: [{ label: 'NotificationDispPage.feedback', icon: starHalf }],
};

/**
 * Gives no buttons once an action was taken, or if the type has no entry: the left side is then
 * false or undefined, and `||` replaces both with an empty list.
 */
export const buttonsOf = ({ type, action_taken }: Notification): NotificationButton[] =>
  (!action_taken && buttons[type]) || [];

/** By the category that the cloud gives. */
export const categoryIcons: Partial<Record<string, string>> = {
  Settings: settingsOutline,
  Remotes: tvOutline,
  Dashboard: homeOutline,
  Homes: homeOutline,
  Rooms: cubeOutline,
  Devices: cubeOutline,
  Scenes: alarmOutline,
  Schedules: alarmOutline,
  Reminder: alarmOutline,
  Events: alertCircleOutline,
  Alert: alertCircleOutline,
  Security: alertCircleOutline,
  Support: helpBuoyOutline,
  'Door Bell': notificationsOutline,
};
