/*
 * Serves codesets, provider channel maps and channel tables from the phone, and uses version
 * numbers to decide when to fetch them again. A stored copy goes to `ok` first; then the cloud is
 * asked for its latest version, and a higher one triggers a full fetch that replaces the copy.
 * Without a usable copy, the table is fetched with the caller's own callbacks. Background
 * refreshes get `keepStored` as their `err`, so a failure there leaves the caller with what it
 * already has.
 */
import { schemas } from './answer-schemas';
import { ChannelMeta, GuideChannel, ProviderChannelMap, ProviderMap } from '../model/guide';
import { Err, HttpErrorObject, Ok } from '../model/http-error';
import { Codeset } from '../model/infrared';
import { CachedReads } from './cached-reads';
import { withoutLoader, get, url } from './calls';
import { guideCalls } from './guide.calls';
import { infraredCalls } from './infrared.calls';
import { isIntact } from './schema';

/** Called again with `refreshed` when the cloud has a newer version than the phone. */
type OkCodeset = (codesets: Codeset[] | null, refreshed?: true) => void;

/**
 * The fields are optional because a reply may lack them: `getProviderMapfromServer` reports a
 * missing map as 404, and `isNewer` takes a missing version as not newer.
 */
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

/** Large tables that seldom change: stored on the phone until the cloud has a newer version. */
export class ReferenceTables extends CachedReads {
  /** Null for a remote without a codeset. `force` replaces the stored copy, without messages. */
  getFullCodeSets(
    codesetId: string | null | undefined,
    ok: Ok<Codeset[] | null>,
    err: Err,
    loader = true,
    force = false,
  ) {
    // Answered at once and without a request, so `ok` may run before this method returns.
    if (!codesetId || codesetId === 'not available') return ok(null);
    // The caller gets the codesets before they are stored, and also when `isIntact` rejects them;
    // in that case nothing is written. Just the first codeset is kept.
    const onFetched = (codesets: Codeset[] | null) => {
      ok(codesets);
      if (codesets && isIntact(codesets)) void this.ps.downloadRemote(codesets[0] ?? null, force);
    };
    const options = { loader, quiet: force, schema: schemas.codesets };
    this.send(get(url`codesets?id=${codesetId}`, onFetched, err, options));
  }

  getRemoteFromDb(
    codesetId: string | null | undefined,
    ok: OkCodeset,
    err: Err,
    loader = true,
    skipVersionCheck = false,
  ) {
    const key = `codeset_${codesetId}`;
    // A failed read counts as no stored copy, so the codeset is then fetched from the cloud, or
    // reported as `notStored` when offline.
    const read = this.ps.getPlainData<Codeset>(key).catch(() => undefined);
    void read.then((stored) => {
      const status = this.local.getInternetStatus();
      if (!stored && status === 'offline') return err(notStored);
      if (!stored) return this.getFullCodeSets(codesetId, (codesets) => ok(codesets), err, loader);
      // The stored codeset can be used until a newer one has arrived.
      ok([stored]);
      // The version is checked only while the status is `online`; otherwise the stored codeset is
      // used as it is.
      if (codesetId && status === 'online' && !skipVersionCheck)
        this.refreshCodeset(codesetId, stored, ok);
      return undefined;
    });
  }

  private refreshCodeset(id: string, { version }: Codeset, ok: OkCodeset) {
    // An empty or null answer does not reach `ok`, so the caller keeps the stored codeset it was
    // given before.
    const onNewer = (newer: Codeset[] | null) => newer?.[0] && ok(newer, true);
    // With version 3 stored and 4 in the cloud, the codeset is fetched without a loader and with
    // `force`, which replaces the copy. With 3 in the cloud nothing more happens.
    const refreshIfNewer = ({ current_version }: { current_version?: number }) => {
      if (isNewer(current_version, version))
        this.getFullCodeSets(id, onNewer, keepStored, false, true);
    };
    this.send(infraredCalls.getLatestCodesetVersion(id, refreshIfNewer, keepStored));
  }

  /** `ok` is called again when the cloud has a newer map than the phone. */
  getProviderMap(provider_id: string, ok: Ok<ProviderChannelMap>, err: Err, loader = true) {
    void this.ps.getADoc('provider', provider_id).then((stored) => {
      // Channel numbers, their inverse, and the version.
      if (stored?.length !== 3) return this.getProviderMapfromServer(provider_id, ok, err, loader);
      const map = stored as ProviderChannelMap;
      // Comes before the version check, so the caller need not wait for the cloud; a newer map
      // arrives as a second call.
      ok(map);
      const refreshIfNewer = ({ channel_map_version }: ProviderReply) => {
        if (isNewer(channel_map_version, map[2].version))
          this.getProviderMapfromServer(provider_id, ok, keepStored, false);
      };
      this.send(guideCalls.getLatestProviderMapVersion(provider_id, refreshIfNewer, keepStored));
    });
  }

  getProviderMapfromServer(
    provider_id: string,
    ok: Ok<ProviderChannelMap>,
    err: Err,
    loader = true,
  ) {
    const onFetched = (reply: ProviderReply | null) => {
      const numbers = Object.entries(reply?.data_channels_map ?? {});
      // An empty map is an error and is not stored, so a failed refresh cannot wipe a usable copy.
      if (!numbers.length) return err({ status: 404 });
      // The inverse map: channel `a` with number 5 becomes `5: a`. If two channels share a number,
      // the one listed last wins.
      const channels = Object.fromEntries(numbers.map(([channel, number]) => [number, channel]));
      const version = { version: reply?.channel_map_version };
      const map = Object.fromEntries(numbers);
      ok([map, channels, version]);
      // The cache returns them in the order of their ids.
      this.storeTables('provider', provider_id, [
        map,
        { ...channels, _id: 'xrev' },
        { ...version, _id: 'zversion' },
      ]);
    };
    const path = url`epg/provider_channel_map?provider_id=${provider_id}`;
    this.send(get(path, onFetched, err, { loader, schema: schemas.providerMap }));
  }

  /** A newer version is stored for the next call. */
  getChannelGroupData(ok: Ok<ChannelMeta>, err: Err) {
    void this.ps.getADoc<Record<string, unknown>>('channel', '').then((stored) => {
      // Five tables make a complete set. A reply without `channelLangs` stores just four, so the
      // next call fetches them again.
      if (stored?.length !== 5) return this.fetchChannelTables(ok, err);
      // Finds a table by a field it contains, so the order in which the cache returns the tables
      // does not matter.
      const tableWith = (field: string) => stored.find((part) => field in part) ?? {};
      // This order has to match the tuple that `fetchChannelTables` passes to `ok`, since callers
      // read the tables by position.
      ok(['languages', 'types', 'channelGroups', 'channels'].map(tableWith) as ChannelMeta);
      const { version } = tableWith('version') as { version?: number };
      const refreshIfNewer = ({ channel_meta_version }: { channel_meta_version?: number }) => {
        // Neither callback is the caller's: the newer tables go to storage, and this caller keeps
        // the ones it has.
        if (isNewer(channel_meta_version, version)) this.fetchChannelTables(keepStored, keepStored);
      };
      this.send(guideCalls.getLatestChannelMetaVersion(refreshIfNewer, keepStored));
    });
  }

  private fetchChannelTables(ok: Ok<ChannelMeta>, err: Err) {
    const onFetched = (reply: GuideReply | null) => {
      const { channelLangs, channelTypes, channelGroups, channelVersion } = reply ?? {};
      // Becomes an object keyed by `source1_channel_id`; of two channels with the same id, the
      // later one remains.
      const byId = (reply?.channels ?? []).map((channel) => [channel.source1_channel_id, channel]);
      const channels = { channels: Object.fromEntries(byId) as ChannelMeta[3]['channels'] };
      ok([channelLangs ?? {}, channelTypes ?? {}, { channelGroups }, channels]);
      // The caller has its answer, but an empty or damaged one must not replace the stored tables.
      // A non-empty `byId` also proves that `reply` is not null.
      if (!byId.length || !isIntact(reply!)) return;
      this.storeTables('channel', '', [
        ...(channelLangs ? [{ ...channelLangs, _id: 'Langs' }] : []),
        { ...channelTypes, _id: 'Types' },
        { channelGroups, _id: 'group' },
        { ...channels, _id: 'names' },
        { version: channelVersion, _id: 'version' },
      ]);
    };
    this.send(
      get('epg/channelMeta?limit=1000&offset=2', onFetched, err, {
        ...withoutLoader,
        schema: schemas.channels,
      }),
    );
  }

  /**
   * Runs in the background after `ok`, so a failure is only logged; the caller already has its
   * tables.
   */
  private storeTables(type: string, id: string, tables: object[]) {
    this.ps
      .replaceAll(type, id, tables)
      .catch((error: unknown) => console.error(`The ${type} tables cannot be stored`, error));
  }
}

const notStored: HttpErrorObject = { status: 404, message: 'CloudRequests.remoteNotKept' };

/** A table stored without a version counts as old. */
const isNewer = (latest: number | undefined, stored = -Infinity) =>
  latest !== undefined && latest > stored;

function keepStored() {
  // The caller already has the stored table.
}
