import { turnOff, turnOn } from '../../ui/remote/key-looks';
import { keyOf, RemoteKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { RemoteState } from './remote-state';

/** Round pads send ENTER from their centre, those of wide screens always OK. */
export const okKey = (remote: RemoteState) =>
  keyOf(remote, remote.isWide ? 'OK' : 'ENTER', { label: 'OK', always: remote.isWide });

/** The single power key; without one, a key that turns off and on by turns. */
export function powerKey(remote: RemoteState, always = false): RemoteKey {
  if (remote.has('POWER')) return keyOf(remote, 'POWER');
  return remote.power()
    ? keyOf(remote, 'POWER ON', { ...turnOn, always })
    : keyOf(remote, 'POWER OFF', { ...turnOff, always });
}

export const volumeRow = (remote: RemoteState): RemoteRow => [
  keyOf(remote, 'VOLUME DOWN', { held: true }),
  { label: 'RemoteKey.volume' },
  keyOf(remote, 'VOLUME UP', { held: true }),
];

/** Opens the list of all keys. */
export const fullRemoteRow = (remote: RemoteState): RemoteRow => [
  {
    label: 'RealRemotePage.fullRemote',
    glyph: 'var(--glyph-remote)',
    named: true,
    press: () => remote.goToExtraButtons(),
  },
];
