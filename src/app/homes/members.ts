import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';

const getMembers = (homes: HomesState, homeId: string) => homes.find(homeId)?.other_users ?? [];

/** The cloud has let somebody into the home, who may have been added already on another phone. */
export function addMember(homes: HomesState, homeId: string, member: HomeMember) {
  const others = getMembers(homes, homeId).filter(({ _id }) => _id !== member._id);
  homes.change(homeId, { other_users: [...others, member] });
}

export function removeMember(homes: HomesState, homeId: string, memberId: string) {
  homes.change(homeId, {
    other_users: getMembers(homes, homeId).filter(({ _id }) => _id !== memberId),
  });
}
