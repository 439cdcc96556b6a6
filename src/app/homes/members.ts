import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';

const getMembers = (homes: HomesState, homeId: string) => homes.find(homeId)?.other_users ?? [];

/**
 * The member may already be listed if another phone has added them. Their email address, by which they can
 * become the prime user, comes with the list of homes.
 */
export function addMember(homes: HomesState, homeId: string, member: HomeMember) {
  const others = getMembers(homes, homeId).filter(({ _id }) => _id !== member._id);
  homes.change(homeId, { other_users: [...others, member] });
  homes.refresh();
}

export function removeMember(homes: HomesState, homeId: string, memberId: string) {
  homes.change(homeId, {
    other_users: getMembers(homes, homeId).filter(({ _id }) => _id !== memberId),
  });
}
