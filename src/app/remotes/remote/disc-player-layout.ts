/*
 * Arranges the direction pad, power, track, volume and playback keys in rows, top to bottom, with
 * the link to the full list last.
 */
import { createDirectionPadKeys } from '../../ui/remote/direction-pad';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { fullRemoteRow, powerKey, volumeRow } from './common-keys';
import { RemoteState } from './remote-state';

/** The keys of disc players and media streamers. */
export function discPlayerLayout(remote: RemoteState): RemoteRow[] {
  const includeMissing = true;
  const keys = (...names: string[]) => names.map((name) => createKey(remote, name));
  // One of the two keys is enough to show the row. With neither, the empty spread adds no row at
  // all.
  const hasVolume = remote.has('VOLUME DOWN') || remote.has('VOLUME UP');
  return [
    {
      pad: createDirectionPadKeys(
        remote,
        createKey(remote, 'ENTER', { label: 'OK', includeMissing }),
        includeMissing,
      ),
    },
    [powerKey(remote), ...keys('OPEN/CLOSE')],
    keys('PREV', 'REV', 'FWD', 'NEXT'),
    ...(hasVolume ? [volumeRow(remote)] : []),
    keys('STOP', 'PLAY', 'PAUSE'),
    fullRemoteRow(remote),
  ];
}
