/*
 * Lays out a direction pad, the power, menu and mute keys, volume, and brightness where the remote
 * has it.
 */
import { sunnyOutline } from 'ionicons/icons';
import { createDirectionPadKeys } from '../../ui/remote/direction-pad';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { fullRemoteRow, okKey, powerKey, volumeRow } from './common-keys';
import { RemoteState } from './remote-state';

/** The keys of projectors and AV receivers. */
export function projectorLayout(remote: RemoteState): RemoteRow[] {
  // Keeps a key's place when the remote lacks it. With BRIGHTNESS UP alone, the darker key is
  // still shown but sends nothing; with BRIGHTNESS DOWN alone, the whole row is left out.
  const includeMissing = true;
  return [
    { pad: createDirectionPadKeys(remote, okKey(remote)), separateKeys: remote.isWideScreen },
    [powerKey(remote, includeMissing), createKey(remote, 'MENU'), createKey(remote, 'MUTE')],
    volumeRow(remote),
    ...(remote.has('BRIGHTNESS UP')
      ? [
          [
            createKey(remote, 'BRIGHTNESS DOWN', { includeMissing }),
            { label: 'RemoteKey.brightness', icon: sunnyOutline },
            createKey(remote, 'BRIGHTNESS UP'),
          ],
        ]
      : []),
    fullRemoteRow(remote),
  ];
}
