import { randomUUID } from 'node:crypto';
import type { World } from '../world.ts';
import { bodyOf, checkTypes, find, ownDevice, ownHome, ownRoom, refuse } from './call.ts';
import type { Body, Call } from './call.ts';

/** The world's collections, each with the type of its records. */
type Collections = {
  [Name in keyof World as World[Name] extends { _id: string }[] ? Name : never]: World[Name];
};

interface Options<Item> {
  /** The field by which requests name a record. */
  id: string;
  /** What a new record needs, each with its type. */
  needs?: Record<string, string>;
  /** What a request's body puts into the record, where that is not the body itself. */
  fields?: (body: Body) => Body;
  /** What the cloud adds to a new record. */
  first?: (c: Call, body: Body) => object;
  show?: (item: Item, c: Call) => unknown;
}

/** Whose a record is never changes, whatever a request says. */
const fixed = ['_id', 'home', 'homeId', 'home_id', 'user', 'owner'];

/** The home that a record or a request names. */
export const homeIn = (record: object) => {
  const { home, homeId, home_id } = record as Body;
  return home ?? homeId ?? home_id;
};

/** Lists, creates, changes and deletes records of one kind; each belongs to a home, to a user, or to a user in a home. */
export function store<Name extends keyof Collections>(
  name: Name,
  {
    id,
    needs = {},
    fields = (body) => body,
    first = () => ({}),
    show = (item) => item,
  }: Options<Collections[Name][number]>,
) {
  type Item = Collections[Name][number];
  const listOf = (c: Call) => c.var.world[name] as Item[];
  const ofHome = homeIn(needs) !== undefined;
  const isPrivate = (c: Call, { user }: { user?: unknown }) =>
    typeof user === 'string' && user !== c.var.user._id;

  function own(c: Call, value: unknown): Item {
    const item = find(listOf(c), value, name);
    const home = homeIn(item);
    if (home) ownHome(c, home);
    if (isPrivate(c, item)) refuse(403, 'Not yours');
    return item;
  }

  /** What a request may put into a record: of the right types, and with rooms and devices of its own home. */
  function checked(c: Call, body: Body, home: unknown): Body {
    checkTypes(body, needs);
    const taken = fields(body);
    const { room_id, UDid, paired_ud } = taken;
    const linked = [UDid, paired_ud].flatMap((device) => (device ? ownDevice(c, device) : []));
    const links = [...linked, ...(room_id ? [ownRoom(c, room_id)] : [])];
    if (links.some((link) => link.home !== home)) refuse(400, 'A room or device of another home');
    return Object.fromEntries(
      Object.entries(taken).filter(([field]) => field !== id && !fixed.includes(field)),
    );
  }

  /** Those of the home that the query names, or else the user's own. */
  function all(c: Call): Item[] {
    const home = ofHome ? ownHome(c, homeIn(c.req.query()))._id : undefined;
    return listOf(c).filter((item) => homeIn(item) === home && !isPrivate(c, item));
  }

  return {
    own,
    all,
    show,
    list: (c: Call) => c.json(all(c).map((item) => show(item, c))),
    create: async (c: Call) => {
      const body = await bodyOf(c);
      const missing = Object.keys(needs).find((field) => ['', null, undefined].includes(body[field]));
      if (missing) refuse(400, `${missing} is needed`);
      const home = ofHome ? ownHome(c, homeIn(body))._id : undefined;
      const item = {
        ...checked(c, body, home),
        ...(home && { [Object.keys(needs).find((field) => body[field] === home)!]: home }),
        ...first(c, body),
        _id: randomUUID(),
      } as unknown as Item;
      listOf(c).push(item);
      return c.json({ ...item, [id]: item._id });
    },
    edit: async (c: Call) => {
      const body = await bodyOf(c, id);
      const item = own(c, body[id]);
      Object.assign(item, checked(c, body, homeIn(item)));
      return c.json(show(item, c));
    },
    remove: async (c: Call) => {
      const item = own(c, (await bodyOf(c, id))[id]);
      listOf(c).splice(listOf(c).indexOf(item), 1);
      return c.json({ deleted: item._id });
    },
  };
}
