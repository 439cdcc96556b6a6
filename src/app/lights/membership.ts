import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl, GroupSwitch } from '../core/model/device';

type Member = GroupControl['devices'][number];

/** What can belong to a group, and what the user changed of it. */
export interface Ticks {
  offered: readonly GroupSwitch[];
  /** What he ticked or unticked, by the output's id. */
  changed: ReadonlyMap<string, boolean>;
  /** Whether a member that is not offered stays one. */
  stays: (id: string) => boolean;
}

const idOf = ({ switch_appliance }: Member) => stripCachePrefix(switch_appliance);

/** Whom a group holds afterwards: whoever was not unticked stays, also when this phone does not know him. */
export function membersAfter(
  members: readonly Member[],
  { offered, changed, stays }: Ticks,
): Member[] {
  const ids = new Set(offered.map(({ _id }) => stripCachePrefix(_id)));
  const known = new Set(members.map(idOf));
  const isIn = (id: string) => changed.get(id) ?? (ids.has(id) || stays(id));
  return [
    ...members.filter((member) => isIn(idOf(member))),
    ...offered
      .map(({ ud_id, _id }) => ({ ud_id, switch_appliance: stripCachePrefix(_id) }))
      .filter((one) => changed.get(idOf(one)) && !known.has(idOf(one))),
  ];
}
