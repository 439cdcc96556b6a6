import {
  add,
  arrowUndoOutline,
  chevronBack,
  chevronDown,
  chevronForward,
  chevronUp,
  enterOutline,
  exitOutline,
  menuOutline,
  powerOutline,
  remove,
  tvOutline,
  volumeMuteOutline,
} from 'ionicons/icons';

/** A sign on a remote: an icon, a glyph, or else its name. */
export interface KeyLook {
  /** A key of the dictionary, or text as it stands. */
  label: string;
  /** One of ionicons. */
  icon?: string;
  /** One of the theme, as "var(--glyph-fan)". */
  glyph?: string;
}

/** How the keys look that remotes have in common, by their names in the codesets. */
export const keyLooks: Record<string, KeyLook | undefined> = {
  POWER: { label: 'RemoteKey.power', icon: powerOutline },
  INPUT: { label: 'RemoteKey.input', icon: enterOutline },
  MENU: { label: 'RemoteKey.menu', icon: menuOutline },
  EXIT: { label: 'RemoteKey.exit', icon: exitOutline },
  BACK: { label: 'RemoteKey.back', icon: arrowUndoOutline },
  MUTE: { label: 'RemoteKey.mute', icon: volumeMuteOutline },
  SMART: { label: 'RemoteKey.smart', icon: tvOutline },
  'CHANNEL UP': { label: 'RemoteKey.channelUp', icon: add },
  'CHANNEL DOWN': { label: 'RemoteKey.channelDown', icon: remove },
  'VOLUME UP': { label: 'RemoteKey.volumeUp', icon: add },
  'VOLUME DOWN': { label: 'RemoteKey.volumeDown', icon: remove },
  UP: { label: 'RemoteKey.up', icon: chevronUp },
  LEFT: { label: 'RemoteKey.left', icon: chevronBack },
  RIGHT: { label: 'RemoteKey.right', icon: chevronForward },
  DOWN: { label: 'RemoteKey.down', icon: chevronDown },
};
