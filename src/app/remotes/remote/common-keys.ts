import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { RemoteState } from './remote-state';

/** The pad's centre sends OK on wide screens and ENTER on others. */
export const okKey = (remote: RemoteState) =>
  createKey(remote, remote.isWideScreen ? 'OK' : 'ENTER', {
    label: 'OK',
    includeMissing: remote.isWideScreen,
  });

/** The POWER key, or else POWER OFF and POWER ON in turn. */
export function powerKey(remote: RemoteState, includeMissing = false): RemoteKey {
  if (remote.has('POWER')) return createKey(remote, 'POWER');
  return createKey(remote, remote.isPowerOnNext() ? 'POWER ON' : 'POWER OFF', { includeMissing });
}

export const volumeRow = (remote: RemoteState): RemoteRow => [
  createKey(remote, 'VOLUME DOWN', { repeatsWhileHeld: true }),
  { label: 'RemoteKey.volume' },
  createKey(remote, 'VOLUME UP', { repeatsWhileHeld: true }),
];

/** Opens the list of all keys. */
export const fullRemoteRow = (remote: RemoteState): RemoteRow => [
  {
    label: 'RealRemotePage.fullRemote',
    glyph: 'var(--glyph-remote)',
    showLabel: true,
    press: () => remote.goToExtraButtons(),
  },
];
