import { schemas } from './answer-schemas';
import { ChannelMeta, GuideChannel, ProviderChannelMap, ProviderMap } from '../model/guide';
import { Err, HttpErrorObject, Ok } from '../model/http-error';
import { Codeset } from '../model/infrared';
import { CachedReads } from './cached-reads';
import { withoutOverlay, get, url } from './calls';
import { guideCalls } from './guide.calls';
import { infraredCalls } from './infrared.calls';
import { isIntact } from './schema';

/** Comes a second time, `refreshed`, when the cloud has a newer version than the phone. */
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
  /** Null for a remote without a codeset. `force` replaces the phone's copy, of which nobody need know. */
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
      if (codesets && isIntact(codesets)) void this.ps.downloadRemote(codesets[0] ?? null, force);
    };
    const options = { overlay: loader, quiet: force, schema: schemas.codesets };
    this.send(get(url`codesets?id=${codesetId}`, fetched, err, options));
  }

  getRemoteFromDb(
    codesetId: string | null | undefined,
    ok: OkCodeset,
    err: Err,
    loader = true,
    skipVersionCheck = false,
  ) {
    const key = `codeset_${codesetId}`;
    const read = this.ps.getPlainData<Codeset>(key).catch(() => undefined);
    void read.then((kept) => {
      const status = this.local.getInternetStatus();
      if (!kept && status === 'offline') return err(notStored);
      if (!kept) return this.getFullCodeSets(codesetId, (fetched) => ok(fetched), err, loader);
      // The remote in the hand works as it is.
      ok([kept]);
      if (codesetId && status === 'online' && !skipVersionCheck)
        this.refreshCodeset(codesetId, kept, ok);
      return undefined;
    });
  }

  private refreshCodeset(id: string, { version }: Codeset, ok: OkCodeset) {
    const replaced = (newer: Codeset[] | null) => newer?.[0] && ok(newer, true);
    const compare = ({ current_version }: { current_version?: number }) => {
      if (isNewer(current_version, version))
        this.getFullCodeSets(id, replaced, keepStored, false, true);
    };
    this.send(infraredCalls.getLatestCodesetVersion(id, compare, keepStored));
  }

  /** `ok` comes a second time when the cloud has a newer map than the phone. */
  getProviderMap(provider_id: string, ok: Ok<ProviderChannelMap>, err: Err, loader = true) {
    void this.ps.getADoc('provider', provider_id).then((kept) => {
      if (kept?.length !== 3) return this.getProviderMapfromServer(provider_id, ok, err, loader);
      const map = kept as ProviderChannelMap;
      ok(map);
      const compare = ({ channel_map_version }: ProviderReply) => {
        if (isNewer(channel_map_version, map[2].version))
          this.getProviderMapfromServer(provider_id, ok, keepStored, false);
      };
      this.send(guideCalls.getLatestProviderMapVersion(provider_id, compare, keepStored));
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
      if (!numbers.length) return err({ status: 404 });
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
    this.send(get(path, fetched, err, { overlay: loader, schema: schemas.providerMap }));
  }

  /** A newer version than the phone's serves the next call. */
  getChannelGroupData(ok: Ok<ChannelMeta>, err: Err) {
    void this.ps.getADoc<Record<string, unknown>>('channel', '').then((kept) => {
      if (kept?.length !== 5) return this.fetchChannels(ok, err);
      const partWith = (field: string) => kept.find((part) => field in part) ?? {};
      ok(['languages', 'types', 'channelGroups', 'channels'].map(partWith) as ChannelMeta);
      const { version } = partWith('version') as { version?: number };
      const compare = ({ channel_meta_version }: { channel_meta_version?: number }) => {
        if (isNewer(channel_meta_version, version)) this.fetchChannels(keepStored, keepStored);
      };
      this.send(guideCalls.getLatestChannelMetaVersion(compare, keepStored));
    });
  }

  private fetchChannels(ok: Ok<ChannelMeta>, err: Err) {
    const fetched = (reply: GuideReply | null) => {
      const { channelLangs, channelTypes, channelGroups, channelVersion } = reply ?? {};
      const byId = (reply?.channels ?? []).map((channel) => [channel.source1_channel_id, channel]);
      const channels = { channels: Object.fromEntries(byId) as ChannelMeta[3]['channels'] };
      ok([channelLangs ?? {}, channelTypes ?? {}, { channelGroups }, channels]);
      if (!byId.length || !isIntact(reply!)) return;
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
        ...withoutOverlay,
        schema: schemas.channels,
      }),
    );
  }

  private keepTables(type: string, id: string, tables: object[]) {
    this.ps
      .replaceAll(type, id, tables)
      .catch((error: unknown) => console.error(`The ${type} tables cannot be stored`, error));
  }
}

const notStored: HttpErrorObject = { status: 404, message: 'CloudRequests.remoteNotKept' };

/** What was kept without its version may be of any. */
const isNewer = (latest: number | undefined, kept = -Infinity) =>
  latest !== undefined && latest > kept;

function keepStored() {
  // The caller has its answer from the phone.
}
