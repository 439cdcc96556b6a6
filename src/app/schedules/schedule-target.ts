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
import { Codeset } from '../core/model/infrared';
import { ScheduleRecord } from '../core/model/schedule';
import { PageName } from '../core/pages/page-paths';
import { cloudDataFor } from '../core/pages/cloud-data-for';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { toAcTimerContext } from './ac-timer-context';
import { ScheduledAppliance, ScheduleTargetKind } from './schedule-draft';

/** With what the pages of an appliance's schedules are opened: a switch, a curtain or an air conditioner. */
export type SchedulePageParams =
  | { switch: ScheduledAppliance; type?: 'switch' | 'curtain' | undefined }
  | { remote: { _id: string }; type: 'ir' };

/** The schedules of each appliance that was looked at, for the pages that show and change them. */
@Service()
class ScheduleLists {
  private readonly ds = inject(DataService).background;
  private readonly injector = inject(Injector);
  private readonly session = inject(SessionService);
  private readonly lists = new Map<string, RecordList<ScheduleRecord>>();

  listFor(kind: ScheduleTargetKind, id: string): RecordList<ScheduleRecord> {
    const key = `${this.session.endedCount()} ${kind} ${id}`;
    const known = this.lists.get(key);
    if (known) return known;
    const list = runInInjectionContext(this.injector, () =>
      recordList<ScheduleRecord>((ok, err) => this.ds.getSchedules(kind, id, ok, err)),
    );
    this.lists.set(key, list);
    return list;
  }
}

const recordKinds = { switch: 'switches', curtain: 'devices', ir: 'remotes' } as const;

/**
 * The appliance for which the calling page was opened, as the home knows it now, with its schedules. The
 * page leaves when the appliance is gone.
 */
export function scheduleTarget(page: PageName, params: Signal<SchedulePageParams | undefined>) {
  const lists = inject(ScheduleLists);
  const ds = inject(DataService).background;
  // Another phone may give an air conditioner other codes or another blaster.
  const records =
    params()?.type === 'ir' ? homeRecords(['remotes']) : homeRecords(['devices'], 60_000);
  const kind = computed((): ScheduleTargetKind => params()?.type ?? 'switch');
  const id = computed(() => {
    const visit = params();
    if (!visit) return '';
    if (visit.type === 'ir') return visit.remote._id;
    const { _id = '', UDid = '' } = visit.switch;
    return visit.type === 'curtain' ? UDid : stripCachePrefix(_id);
  });
  const schedules = computed(() => {
    const [of, known] = [kind(), id()];
    return known ? untracked(() => lists.listFor(of, known)) : undefined;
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
      const visit = params();
      if (!visit || visit.type === 'ir') return {};
      return { ...visit.switch, ...(kind() === 'switch' && records.find('switches', id())) };
    }),
    /** Of an air conditioner, once its codes are there. */
    acContext: computed(() => {
      const [unit, codeset] = [remote(), codesets.value()?.[0]];
      return unit && codeset && toAcTimerContext(unit, codeset);
    }),
  };
}
export type ScheduleTarget = ReturnType<typeof scheduleTarget>;
