import { keypad, powerOutline } from 'ionicons/icons';
import { directionKeys } from './direction-pad';
import { KeySource, keyOf, RemoteKey } from './remote-key';
import { RemoteRow } from './remote-layout';

/** What a set-top box's remote does besides sending the keys of the box. */
interface Besides {
  openDigits: () => unknown;
  /** Turns the television behind the box on and off; nothing when there is none. */
  turnTelevision: (() => unknown) | undefined;
  /** Ways to more, above the keys for recordings. */
  more?: RemoteKey[];
}

/** The keys of a set-top box, and the power of the television behind it. */
export function setTopBoxKeys(
  remote: KeySource,
  { openDigits, turnTelevision, more }: Besides,
): RemoteRow[] {
  const always = true;
  const corner = (name: string, short: string, held = false) => {
    const { icon: _icon, ...key } = keyOf(remote, name, { always, held });
    return { ...key, short };
  };
  return [
    [
      keyOf(remote, 'POWER', { always, power: 'off' }),
      keyOf(remote, ['VOLUME MUTE', 'MUTE']),
      {
        label: 'RemoteKey.television',
        icon: powerOutline,
        power: 'off',
        named: true,
        missing: !turnTelevision,
        press: () => turnTelevision?.(),
      },
    ],
    {
      pad: {
        ...directionKeys(remote, keyOf(remote, ['ENTER', 'OK'], { label: 'OK', always }), always),
        corners: [
          corner('CHANNEL UP', 'RemoteKey.channelMore'),
          corner('VOLUME UP', 'RemoteKey.volumeMore', true),
          corner('VOLUME DOWN', 'RemoteKey.volumeLess', true),
          corner('CHANNEL DOWN', 'RemoteKey.channelLess'),
        ],
      },
    },
    [{ label: 'RemoteKey.digits', icon: keypad, named: true, press: openDigits }],
    ...(more ? [more] : []),
    ['RECORD', 'PLAY', 'PAUSE', 'STOP'].map((name) => keyOf(remote, name)),
  ];
}
