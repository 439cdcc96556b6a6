/*
 * Defines the cloud calls for infrared appliances, their codesets and custom remotes. Reads go
 * through `get` with a path built by `url`, and changes through `postCall`, whose optional third
 * argument extracts the id of the record concerned from the body. Nothing is cached here;
 * `ReferenceTables` builds on the version check to keep codesets on the phone.
 */
import { schemas } from './answer-schemas';
import { Err, Ok } from '../model/http-error';
import { Codeset, CustomRemote, IrAppliances, IrApplianceWithCodeset } from '../model/infrared';
import { get, postCall, url, withoutLoader } from './calls';

export const infraredCalls = {
  // `_loader` has no effect: the request uses `withoutLoader` whatever the caller passes.
  getIrAppliances: (homeId: string, ok: Ok<IrAppliances>, err: Err, _loader?: boolean) =>
    get(
      url`ir_appliances/myapps?append=paired_ud,room_id,paired_appliance&home=${homeId}`,
      ok,
      err,
      { ...withoutLoader, schema: schemas.appliances },
    ),
  /** The names of the brands are the fields of the first record. */
  getBrands: (type: string, ok: Ok<{ brand_codeset: object }[]>, err: Err) =>
    get(url`appliances/type/${type}`, ok, err, { schema: schemas.brands }),
  /** For a brand, or else for a set-top box provider. */
  getTestCodeSets: (
    type: string,
    ok: Ok<Codeset[]>,
    err: Err,
    brand?: string | null,
    stbProvider?: string | null,
  ) =>
    get(
      brand
        ? url`appliances/test_codeset?brand=${brand}&type=${type}`
        : url`appliances/test_codeset?stb_provider=${stbProvider}&type=${type}`,
      ok,
      err,
      { schema: schemas.records },
    ),
  // Quiet and without a loader, because `ReferenceTables` asks for the version in the background,
  // after it has handed out the stored codeset.
  getLatestCodesetVersion: (codesetId: string, ok: Ok<{ current_version?: number }>, err: Err) =>
    get(url`codesets/latest_version?id=${codesetId}`, ok, err, {
      ...withoutLoader,
      quiet: true,
      schema: schemas.codesetVersion,
    }),
  postCreateIrApp: postCall<
    {
      room?: string | null;
      brand?: string | null;
      type: string;
      /**
       * Null for an appliance without a codeset; `getFullCodeSets` answers such an id with null
       * instead of sending a request.
       */
      remote_codeset: string | null;
      name: string;
      paired_ud?: string | null;
      home: string;
      provider_id: string | null;
    },
    { _id?: string } | null
  >('ir_appliances/new'),
  postEditIrApp: postCall<{
    /**
     * The one required field; the third argument below also reports it as the record concerned.
     */
    id: string;
    brand?: string | null;
    remote_codeset?: string | null;
    provider_id?: string | null;
    name?: string;
    /**
     * Called `room_id` here but `room` when an appliance is created, so a body cannot be reused
     * between the two calls.
     */
    room_id?: string | null;
    paired_ud?: string | null;
    paired_appliance?: unknown;
    meta?: unknown;
  }>('ir_appliances/myapps', {}, ({ id }) => [id]),
  postDeleteIrApp: postCall<{ id: string }>('ir_appliances/myapps/delete', {}, ({ id }) => [id]),

  getCustomRemote: (homeId: string, ok: Ok<{ _id: string }[]>, err: Err) =>
    get(url`ir_appliances/customirremote?home=${homeId}`, ok, err, withoutLoader),
  // Uses the path of the list above; the added `id` makes the answer a single remote with its
  // details. Unlike the list, it shows a loader by default.
  getCustomRemoteinDetail: (
    homeId: string,
    id: string,
    ok: Ok<CustomRemote<IrApplianceWithCodeset>>,
    err: Err,
    loader = true,
  ) => get(url`ir_appliances/customirremote?home=${homeId}&id=${id}`, ok, err, { loader }),
  postCreateCustomRemote: postCall<{ home_id: string; name: string; buttons: unknown }>(
    'ir_appliances/customirremote/new',
    withoutLoader,
  ),
  postEditCustomRemote: postCall<{ _id: string; home_id: string; name: string; buttons: unknown }>(
    'ir_appliances/customirremote',
    withoutLoader,
    ({ _id }) => [_id],
  ),
  getSubmittedRemotes: (ok: Ok, err: Err) => get('_remote_sub', ok, err),
  postSubmitRemote: postCall<object>('_remote_sub/create'),
};
