/*
 * Maps the name of a category to the translation key and the icon to show for it. Names are
 * matched exactly, including capitals and the space in "Door Bell". The table is partial, so a
 * lookup can give undefined and its caller has to provide for a name that is not listed.
 */
import {
  alarmOutline,
  alertCircleOutline,
  cubeOutline,
  helpBuoyOutline,
  homeOutline,
  notificationsOutline,
  settingsOutline,
  tvOutline,
} from 'ionicons/icons';

interface Category {
  /** Translation key. */
  label: string;
  /**
   * The icon as imported from ionicons, not its name.
   */
  icon: string;
}

/**
 * Both arguments are strings, so the compiler would not notice if they were swapped: the key comes
 * first, then the icon.
 */
const category = (label: string, icon: string): Category => ({ label, icon });

/** Categories of notifications and questions, by the name that the cloud uses. */
export const cloudCategories: Partial<Record<string, Category>> = {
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
