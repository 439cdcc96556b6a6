import {
  add,
  arrowUndoOutline,
  bulbOutline,
  chevronBack,
  chevronDown,
  chevronForward,
  chevronUp,
  enterOutline,
  exitOutline,
  menuOutline,
  pauseOutline,
  playBackOutline,
  playForwardOutline,
  playOutline,
  playSkipBackOutline,
  playSkipForwardOutline,
  powerOutline,
  radioButtonOnOutline,
  refreshOutline,
  remove,
  stopOutline,
  tvOutline,
  volumeMuteOutline,
} from 'ionicons/icons';

/** What is drawn on a key: an icon, a short text, or else its label. */
export interface KeyAppearance {
  /** A dictionary key, or plain text. */
  label: string;
  /** For the placeholders of the label. */
  values?: object;
  /** Shown instead of the label, which screen readers still use. */
  shortLabel?: string;
  /** An icon from ionicons. */
  icon?: string;
  /** A CSS icon of the theme, such as "var(--glyph-fan)". */
  glyph?: string;
  /** Colours the key as one that turns something on or off. */
  power?: 'on' | 'off';
}

export const powerOnKey = {
  label: 'RealRemotePage.powerOn',
  icon: powerOutline,
  power: 'on',
} as const;
export const powerOffKey = {
  label: 'RealRemotePage.powerOff',
  icon: powerOutline,
  power: 'off',
} as const;

/** The keys that most remotes have, by their names in the codesets. */
export const keyAppearances: Record<string, KeyAppearance | undefined> = {
  'POWER ON': powerOnKey,
  'POWER OFF': powerOffKey,
  POWER: { label: 'RemoteKey.power', icon: powerOutline },
  INPUT: { label: 'RemoteKey.input', icon: enterOutline },
  MENU: { label: 'RemoteKey.menu', icon: menuOutline },
  EXIT: { label: 'RemoteKey.exit', icon: exitOutline },
  BACK: { label: 'RemoteKey.back', icon: arrowUndoOutline },
  MUTE: { label: 'RemoteKey.mute', icon: volumeMuteOutline },
  'VOLUME MUTE': { label: 'RemoteKey.mute', icon: volumeMuteOutline },
  SMART: { label: 'RemoteKey.smart', icon: tvOutline },
  'CHANNEL UP': { label: 'RemoteKey.channelUp', icon: add },
  'CHANNEL DOWN': { label: 'RemoteKey.channelDown', icon: remove },
  'VOLUME UP': { label: 'RemoteKey.volumeUp', icon: add },
  'VOLUME DOWN': { label: 'RemoteKey.volumeDown', icon: remove },
  UP: { label: 'RemoteKey.up', icon: chevronUp },
  LEFT: { label: 'RemoteKey.left', icon: chevronBack },
  RIGHT: { label: 'RemoteKey.right', icon: chevronForward },
  DOWN: { label: 'RemoteKey.down', icon: chevronDown },
  'BRIGHTNESS UP': { label: 'RemoteKey.brighter', icon: add },
  'BRIGHTNESS DOWN': { label: 'RemoteKey.darker', icon: remove },
  'OPEN/CLOSE': { label: 'RemoteKey.eject', glyph: 'var(--glyph-eject)' },
  PREV: { label: 'RemoteKey.previous', icon: playSkipBackOutline },
  REV: { label: 'RemoteKey.rewind', icon: playBackOutline },
  FWD: { label: 'RemoteKey.forward', icon: playForwardOutline },
  NEXT: { label: 'RemoteKey.next', icon: playSkipForwardOutline },
  STOP: { label: 'RemoteKey.stop', icon: stopOutline },
  PLAY: { label: 'RemoteKey.play', icon: playOutline },
  PAUSE: { label: 'RemoteKey.pause', icon: pauseOutline },
  RECORD: { label: 'RemoteKey.record', icon: radioButtonOnOutline },
  LIGHT: { label: 'RemoteKey.light', icon: bulbOutline },
  REVERSE: { label: 'RemoteKey.reverse', icon: refreshOutline },
};
