import { keypad } from 'ionicons/icons';
import { createDirectionPadKeys } from '../../ui/remote/direction-pad';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { okKey } from './common-keys';
import { televisionPowerKey } from './remote-power';
import { RemoteState } from './remote-state';

/** The keys of a television's remote. */
export function televisionLayout(remote: RemoteState): RemoteRow[] {
  const key = (name: string, more?: Parameters<typeof createKey>[2]) =>
    createKey(remote, name, more);
  // Fingers find these without a look: they stay where they are.
  const always = true;
  const held = { always, repeatsWhileHeld: true };
  const pressPowerKey = () => remote.pressPowerKey(televisionPowerKey(remote.has));
  const digits = { label: 'RemoteKey.digits', icon: keypad, press: () => remote.openNumPad() };
  return [
    [key('POWER', { isMissing: false, press: pressPowerKey }), key('INPUT'), key('MENU')],
    [key('EXIT'), digits, key('BACK')],
    [
      {
        more: key('CHANNEL UP', { always }),
        sign: { label: 'RemoteKey.channel' },
        less: key('CHANNEL DOWN', { always }),
      },
      [
        key('MUTE', { always }),
        ...(remote.has('SMART') ? [key('SMART', { showLabel: true })] : []),
      ],
      {
        more: key('VOLUME UP', held),
        sign: { label: 'RemoteKey.volume' },
        less: key('VOLUME DOWN', held),
      },
    ],
    { pad: createDirectionPadKeys(remote, okKey(remote)), apart: remote.isWideScreen },
  ];
}
