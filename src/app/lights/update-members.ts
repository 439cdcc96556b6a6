import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl, GroupSwitch } from '../core/model/device';

type Member = GroupControl['devices'][number];

/** What can belong to a group, and what the user changed of it. */
export interface MemberTicks {
  offered: readonly GroupSwitch[];
  /** What he ticked or unticked, by the output's id. */
  changed: ReadonlyMap<string, boolean>;
  /** Whether a member that is not offered stays one. */
  isKept: (id: string) => boolean;
}

const idOf = ({ switch_appliance }: Member) => stripCachePrefix(switch_appliance);

/** Whom a group holds afterwards: whoever was not unticked stays, also when this phone does not know him. */
export function updateMembers(
  members: readonly Member[],
  { offered, changed, isKept }: MemberTicks,
): Member[] {
  const offeredIds = new Set(offered.map(({ _id }) => stripCachePrefix(_id)));
  const memberIds = new Set(members.map(idOf));
  const isIn = (id: string) => changed.get(id) ?? (offeredIds.has(id) || isKept(id));
  return [
    ...members.filter((member) => isIn(idOf(member))),
    ...offered
      .map(({ ud_id, _id }) => ({ ud_id, switch_appliance: stripCachePrefix(_id) }))
      .filter((one) => changed.get(idOf(one)) && !memberIds.has(idOf(one))),
  ];
}
