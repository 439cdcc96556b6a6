import type { Context } from 'hono';
import { getHomeId } from '../devices/messages.ts';
import type { Platform } from '../platform.ts';
import type { Device, Home, Room, User, World } from '../world.ts';
import { findSwitch } from './serialize.ts';

/**
 * Variables in `c.var` for all routes below api/v1. `homes` are those that both the token and the
 * membership allow.
 */
export interface SignedInEnv {
  Variables: {
    platform: Platform;
    world: World;
    /** Without "api/v1/" and query. */
    path: string;
    user: User;
    /** The id of the user's token. */
    jti: string;
    homes: Home[];
  };
}
export type SignedInContext = Context<SignedInEnv>;
export type Body = Record<string, unknown>;

/** An error response, thrown from anywhere in a route. */
export class ErrorResponse extends Error {
  readonly status: number;
  readonly body: Body;

  constructor(status: number, body: Body) {
    super(JSON.stringify(body));
    this.status = status;
    this.body = body;
  }
}

export function refuse(status: number, message: string, head?: string): never {
  throw new ErrorResponse(status, head ? { head, message } : { message });
}

/** Parses the JSON body; responds 400 if a required text field is missing. */
export async function readBody<Field extends string = never>(
  c: Context,
  ...requiredFields: Field[]
): Promise<Record<Field, string> & Body> {
  const body = await c.req.json<unknown>().catch(() => undefined);
  if (typeof body !== 'object' || body === null) refuse(400, 'A JSON body is needed');
  const fields = body as Record<Field, string> & Body;
  for (const field of requiredFields) {
    if (typeof fields[field] !== 'string' || !fields[field].trim()) {
      refuse(400, `${field} is needed`);
    }
  }
  return fields;
}

/** Finds a record by its id, or responds 404. */
export function findRecord<Item extends { _id: string }>(
  list: Item[],
  id: unknown,
  name: string,
): Item {
  return list.find(({ _id }) => _id === id) ?? refuse(404, `There is no such ${name}`);
}

export function requireHome(c: SignedInContext, id: unknown): Home {
  return c.var.homes.find(({ _id }) => _id === id) ?? refuse(403, 'Not a home of yours');
}

export function requireRoom(c: SignedInContext, id: unknown): Room {
  const room = findRecord(c.var.world.rooms, id, 'room');
  requireHome(c, room.home);
  return room;
}

/** A device by its record id or device id. */
export function requireDevice(c: SignedInContext, id: unknown): Device {
  const device =
    c.var.world.devices.find(
      (one) => (one._id === id || one.wd_id === id) && getHomeId(one) !== '',
    ) ?? refuse(404, 'There is no such device');
  requireHome(c, getHomeId(device));
  return device;
}

/** An output by its record id, with its device. */
export function requireSwitch(c: SignedInContext, id: unknown) {
  const found = findSwitch(c.var.world, id) ?? refuse(404, 'There is no such switch');
  requireHome(c, found.device.home);
  return found;
}

/** Only the primary user may change some things of a home. */
export function requireHomeAsPrimaryUser(c: SignedInContext, id: unknown): Home {
  const home = requireHome(c, id);
  if (home.prim_user !== c.var.user._id) refuse(403, 'Only the prime user may do this');
  return home;
}

/** Responds 400 if a field has the wrong type; missing fields are accepted. */
export function checkTypes(body: Body, types: Record<string, string>) {
  for (const [field, type] of Object.entries(types)) {
    const value = body[field];
    const found = Array.isArray(value) ? 'array' : typeof value;
    if (value !== undefined && found !== type) refuse(400, `${field} is not of type ${type}`);
  }
}

/** The page of a list given by the query's `offset` and `limit`. */
export function paginate<Item>(c: SignedInContext, list: Item[]): Item[] {
  const offset = Number(c.req.query('offset') ?? 0);
  const limit = Number(c.req.query('limit'));
  if (!(offset >= 0 && limit > 0)) refuse(400, 'offset and limit are needed');
  return list.slice(offset, offset + limit);
}

/**
 * Runs a command on a device: responds 424 if it is offline and 400 if it cannot do this. `event`
 * is the device's confirmation.
 */
export function sendCommand(
  c: SignedInContext,
  device: Device,
  runCommand: () => unknown,
  event?: string,
) {
  const { platform, user } = c.var;
  if (!platform.isConnected(device)) refuse(424, 'The device is not connected to the internet');
  if (!platform.runCommand(device, user.name, runCommand)) refuse(400, 'The device cannot do this');
  if (event) platform.reportEvent(device, event);
  return c.json({ status: 1 });
}

/** Responds to a command for several devices: 424 if any of them failed. */
export function respondForAll(c: SignedInContext, results: boolean[]) {
  if (results.includes(false)) refuse(424, 'Some devices are not connected');
  return c.json({ status: 1 });
}

/** Marks a notification as answered. */
export function markNotificationAnswered(c: SignedInContext, id: unknown) {
  for (const notice of c.var.world.notifications) {
    if (notice._id === id && notice.user === c.var.user._id) notice.action_taken = true;
  }
}
