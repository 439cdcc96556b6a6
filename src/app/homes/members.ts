import { Home, HomeMember } from '../core/model/home';

/** The record's own list, which all pages change in place; the cloud may have sent none. */
export const membersOf = (home: Home) => (home.other_users ??= []);

/** Somebody may have been added already, by hand or on another phone. */
export function addMember(members: HomeMember[], member: HomeMember) {
  if (!members.some(({ _id }) => _id === member._id)) members.push(member);
}
