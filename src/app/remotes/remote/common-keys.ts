import { powerOffKey, powerOnKey } from '../../ui/remote/key-appearances';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { RemoteState } from './remote-state';

/** Round pads send ENTER from their centre, those of wide screens always OK. */
export const okKey = (remote: RemoteState) =>
  createKey(remote, remote.isWideScreen ? 'OK' : 'ENTER', {
    label: 'OK',
    always: remote.isWideScreen,
  });

/** The single power key; without one, a key that turns off and on by turns. */
export function powerKey(remote: RemoteState, always = false): RemoteKey {
  if (remote.has('POWER')) return createKey(remote, 'POWER');
  return remote.isPowerOnNext()
    ? createKey(remote, 'POWER ON', { ...powerOnKey, always })
    : createKey(remote, 'POWER OFF', { ...powerOffKey, always });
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
