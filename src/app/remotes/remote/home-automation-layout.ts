/*
 * Builds the rows for a controller of lights and fans: a pinned power key, then sections for
 * lights, fans and the remaining keys. The key names come from the remote, groupKeys sorts them,
 * and a tap goes back to the remote as a press, or to LightNames while light names are being
 * edited. The mode and the keys are read when the rows are built, so a change of either needs a
 * new call.
 */
import { bulbOutline, chevronDown, chevronUp, createOutline } from 'ionicons/icons';
import { keyText } from '../../core/infrared/key-text';
import { powerOffKey } from '../../ui/remote/key-appearances';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { arrangeInRows, RemoteRow } from '../../ui/remote/remote-layout';
import { groupKeys } from './group-keys';
import { LightNames } from './light-names';
import { homeAutomationPowerKey } from './remote-power';
import { RemoteState } from './remote-state';

/** The keys of a controller for lights and fans; in edit mode, tapping a light renames it. */
export function homeAutomationLayout(remote: RemoteState, lightNames: LightNames): RemoteRow[] {
  // Names whose code is empty are dropped here, since has tests the code itself; press would
  // refuse them anyway.
  const { lights, fans, others } = groupKeys(Object.keys(remote.keys()).filter(remote.has));
  const isEditing = lightNames.isEditing();
  const lightKey = (key: string): RemoteKey => ({
    ...lightNames.nameOf(key),
    icon: isEditing ? createOutline : bulbOutline,
    showLabel: true,
    press: () => (isEditing ? lightNames.assignName(key) : remote.press(key)),
  });
  // An empty group yields no rows at all, so a heading is not left standing alone.
  const section = (heading: string, rows: RemoteRow[]) =>
    rows.length ? [{ heading }, ...rows] : [];
  return [
    {
      pinned: { ...powerOffKey, label: 'RemoteKey.power', press: () => pressPowerKey(remote) },
    },
    ...section(
      'RealRemotePage.lights',
      arrangeInRows(remote.isWideScreen ? 4 : 3, lights.map(lightKey)),
    ),
    ...section(
      'RealRemotePage.fans',
      fans.map(({ up = '', power = '', down = '' }) => [
        createKey(remote, up, { ...keyNameOr(up, 'RemoteKey.faster'), icon: chevronUp }),
        createKey(remote, power, {
          ...keyNameOr(power, 'RemoteKey.power'),
          glyph: 'var(--glyph-fan)',
        }),
        createKey(remote, down, { ...keyNameOr(down, 'RemoteKey.slower'), icon: chevronDown }),
      ]),
    ),
    ...section(
      'RealRemotePage.otherKeys',
      others.map((key) => [{ ...keyText(key), press: () => remote.press(key) }]),
    ),
  ];
}

/**
 * A fan can lack some of its three keys. With only FAN2 POWER present, the outer two take the
 * fallback labels and the row keeps three cells.
 */
const keyNameOr = (key: string, fallback: string) => (key ? keyText(key) : { label: fallback });
const pressPowerKey = (remote: RemoteState) =>
  remote.pressPowerKey(homeAutomationPowerKey(remote.has));
