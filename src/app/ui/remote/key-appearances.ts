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

/** A sign on a remote: an icon, a glyph, a short text, or else its name. */
export interface KeyAppearance {
  /** A key of the dictionary, or text as it stands. */
  label: string;
  /** Fills in the places that the label leaves open. */
  values?: object;
  /** In place of the name, which is still said. */
  shortLabel?: string;
  /** One of ionicons. */
  icon?: string;
  /** One of the theme, as "var(--glyph-fan)". */
  glyph?: string;
}

/** How the keys look that remotes have in common, by their names in the codesets. */
export const keyAppearances: Record<string, KeyAppearance | undefined> = {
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
