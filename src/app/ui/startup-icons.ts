/**
 * Icons of the first screens, with the names they have in `ionicons/icons`. All others share one
 * large chunk that the start does not wait for.
 */
export { default as add } from 'ionicons/svg/add.svg' with { loader: 'text' };
export { default as alarm } from 'ionicons/svg/alarm.svg' with { loader: 'text' };
export { default as alarmOutline } from 'ionicons/svg/alarm-outline.svg' with { loader: 'text' };
export { default as bulbOutline } from 'ionicons/svg/bulb-outline.svg' with { loader: 'text' };
export { default as chevronDown } from 'ionicons/svg/chevron-down.svg' with { loader: 'text' };
export { default as cube } from 'ionicons/svg/cube.svg' with { loader: 'text' };
export { default as cubeOutline } from 'ionicons/svg/cube-outline.svg' with { loader: 'text' };
export { default as desktop } from 'ionicons/svg/desktop.svg' with { loader: 'text' };
export { default as desktopOutline } from 'ionicons/svg/desktop-outline.svg' with {
  loader: 'text',
};
export { default as flameOutline } from 'ionicons/svg/flame-outline.svg' with { loader: 'text' };
export { default as flash } from 'ionicons/svg/flash.svg' with { loader: 'text' };
export { default as flashOutline } from 'ionicons/svg/flash-outline.svg' with { loader: 'text' };
export { default as home } from 'ionicons/svg/home.svg' with { loader: 'text' };
export { default as homeOutline } from 'ionicons/svg/home-outline.svg' with { loader: 'text' };
export { default as lockClosed } from 'ionicons/svg/lock-closed.svg' with { loader: 'text' };
export { default as lockClosedOutline } from 'ionicons/svg/lock-closed-outline.svg' with {
  loader: 'text',
};
export { default as notificationsOutline } from 'ionicons/svg/notifications-outline.svg' with {
  loader: 'text',
};
export { default as personOutline } from 'ionicons/svg/person-outline.svg' with { loader: 'text' };
export { default as settings } from 'ionicons/svg/settings.svg' with { loader: 'text' };
export { default as settingsOutline } from 'ionicons/svg/settings-outline.svg' with {
  loader: 'text',
};
export { default as sunnyOutline } from 'ionicons/svg/sunny-outline.svg' with { loader: 'text' };
export { default as thermometerOutline } from 'ionicons/svg/thermometer-outline.svg' with {
  loader: 'text',
};
export { default as walkOutline } from 'ionicons/svg/walk-outline.svg' with { loader: 'text' };
export { default as waterOutline } from 'ionicons/svg/water-outline.svg' with { loader: 'text' };
