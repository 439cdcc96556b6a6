import { shapes } from './answer-shapes';
import { ChannelMeta, GuideChannel, ProviderChannelMap, ProviderMap } from '../model/guide';
import { Err, HttpErrorObject, Ok } from '../model/http-error';
import { Codeset } from '../model/infrared';
import { soon } from '../pages/attempts';
import { CachedReads } from './cached-reads';
import { background, get, url } from './calls';
import { guideCalls } from './guide.calls';
import { infraredCalls } from './infrared.calls';
import { isWhole } from './shape';

/** `refreshed`: a newer version has just replaced the one on the phone. */
type OkCodeset = (codesets: Codeset[] | null, refreshed?: true) => void;

interface ProviderReply {
  data_channels_map?: ProviderMap;
  channel_map_version?: number;
}

interface GuideReply {
  channelLangs?: { languages?: string[] };
  channelTypes?: { types?: unknown };
  channelGroups?: unknown;
  channelVersion?: number;
  channels?: GuideChannel[];
}

/** Large tables that seldom change: they lie on the phone until the cloud has a newer version. */
export class ReferenceTables extends CachedReads {
  /** Null for a remote without a codeset. */
  getFullCodeSets(
    codesetId: string | null | undefined,
    ok: Ok<Codeset[] | null>,
    err: Err,
    loader = true,
    force = false,
  ) {
    if (!codesetId || codesetId === 'not available') return ok(null);
    const fetched = (codesets: Codeset[] | null) => {
      ok(codesets);
      if (codesets && isWhole(codesets)) void this.ps.downloadRemote(codesets[0] ?? null, force);
    };
    this.send(
      get(url`codesets?id=${codesetId}`, fetched, err, { overlay: loader, shape: shapes.codesets }),
    );
  }

  getRemoteFromDb(
    codesetId: string | null | undefined,
    ok: OkCodeset,
    err: Err,
    loader = true,
    skipVersionCheck = false,
  ) {
    this.readCodeset(codesetId, loader, skipVersionCheck).then((result) => ok(...result), err);
  }

  private async readCodeset(
    id: string | null | undefined,
    loader: boolean,
    skipVersionCheck: boolean,
  ): Promise<Parameters<OkCodeset>> {
    const fetch = (force: boolean) =>
      new Promise<Codeset[] | null>((ok, err) => this.getFullCodeSets(id, ok, err, loader, force));
    const kept = await this.ps.getPlainData<Codeset>(`codeset_${id}`).catch(() => undefined);
    const status = this.local.getInternetStatus();
    if (!kept && status === 'offline') throw notOnPhone;
    if (!kept) return [await fetch(false)];
    if (id && status === 'online' && !skipVersionCheck) {
      // Nobody waits for long with a remote in the hand that works as it is.
      const latest = await soon(
        this.answerOf<{ current_version?: number }>((ok, err) =>
          infraredCalls.getLatestCodesetVersion(id, ok, err),
        ),
      ).catch(() => undefined);
      const newer = isNewer(latest?.current_version, kept.version)
        ? await fetch(true).catch(() => null)
        : null;
      if (newer?.[0]) return [newer, true];
    }
    return [[kept]];
  }

  /** `ok` comes a second time when the cloud has a newer map than the phone. */
  getProviderMap(provider_id: string, ok: Ok<ProviderChannelMap>, err: Err, loader = true) {
    void this.ps.getADoc('provider', provider_id).then((kept) => {
      if (kept?.length !== 3) return this.getProviderMapfromServer(provider_id, ok, err, loader);
      const map = kept as ProviderChannelMap;
      ok(map);
      const compare = ({ channel_map_version }: ProviderReply) => {
        if (isNewer(channel_map_version, map[2].version))
          this.getProviderMapfromServer(provider_id, ok, keptServes, false);
      };
      this.send(guideCalls.getLatestProviderMapVersion(provider_id, compare, keptServes));
    });
  }

  getProviderMapfromServer(
    provider_id: string,
    ok: Ok<ProviderChannelMap>,
    err: Err,
    loader = true,
  ) {
    const fetched = (reply: ProviderReply | null) => {
      const numbers = Object.entries(reply?.data_channels_map ?? {});
      if (!numbers.length) return err({ status: 404, message: 'No map received' });
      const channels = Object.fromEntries(numbers.map(([channel, number]) => [number, channel]));
      const version = { version: reply?.channel_map_version };
      const map = Object.fromEntries(numbers);
      ok([map, channels, version]);
      // Read back in the order of their ids.
      this.keepTables('provider', provider_id, [
        map,
        { ...channels, _id: 'xrev' },
        { ...version, _id: 'zversion' },
      ]);
    };
    const path = url`epg/provider_channel_map?provider_id=${provider_id}`;
    this.send(get(path, fetched, err, { overlay: loader, shape: shapes.providerMap }));
  }

  /** A newer version than the phone's serves the next call. */
  getChannelGroupData(ok: Ok<ChannelMeta>, err: Err) {
    void this.ps.getADoc<Record<string, unknown>>('channel', '').then((kept) => {
      if (kept?.length !== 5) return this.fetchChannels(ok, err);
      const partWith = (field: string) => kept.find((part) => field in part) ?? {};
      ok(['languages', 'types', 'channelGroups', 'channels'].map(partWith) as ChannelMeta);
      const { version } = partWith('version') as { version?: number };
      const compare = ({ channel_meta_version }: { channel_meta_version?: number }) => {
        if (isNewer(channel_meta_version, version)) this.fetchChannels(keptServes, keptServes);
      };
      this.send(guideCalls.getLatestChannelMetaVersion(compare, keptServes));
    });
  }

  private fetchChannels(ok: Ok<ChannelMeta>, err: Err) {
    const fetched = (reply: GuideReply | null) => {
      const { channelLangs, channelTypes, channelGroups, channelVersion } = reply ?? {};
      const byId = (reply?.channels ?? []).map((channel) => [channel.source1_channel_id, channel]);
      const channels = { channels: Object.fromEntries(byId) as ChannelMeta[3]['channels'] };
      ok([channelLangs ?? {}, channelTypes ?? {}, { channelGroups }, channels]);
      if (!byId.length || !isWhole(reply!)) return;
      this.keepTables('channel', '', [
        ...(channelLangs ? [{ ...channelLangs, _id: 'Langs' }] : []),
        { ...channelTypes, _id: 'Types' },
        { channelGroups, _id: 'group' },
        { ...channels, _id: 'names' },
        { version: channelVersion, _id: 'version' },
      ]);
    };
    this.send(
      get('epg/channelMeta?limit=1000&offset=2', fetched, err, {
        ...background,
        shape: shapes.channels,
      }),
    );
  }

  private keepTables(type: string, id: string, tables: object[]) {
    this.ps
      .replaceAll(type, id, tables)
      .catch((error: unknown) => console.error(`The ${type} tables cannot be stored`, error));
  }
}

const notOnPhone: HttpErrorObject = {
  status: 404,
  message: 'Remote not found in database, please connect to internet for remote',
};

/** What was kept without its version may be of any. */
const isNewer = (latest: number | undefined, kept = -Infinity) =>
  latest !== undefined && latest > kept;

function keptServes() {
  // The caller has its answer from the phone.
}
