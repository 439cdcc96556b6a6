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
  /** Finds the home of a new record whose request does not name it. */
  home?: (c: Call, body: Body) => string;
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
    home: homeBy,
    fields = (body) => body,
    first = () => ({}),
    show = (item) => item,
  }: Options<Collections[Name][number]>,
) {
  type Item = Collections[Name][number];
  const listOf = (c: Call) => c.var.world[name] as Item[];
  const key = homeBy ? 'home_id' : ['home', 'homeId', 'home_id'].find((field) => field in needs);
  const homeFor = (c: Call, asked: Body) =>
    homeBy ? homeBy(c, asked) : key && ownHome(c, homeIn(asked))._id;
  const isPrivate = (c: Call, item: object) =>
    'user' in item && typeof item.user === 'string' && item.user !== c.var.user._id;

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
    const { room_id, UDid, device_id, paired_ud } = taken;
    const linked = [UDid, device_id, paired_ud].flatMap((device) =>
      device ? ownDevice(c, device) : [],
    );
    const links = [...linked, ...(room_id ? [ownRoom(c, room_id)] : [])];
    if (links.some((link) => link.home !== home)) refuse(400, 'A room or device of another home');
    return Object.fromEntries(
      Object.entries(taken).filter(([field]) => field !== id && !fixed.includes(field)),
    );
  }

  /** Those of the home that the query names, or else the user's own. */
  function all(c: Call): Item[] {
    const home = homeFor(c, c.req.query());
    return listOf(c).filter((item) => homeIn(item) === home && !isPrivate(c, item));
  }

  return {
    own,
    all,
    show,
    list: (c: Call) => c.json(all(c).map((item) => show(item, c))),
    create: async (c: Call) => {
      const body = await bodyOf(c);
      const missing = Object.keys(needs).find((field) => (body[field] ?? '') === '');
      if (missing) refuse(400, `${missing} is needed`);
      const home = homeFor(c, body);
      const item = {
        ...checked(c, body, home),
        ...(key && { [key]: home }),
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
