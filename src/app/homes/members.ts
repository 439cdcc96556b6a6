import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';

const membersOf = (homes: HomesState, home: string) => homes.find(home)?.other_users ?? [];

/** The cloud has let somebody into the home, who may have been added already on another phone. */
export function addMember(homes: HomesState, home: string, member: HomeMember) {
  const others = membersOf(homes, home).filter(({ _id }) => _id !== member._id);
  homes.change(home, { other_users: [...others, member] });
}

export function removeMember(homes: HomesState, home: string, id: string) {
  homes.change(home, { other_users: membersOf(homes, home).filter(({ _id }) => _id !== id) });
}
