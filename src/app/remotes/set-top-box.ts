/*
 * Builds the rows of a set-top box's remote, from power and mute down to the recorder keys.
 * `keyOf` makes the keys that stand for a named code, whereas the television and digit keys are
 * written out, as they call the remote's own actions. The television key counts as missing while
 * there is no visit or its `tv_data` is empty.
 */
import { keypad, powerOutline } from 'ionicons/icons';
import { directionKeys } from '../ui/direction-pad';
import { keyOf } from '../ui/remote-key';
import { RemoteRow } from '../ui/remote-layout';
import { RemoteState } from './remote-state';

/** The keys of a set-top box, and the power of the television behind it. */
export function setTopBox(remote: RemoteState): RemoteRow[] {
  const always = true;
  // Makes a corner key by taking the icon out of the key and adding `short`, a translation key.
  // `held` is passed for volume and stays false for the channel keys.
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
        missing: !remote.visit()?.tv_data?.length,
        press: () => remote.triggerTV(),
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
    [{ label: 'RemoteKey.digits', icon: keypad, named: true, press: () => remote.openNumPad() }],
    ['RECORD', 'PLAY', 'PAUSE', 'STOP'].map((name) => keyOf(remote, name)),
  ];
}
