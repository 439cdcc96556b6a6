import { randomUUID } from 'node:crypto';
import type { World } from '../world.ts';
import {
  readBody,
  checkTypes,
  findRecord,
  requireDevice,
  requireHome,
  requireRoom,
  refuse,
} from './request-helpers.ts';
import type { Body, SignedInContext } from './request-helpers.ts';

/** The world's collections by name. */
type Collections = {
  [Name in keyof World as World[Name] extends { _id: string }[] ? Name : never]: World[Name];
};

interface StoreOptions<Item> {
  /** What one of the records is called in error messages. */
  noun: string;
  /** The request field that contains a record's id. */
  idField: string;
  /** The fields and types that a new record needs. */
  requiredFields?: Record<string, string>;
  /** Finds the home of a new record if the request does not name it. */
  findHome?: (c: SignedInContext, body: Body) => string;
  /** Converts a request body into the record's fields. */
  readFields?: (body: Body) => Body;
  /** Additional fields of a new record. */
  createFields?: (c: SignedInContext, body: Body) => object;
  serialize?: (item: Item, c: SignedInContext) => unknown;
}

/** Requests never change a record's id or owner. */
const readOnlyFields = ['_id', 'home', 'homeId', 'home_id', 'user', 'owner'];

/** The home id in a record or request. */
export const getHomeIdIn = (record: object) => {
  const { home, homeId, home_id } = record as Body;
  return home ?? homeId ?? home_id;
};

/**
 * Handlers that list, create, edit and delete records of one kind. Records belong to a home, a
 * user, or a user in a home.
 */
export function createStore<Name extends keyof Collections>(
  name: Name,
  {
    noun,
    idField,
    requiredFields = {},
    findHome,
    readFields = (body) => body,
    createFields = () => ({}),
    serialize = (item) => item,
  }: StoreOptions<Collections[Name][number]>,
) {
  type Item = Collections[Name][number];
  const getRecords = (c: SignedInContext) => c.var.world[name] as Item[];
  const homeField = findHome
    ? 'home_id'
    : ['home', 'homeId', 'home_id'].find((field) => field in requiredFields);
  const requireHomeId = (c: SignedInContext, fields: Body) =>
    findHome ? findHome(c, fields) : homeField && requireHome(c, getHomeIdIn(fields))._id;
  const isOfOtherUser = (c: SignedInContext, item: object) =>
    'user' in item && typeof item.user === 'string' && item.user !== c.var.user._id;

  function requireOwn(c: SignedInContext, id: unknown): Item {
    const item = findRecord(getRecords(c), id, noun);
    const home = getHomeIdIn(item);
    if (home) requireHome(c, home);
    if (isOfOtherUser(c, item)) refuse(403, 'Not yours');
    return item;
  }

  /** Checks types, and that rooms and devices belong to the record's home. */
  function validate(c: SignedInContext, body: Body, home: unknown): Body {
    checkTypes(body, requiredFields);
    const accepted = readFields(body);
    const { room_id, UDid, device_id, paired_ud } = accepted;
    const linkedDevices = [UDid, device_id, paired_ud].flatMap((device) =>
      device ? requireDevice(c, device) : [],
    );
    const linkedRecords = [...linkedDevices, ...(room_id ? [requireRoom(c, room_id)] : [])];
    if (linkedRecords.some((link) => link.home !== home))
      refuse(400, 'A room or device of another home');
    return Object.fromEntries(
      Object.entries(accepted).filter(
        ([field]) => field !== idField && !readOnlyFields.includes(field),
      ),
    );
  }

  /** The records of the home named in the query, or the user's own. */
  function findAll(c: SignedInContext): Item[] {
    const home = requireHomeId(c, c.req.query());
    return getRecords(c).filter((item) => getHomeIdIn(item) === home && !isOfOtherUser(c, item));
  }

  return {
    requireOwn,
    findAll,
    serialize,
    list: (c: SignedInContext) => c.json(findAll(c).map((item) => serialize(item, c))),
    create: async (c: SignedInContext) => {
      const body = await readBody(c);
      const missing = Object.keys(requiredFields).find((field) => (body[field] ?? '') === '');
      if (missing) refuse(400, `${missing} is needed`);
      const home = requireHomeId(c, body);
      const item = {
        ...validate(c, body, home),
        ...(homeField && { [homeField]: home }),
        ...createFields(c, body),
        _id: randomUUID(),
      } as unknown as Item;
      getRecords(c).push(item);
      return c.json({ ...item, [idField]: item._id });
    },
    edit: async (c: SignedInContext) => {
      const body = await readBody(c, idField);
      const item = requireOwn(c, body[idField]);
      Object.assign(item, validate(c, body, getHomeIdIn(item)));
      return c.json(serialize(item, c));
    },
    remove: async (c: SignedInContext) => {
      const item = requireOwn(c, (await readBody(c, idField))[idField]);
      getRecords(c).splice(getRecords(c).indexOf(item), 1);
      return c.json({ deleted: item._id });
    },
  };
}
