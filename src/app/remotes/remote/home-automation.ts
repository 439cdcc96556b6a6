/*
 * Turns the present keys of a remote into rows, with power pinned on top and a headed section for
 * each group that has keys. keyGroups decides which section a key lands in, and light keys take
 * their labels from the user's names.
 */
import { bulbOutline, chevronDown, chevronUp, createOutline } from 'ionicons/icons';
import { keyName } from '../../core/infrared/key-names';
import { powerOffKey } from '../../ui/remote/key-looks';
import { createKey, RemoteKey } from '../../ui/remote/remote-key';
import { arrangeInRows, RemoteRow } from '../../ui/remote/remote-layout';
import { keyGroups } from './key-groups';
import { LightNames } from './light-names';
import { homeAutomationPowerKey } from './remote-power';
import { RemoteState } from './remote-state';

/** The keys of a box that drives lights, fans and other things; while names are edited, a light's key names it. */
export function homeAutomation(remote: RemoteState, names: LightNames): RemoteRow[] {
  const { lights, fans, others } = keyGroups(Object.keys(remote.keys()).filter(remote.has));
  const isEditing = names.editing();
  const light = (key: string): RemoteKey => ({
    ...names.nameOf(key),
    icon: isEditing ? createOutline : bulbOutline,
    showLabel: true,
    // The mode is the one read when the rows were built, so icon and action agree: a pencil names
    // the light, a bulb sends its key.
    press: () => (isEditing ? names.assignName(key) : remote.press(key)),
  });
  const section = (heading: string, rows: RemoteRow[]) =>
    rows.length ? [{ heading }, ...rows] : [];
  // POWER ON and POWER OFF are in no section because keyGroups withholds them, so the pinned key
  // is their only way in. ALL ON, ALL OFF and a plain POWER do appear among the others.
  return [
    {
      pinned: { ...powerOffKey, label: 'RemoteKey.power', press: () => turn(remote) },
    },
    ...section('RealRemotePage.lights', arrangeInRows(remote.isWide ? 4 : 3, lights.map(light))),
    ...section(
      'RealRemotePage.fans',
      fans.map(({ up = '', power = '', down = '' }) => [
        createKey(remote, up, { ...named(up, 'RemoteKey.faster'), icon: chevronUp }),
        createKey(remote, power, { ...named(power, 'RemoteKey.power'), glyph: 'var(--glyph-fan)' }),
        createKey(remote, down, { ...named(down, 'RemoteKey.slower'), icon: chevronDown }),
      ]),
    ),
    ...section(
      'RealRemotePage.otherKeys',
      others.map((key) => [{ ...keyName(key), press: () => remote.press(key) }]),
    ),
  ];
}

const named = (key: string, missing: string) => (key ? keyName(key) : { label: missing });
/**
 * The key is chosen at the time of the tap: one key, a pair to choose from, or undefined if the
 * remote has no power key.
 */
const turn = (remote: RemoteState) => remote.turn(homeAutomationPowerKey(remote.has));
