/*
 * Turns the parameters with which a schedule page was opened into signals about its appliance:
 * kind, id, schedules, current record and, for an air conditioner, its codes and last mode. They
 * build on each other: kind and id choose the list of schedules, the id finds the remote, and the
 * remote's codeset decides which codes are loaded. The lists are kept in a service, so pages of
 * the same appliance work on the same one. `scheduleTarget` has to be called in an injection
 * context.
 */
import {
  computed,
  inject,
  Injector,
  runInInjectionContext,
  Service,
  Signal,
  untracked,
} from '@angular/core';
import { stripCachePrefix } from '../core/utils/record-ids';
import { homeRecords } from '../core/homes/home-records';
import { recordList, RecordList } from '../core/homes/record-list';
import { leaveWhenRecordGone } from '../core/homes/shown-record';
import { AcStates } from '../core/infrared/ac-states';
import { Codeset } from '../core/model/infrared';
import { ScheduleRecord } from '../core/model/schedule';
import { PageName } from '../core/pages/page-paths';
import { cloudDataFor } from '../core/pages/cloud-data-for';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { toAcTimerContext } from './ac-timer-context';
import { ScheduledAppliance, ScheduleTargetKind } from './schedule-draft';

/** Parameters of all schedule pages: the switch, curtain or air conditioner. */
export type SchedulePageParams =
  | { switch: ScheduledAppliance; type?: 'switch' | 'curtain' | undefined }
  | { remote: { _id: string }; type: 'ir' };

/** Shares one list of schedules per appliance between the pages. */
@Service()
class ScheduleLists {
  private readonly ds = inject(DataService).background;
  private readonly injector = inject(Injector);
  private readonly session = inject(SessionService);
  private readonly lists = new Map<string, RecordList<ScheduleRecord>>();

  listFor(kind: ScheduleTargetKind, id: string): RecordList<ScheduleRecord> {
    // The count of ended sessions is part of the key, so a list made before a session ended is not
    // found again after it.
    const key = `${this.session.endedCount()} ${kind} ${id}`;
    const existing = this.lists.get(key);
    if (existing) return existing;
    // The list is made on demand, when no injection context need be active. It gets the service's
    // injector, not that of the page that happened to ask first.
    const list = runInInjectionContext(this.injector, () =>
      recordList<ScheduleRecord>((ok, err) => this.ds.getSchedules(kind, id, ok, err)),
    );
    this.lists.set(key, list);
    return list;
  }
}

/**
 * The records among which each kind of appliance is looked for to notice its deletion.
 */
const recordKinds = { switch: 'switches', curtain: 'devices', ir: 'remotes' } as const;

/**
 * The appliance for which the calling page was opened, with its schedules. The page closes when the
 * appliance is deleted.
 */
export function scheduleTarget(page: PageName, params: Signal<SchedulePageParams | undefined>) {
  const lists = inject(ScheduleLists);
  const ds = inject(DataService).background;
  const acStates = inject(AcStates);
  // Always refreshed for air conditioners: another phone may change their codes or blaster.
  const records =
    params()?.type === 'ir' ? homeRecords(['remotes']) : homeRecords(['devices'], 60_000);
  // A switch may be opened without `type`, so a missing one means a switch.
  const kind = computed((): ScheduleTargetKind => params()?.type ?? 'switch');
  // Empty while there are no parameters; `schedules` is then undefined and nothing is loaded.
  const id = computed(() => {
    const opened = params();
    if (!opened) return '';
    if (opened.type === 'ir') return opened.remote._id;
    const { _id = '', UDid = '' } = opened.switch;
    // A curtain goes by its `UDid`, a switch by its record id without the prefix of the cache.
    return opened.type === 'curtain' ? UDid : stripCachePrefix(_id);
  });
  const schedules = computed(() => {
    const targetKind = kind();
    const targetId = id();
    // Kind and id are read before this, so they alone make the signal run again; whatever
    // `listFor` reads does not.
    return targetId ? untracked(() => lists.listFor(targetKind, targetId)) : undefined;
  });
  const remote = computed(() => (kind() === 'ir' ? records.find('remotes', id()) : undefined));
  const codesets = cloudDataFor<Codeset[] | null>(
    () => remote()?.remote_codeset ?? undefined,
    (codeset, ok, err) => ds.getRemoteFromDb(codeset, (found) => ok(found), err),
  );
  onRefreshDue(() => schedules()?.load());
  leaveWhenRecordGone(page, () => recordKinds[kind()], id);
  return {
    kind,
    id,
    schedules,
    codesets,
    appliance: computed((): ScheduledAppliance => {
      const opened = params();
      if (!opened || opened.type === 'ir') return {};
      // The home's current record wins over the switch that the page was opened with, so a new
      // name shows at once. Spreading false or undefined adds nothing, so a curtain keeps what it
      // was opened with.
      return { ...opened.switch, ...(kind() === 'switch' && records.find('switches', id())) };
    }),
    /** Only for air conditioners, once their codes are loaded. */
    acContext: computed(() => {
      const airConditioner = remote();
      // The first codeset of the answer is used; if the answer is null or empty, there is no
      // context.
      const codeset = codesets.value()?.[0];
      return airConditioner && codeset && toAcTimerContext(airConditioner, codeset);
    }),
    /** The last mode of an air conditioner, which its next schedule uses; undefined if unknown. */
    lastMode: () => acStates.findKnown(id(), remote()?.remote_codeset ?? '')?.mode_set,
  };
}
export type ScheduleTarget = ReturnType<typeof scheduleTarget>;
