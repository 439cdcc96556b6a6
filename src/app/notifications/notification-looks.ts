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

export const buttonsOf = ({ type, action_taken }: Notification): NotificationButton[] =>
  (!action_taken && buttons[type]) || [];

interface Category {
  /** A key of the dictionary. */
  label: string;
  icon: string;
}

const category = (label: string, icon: string): Category => ({ label, icon });

/** By the name that the cloud gives it. */
export const categories: Partial<Record<string, Category>> = {
  Settings: category('NotificationCategory.settings', settingsOutline),
  Remotes: category('NotificationCategory.remotes', tvOutline),
  Dashboard: category('NotificationCategory.dashboard', homeOutline),
  Homes: category('NotificationCategory.homes', homeOutline),
  Rooms: category('NotificationCategory.rooms', cubeOutline),
  Devices: category('NotificationCategory.devices', cubeOutline),
  Scenes: category('NotificationCategory.scenes', alarmOutline),
  Schedules: category('NotificationCategory.schedules', alarmOutline),
  Reminder: category('NotificationCategory.reminder', alarmOutline),
  Events: category('NotificationCategory.events', alertCircleOutline),
  Alert: category('NotificationCategory.alert', alertCircleOutline),
  Security: category('NotificationCategory.security', alertCircleOutline),
  Support: category('NotificationCategory.support', helpBuoyOutline),
  'Door Bell': category('NotificationCategory.doorBell', notificationsOutline),
};
