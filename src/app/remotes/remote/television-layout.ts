/*
 * Builds the rows of a television's remote: general keys, then channel and volume on either side
 * of a middle column, then the direction pad. The local helpers bind the remote and the shared
 * options, so that the rows read as a plain list. Whether SMART appears is asked of the remote
 * during the build.
 */
import { keypad } from 'ionicons/icons';
import { createDirectionPadKeys } from '../../ui/remote/direction-pad';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { okKey } from './common-keys';
import { televisionPowerKey } from './remote-power';
import { RemoteState } from './remote-state';

/** The keys of a television. */
export function televisionLayout(remote: RemoteState): RemoteRow[] {
  const key = (name: string, more?: Parameters<typeof createKey>[2]) =>
    createKey(remote, name, more);
  // Shown even if the codeset lacks them, so that keys keep their place.
  const includeMissing = true;
  // A held volume key repeats; the channel keys below are built without that flag.
  const volumeKey = (name: string) => key(name, { includeMissing, repeatsWhileHeld: true });
  // The key to send is looked up at each press, not once when the rows are built.
  const pressPowerKey = () => remote.pressPowerKey(televisionPowerKey(remote.has));
  const digits = { label: 'RemoteKey.digits', icon: keypad, press: () => remote.openNumPad() };
  return [
    [key('POWER', { isMissing: false, press: pressPowerKey }), key('INPUT'), key('MENU')],
    [key('EXIT'), digits, key('BACK')],
    [
      {
        increase: key('CHANNEL UP', { includeMissing }),
        centreLabel: { label: 'RemoteKey.channel' },
        decrease: key('CHANNEL DOWN', { includeMissing }),
      },
      [
        key('MUTE', { includeMissing }),
        ...(remote.has('SMART') ? [key('SMART', { showLabel: true })] : []),
      ],
      {
        increase: volumeKey('VOLUME UP'),
        centreLabel: { label: 'RemoteKey.volume' },
        decrease: volumeKey('VOLUME DOWN'),
      },
    ],
    { pad: createDirectionPadKeys(remote, okKey(remote)), separateKeys: remote.isWideScreen },
  ];
}
