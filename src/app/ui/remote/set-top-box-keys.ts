/*
 * Describes the remote of a set-top box as rows for the remote layout: power and mute keys, a
 * direction pad with channel and volume in its corners, digits, optional further keys, and
 * recording keys. Nothing is sent here; each key calls the remote or one of the given actions when
 * pressed.
 */
import { keypad, powerOutline } from 'ionicons/icons';
import { createDirectionPadKeys } from './direction-pad';
import { KeyProvider, createKey, RemoteKey } from './remote-key';
import { RemoteRow } from './remote-layout';

/** What the remote offers besides the keys of the box. */
interface SetTopBoxActions {
  openDigits: () => unknown;
  /** Undefined without a television. */
  toggleTelevision: (() => unknown) | undefined;
  /** Further buttons, above the keys for recordings. */
  more?: RemoteKey[];
}

/** The keys of a set-top box, and the power key of its television. */
export function createSetTopBoxKeys(
  remote: KeyProvider,
  { openDigits, toggleTelevision, more }: SetTopBoxActions,
): RemoteRow[] {
  // Keys created with this stay enabled even if the remote lacks them, and pressing them then
  // sends nothing. Mute and the recording keys are disabled instead.
  const includeMissing = true;
  const createCorner = (name: string, shortLabel: string, repeatsWhileHeld = false) => {
    // KeyLabel prefers an icon to text, so the icon is dropped to let the short label appear.
    const { icon: _icon, ...key } = createKey(remote, name, { includeMissing, repeatsWhileHeld });
    return { ...key, shortLabel };
  };
  return [
    [
      createKey(remote, 'POWER', {
        shortLabel: 'RemoteType.setTopBox',
        includeMissing,
        power: 'off',
        showLabel: true,
      }),
      createKey(remote, ['VOLUME MUTE', 'MUTE']),
      {
        label: 'RemoteKey.television',
        icon: powerOutline,
        power: 'off',
        showLabel: true,
        isMissing: !toggleTelevision,
        // Without an action the key is also marked as missing, which disables its button.
        press: () => toggleTelevision?.(),
      },
    ],
    {
      pad: {
        ...createDirectionPadKeys(
          remote,
          createKey(remote, ['ENTER', 'OK'], { label: 'OK', includeMissing }),
          includeMissing,
        ),
        corners: [
          createCorner('CHANNEL UP', 'RemoteKey.channelMore'),
          createCorner('VOLUME UP', 'RemoteKey.volumeMore', true),
          createCorner('VOLUME DOWN', 'RemoteKey.volumeLess', true),
          createCorner('CHANNEL DOWN', 'RemoteKey.channelLess'),
        ],
      },
    },
    [{ label: 'RemoteKey.digits', icon: keypad, showLabel: true, press: openDigits }],
    ...(more ? [more] : []),
    ['RECORD', 'PLAY', 'PAUSE', 'STOP'].map((name) => createKey(remote, name)),
  ];
}
