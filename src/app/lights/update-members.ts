import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl, GroupSwitch } from '../core/model/device';

type Member = GroupControl['devices'][number];

/** The user's changes to the members of a group. */
export interface MemberTicks {
  offered: readonly GroupSwitch[];
  /** Selected or deselected switches by id. */
  changed: ReadonlyMap<string, boolean>;
  /** Whether to keep a member that is not in the list. */
  isKept: (id: string) => boolean;
}

const idOf = ({ switch_appliance }: Member) => stripCachePrefix(switch_appliance);

/** Applies the changes: members that were not deselected stay, even if they are not in the list. */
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
