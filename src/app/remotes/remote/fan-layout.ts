import { add, remove, sparklesOutline } from 'ionicons/icons';
import { powerOffKey, powerOnKey } from '../../ui/remote/key-appearances';
import { createKey } from '../../ui/remote/remote-key';
import { RemoteRow } from '../../ui/remote/remote-layout';
import { fullRemoteRow } from './common-keys';
import { listTimerLabels } from './group-keys';
import { RemoteState } from './remote-state';

/** The keys of a fan, and the speed to which it was set from here. */
export function fanLayout(remote: RemoteState): RemoteRow[] {
  const speed = remote.fanSpeed();
  /** Leads to a speed that the fan has, if need be by a step. */
  const speedKey = (step: string, next: number, label: string, icon: string) => {
    const exact = `SET SPEED ${next}`;
    return { ...createKey(remote, [step, exact], { label, icon }), isMissing: !remote.has(exact) };
  };
  const optionalKeys = [
    createKey(remote, 'REVERSE', { showLabel: true }),
    createKey(remote, 'SMART', {
      label: 'RemoteKey.smartFan',
      icon: sparklesOutline,
      showLabel: true,
    }),
  ].filter(({ isMissing: missing }) => !missing);
  const timers = listTimerLabels(Object.keys(remote.keys()));
  return [
    [
      { label: 'RealRemotePage.fanSpeed', glyph: 'var(--glyph-fan)', figure: speed },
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
            ...timers.map((label) => createKey(remote, `TIMER ${label}`, { label, always: true })),
          ],
        ]
      : []),
    fullRemoteRow(remote),
  ];
}
