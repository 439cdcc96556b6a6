/*
 * Builds the rows of a fan's remote from the keys in its codeset and the tracked speed. Optional
 * keys and timers take up space only if the codeset has them.
 */
import { add, remove, sparklesOutline } from 'ionicons/icons';
import { powerOffKey, powerOnKey } from '../../ui/remote/key-appearances';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { fullRemoteRow } from './common-keys';
import { listTimerLabels } from './group-keys';
import { RemoteState } from './remote-state';

/** The keys of a fan, and the speed that was last set with them. */
export function fanLayout(remote: RemoteState): RemoteRow[] {
  const speed = remote.fanSpeed();
  /** Enabled only if the codeset has the next speed, even if a step key is sent. */
  const speedKey = (step: string, next: number, label: string, icon: string): RemoteKey => {
    // At speed 2, faster depends on "SET SPEED 3" and slower on "SET SPEED 1". This disables the
    // keys at both ends of the range, where the codeset has no further speed.
    const exact = `SET SPEED ${next}`;
    return { ...createKey(remote, [step, exact], { label, icon }), isMissing: !remote.has(exact) };
  };
  // These share a nested group beside the speed, which is left out if neither key exists.
  const optionalKeys = [
    createKey(remote, 'REVERSE', { showLabel: true }),
    createKey(remote, 'SMART', {
      label: 'RemoteKey.smartFan',
      icon: sparklesOutline,
      showLabel: true,
    }),
  ].filter(({ isMissing }) => !isMissing);
  // The timer row is made for exactly three labels; with fewer or more it is left out.
  const timers = listTimerLabels(Object.keys(remote.keys()));
  return [
    [
      { label: 'RealRemotePage.fanSpeed', glyph: 'var(--glyph-fan)', number: speed },
      ...(optionalKeys.length ? [optionalKeys] : []),
    ],
    [
      createKey(remote, ['POWER', 'POWER ON'], powerOnKey),
      createKey(remote, ['POWER', 'POWER OFF'], powerOffKey),
      createKey(remote, 'LIGHT'),
    ],
    [
      speedKey('FAN DOWN', speed - 1, 'RemoteKey.slower', remove),
      { label: 'RealRemotePage.fanSpeed' },
      speedKey('FAN UP', speed + 1, 'RemoteKey.faster', add),
    ],
    ...(timers.length === 3
      ? [
          [
            { label: 'RemoteKey.timer' },
            ...timers.map((label) =>
              createKey(remote, `TIMER ${label}`, { label, includeMissing: true }),
            ),
          ],
        ]
      : []),
    fullRemoteRow(remote),
  ];
}
