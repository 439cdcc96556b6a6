import { schemas } from './answer-schemas';
import { GuideChannel, Airing } from '../model/guide';
import { Err, Ok } from '../model/http-error';
import { CallOptions, commandLifetimeMs, get, post, postCall, url, withoutLoader } from './calls';

const quietOptions: CallOptions = { loader: false, quiet: true };

type ProgrammeRecord = Pick<Airing, 'programid' | 'program'>;

const favouriteId = (body: { program: ProgrammeRecord } | { programid: string }) =>
  'programid' in body
    ? body.programid
    : body.program.program.mainprogramid || body.program.programid;
/** The channel that a set-top box shows, by the id of its remote. */
export const aboutChannel = (ir_device: string) => [`channel of ${ir_device}`];
const aboutRecording = ({ program_id }: { program_id: string }) => [`recording ${program_id}`];

/** A row for the airings of a section of the guide. */
const sectionCall =
  (query: string) =>
  (
    limit: number,
    offset: number,
    languages: string | null | undefined,
    programTypes: string | null | undefined,
    loader: boolean | undefined,
    ok: Ok<Airing[]>,
    err: Err,
  ) =>
    get(
      url`epg/programs?limit=${limit}&offset=${offset}&languages=${languages}&programTypes=${programTypes}&starttime=${Date.now()}&` +
        query,
      ok,
      err,
      { loader: loader !== false, schema: schemas.airings },
    );

export const guideCalls = {
  getProviderCountries: (ok: Ok, err: Err) => get('epg/get_country', ok, err, withoutLoader),
  getProviderCities: (country: string, ok: Ok, err: Err) =>
    get(url`epg/get_city?country=${country}`, ok, err, withoutLoader),
  getMajorCableProviders: (ok: Ok<unknown[]>, err: Err) =>
    get('epg/major_providers', ok, err, withoutLoader),
  getCableProviders: (
    searchString: string,
    city: string | null | undefined,
    country: string | null | undefined,
    limit: number,
    offset: number,
    ok: Ok<{ id: string; name: string }[]>,
    err: Err,
  ) =>
    get(
      url`epg/searchProviders?searchString=${searchString}` +
        (city ? url`&city=${city}` : '') +
        (country ? url`&country=${country}` : '') +
        url`&limit=${limit}&offset=${offset}`,
      ok,
      err,
      { ...withoutLoader, schema: schemas.providers },
    ),
  getLatestProviderMapVersion: (
    provider_id: string,
    ok: Ok<{ channel_map_version?: number }>,
    err: Err,
  ) =>
    get(url`epg/provider_channel_map_latest_version?provider_id=${provider_id}`, ok, err, {
      ...withoutLoader,
      schema: schemas.providerMapVersion,
    }),
  getLatestChannelMetaVersion: (ok: Ok<{ channel_meta_version?: number }>, err: Err) =>
    get('epg/channelMeta_latest_version', ok, err, {
      ...withoutLoader,
      schema: schemas.channelsVersion,
    }),

  getPrograms: sectionCall('queryType=current&sortby=popularity'),
  getProgramsForLater: sectionCall('queryType=later'),
  getChannelPrograms: (
    limit: number,
    offset: number,
    channelId: string | number,
    loader: boolean | undefined,
    ok: Ok<Airing[]>,
    err: Err,
  ) =>
    get(
      url`epg/programs?limit=${limit}&offset=${offset}&channelid=${channelId}&starttime=${Date.now()}&queryType=all&sortby=starttime`,
      ok,
      err,
      { loader: loader !== false, schema: schemas.airings },
    ),
  /** One airing by its `upid`, otherwise all airings of a programme. */
  getProgramDetails: (
    upid: string | null | undefined,
    programid: string | null | undefined,
    mainprogramid: string | null | undefined,
    ok: Ok<Airing[]>,
    err: Err,
    loader = true,
  ) =>
    upid
      ? get(url`epg/programs?upid=${upid}`, ok, err, { loader, schema: schemas.airings })
      : get(url`epg/programs?programid=${programid}&mainprogramid=${mainprogramid}`, ok, err, {
          schema: schemas.airings,
        }),
  getSearchPrograms: (text: string, ok: Ok<{ doc?: Airing }[]>, err: Err, loader = true) =>
    get(url`epg/searchProgrammes/?searchString=${text}`, ok, err, {
      loader,
      schema: schemas.foundProgrammes,
    }),
  getSearchChannels: (text: string, ok: Ok<GuideChannel[]>, err: Err, loader = true) =>
    get(url`epg/searchChannel?searchString=${text}`, ok, err, {
      loader,
      schema: schemas.foundChannels,
    }),

  getCurrentProgramsOnFav: (ok: Ok<Airing[]>, err: Err) =>
    get('epg/programs_playing_favch', ok, err, { ...withoutLoader, schema: schemas.airings }),
  getFavChannels: (ok: Ok<{ fav_channels: Record<string, unknown> }>, err: Err, loader = true) =>
    get('users/fav_channels', ok, err, { loader, schema: schemas.favouriteChannels }),
  postEditFavChannels: postCall<{ channel_id: string | number; action: 'add' | 'remove' }>(
    'users/fav_channels',
    {},
    ({ channel_id }) => [String(channel_id)],
  ),
  getFavPrograms: (type: 'info' | 'basic', ok: Ok<unknown[]>, err: Err, loader = true) =>
    get(url`epg/program_fav?type=${type}`, ok, err, {
      loader,
      schema: type === 'info' ? schemas.favouriteProgrammes : schemas.ids,
    }),
  postEditFavPrograms: postCall<
    { program: ProgrammeRecord; action: 'add' | 'remove' } | { programid: string; action: 'remove' }
  >('epg/program_fav', {}, (body) => [favouriteId(body)]),

  getReminders: (
    ir_appliance_id: string,
    ok: Ok<{ _id: string; upid?: Airing }[]>,
    err: Err,
    loader = true,
  ) =>
    get(url`epg/my_reminders?ir_appliance_id=${ir_appliance_id}`, ok, err, {
      loader,
      schema: schemas.reminders,
    }),
  getRecordingStaus: (
    program_id: string,
    starttime: string,
    ok: Ok<{ exists?: boolean; record_id?: string }>,
    err: Err,
    loader = true,
  ) =>
    get(url`epg/record_enabled?program_id=${program_id}&starttime=${starttime}`, ok, err, {
      loader,
      schema: schemas.record,
    }),
  postRecordProgram: postCall<{ program_id: string; [field: string]: unknown }>(
    'epg/record',
    withoutLoader,
    aboutRecording,
  ),
  postCancelProgramRecording: postCall<{ program_id: string; record_id: string }>(
    'epg/record_cancel',
    withoutLoader,
    aboutRecording,
  ),
  getUserRating: (programid: string, ok: Ok, err: Err) =>
    get(url`epg/user_rating?programid=${programid}`, ok, err, quietOptions),
  postSubmitUserRating: postCall<object>('epg/user_rating', quietOptions),

  postSwitchToChannelFromNotification: postCall<{
    ir_device?: string | undefined;
    [field: string]: unknown;
  }>('epg/watch_now', { vibrate: true, lifetimeMs: commandLifetimeMs }, ({ ir_device }) =>
    aboutChannel(ir_device ?? ''),
  ),
  postLogSwitchToChannel: (body: object) =>
    post('analytics/epg', body, ignoreResult, ignoreResult, quietOptions),
  getSubmittedChannels: (ok: Ok, err: Err) => get('_channel_sub', ok, err),
  postSubmitChannels: (body: object, ok: Ok, err: Err, isEdit = false) =>
    post(isEdit ? '_channel_sub/edit' : '_channel_sub/create', body, ok, err),
};

function ignoreResult() {
  // Statistics: the result does not matter.
}
