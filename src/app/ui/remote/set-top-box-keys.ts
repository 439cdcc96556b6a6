import { keypad, powerOutline } from 'ionicons/icons';
import { createDirectionPadKeys } from './direction-pad';
import { KeyProvider, createKey, RemoteKey } from './remote-key';
import { RemoteRow } from './remote-layout';

/** What a set-top box's remote does besides sending the keys of the box. */
interface SetTopBoxActions {
  openDigits: () => unknown;
  /** Turns the television behind the box on and off; nothing when there is none. */
  toggleTelevision: (() => unknown) | undefined;
  /** Ways to more, above the keys for recordings. */
  more?: RemoteKey[];
}

/** The keys of a set-top box, and the power of the television behind it. */
export function createSetTopBoxKeys(
  remote: KeyProvider,
  { openDigits, toggleTelevision: turnTelevision, more }: SetTopBoxActions,
): RemoteRow[] {
  const always = true;
  const corner = (name: string, short: string, held = false) => {
    const { icon: _icon, ...key } = createKey(remote, name, { always, repeatsWhileHeld: held });
    return { ...key, short };
  };
  return [
    [
      createKey(remote, 'POWER', { always, power: 'off' }),
      createKey(remote, ['VOLUME MUTE', 'MUTE']),
      {
        label: 'RemoteKey.television',
        icon: powerOutline,
        power: 'off',
        showLabel: true,
        isMissing: !turnTelevision,
        press: () => turnTelevision?.(),
      },
    ],
    {
      pad: {
        ...createDirectionPadKeys(
          remote,
          createKey(remote, ['ENTER', 'OK'], { label: 'OK', always }),
          always,
        ),
        corners: [
          corner('CHANNEL UP', 'RemoteKey.channelMore'),
          corner('VOLUME UP', 'RemoteKey.volumeMore', true),
          corner('VOLUME DOWN', 'RemoteKey.volumeLess', true),
          corner('CHANNEL DOWN', 'RemoteKey.channelLess'),
        ],
      },
    },
    [{ label: 'RemoteKey.digits', icon: keypad, showLabel: true, press: openDigits }],
    ...(more ? [more] : []),
    ['RECORD', 'PLAY', 'PAUSE', 'STOP'].map((name) => createKey(remote, name)),
  ];
}
