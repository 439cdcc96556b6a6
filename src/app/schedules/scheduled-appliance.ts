import {
  computed,
  inject,
  Injector,
  runInInjectionContext,
  Service,
  Signal,
  untracked,
} from '@angular/core';
import { ownId } from '../core/help/own-id';
import { HomeRecords } from '../core/homes/home-records';
import { recordList, RecordList } from '../core/homes/record-list';
import { ScheduleRecord } from '../core/model/schedule';
import { onReturn } from '../core/pages/when-online';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { AirConditioner } from './air-conditioner';
import { Scheduled, ScheduledKind } from './schedule-plan';

/** With what the pages of an appliance's schedules are opened: a switch, a curtain or an air conditioner. */
export type ScheduledVisit =
  | { switch: Scheduled; type?: 'switch' | 'curtain' | undefined }
  | { remote: { _id: string }; type: 'ir'; timer_create: AirConditioner };

/** The schedules of each appliance that was looked at, for the pages that show and change them. */
@Service()
class ScheduleLists {
  private readonly ds = inject(DataService).background;
  private readonly injector = inject(Injector);
  private readonly session = inject(SessionService);
  private readonly lists = new Map<string, RecordList<ScheduleRecord>>();

  of(kind: ScheduledKind, id: string): RecordList<ScheduleRecord> {
    const key = `${this.session.ended()} ${kind} ${id}`;
    const known = this.lists.get(key);
    if (known) return known;
    const list = runInInjectionContext(this.injector, () =>
      recordList<ScheduleRecord>((ok, err) => this.ds.getSchedules(kind, id, ok, err)),
    );
    this.lists.set(key, list);
    return list;
  }
}

/** The appliance for which the calling page was opened, as the home knows it now, with its schedules. */
export function scheduledAppliance(visitOf: Signal<ScheduledVisit | undefined>) {
  const lists = inject(ScheduleLists);
  const records = inject(HomeRecords);
  const kind = computed((): ScheduledKind => visitOf()?.type ?? 'switch');
  const id = computed(() => {
    const visit = visitOf();
    if (!visit) return '';
    if (visit.type === 'ir') return visit.remote._id;
    const { _id = '', UDid = '' } = visit.switch;
    return visit.type === 'curtain' ? UDid : ownId(_id);
  });
  const schedules = computed(() => {
    const [of, known] = [kind(), id()];
    return known ? untracked(() => lists.of(of, known)) : undefined;
  });
  onReturn(() => schedules()?.load());
  return {
    kind,
    schedules,
    appliance: computed((): Scheduled => {
      const visit = visitOf();
      if (!visit || visit.type === 'ir') return {};
      return { ...visit.switch, ...(kind() === 'switch' && records.find('switches', id())) };
    }),
    /** Only of an air conditioner. */
    unit: computed(() => {
      const visit = visitOf();
      return visit?.type === 'ir' ? visit.timer_create : undefined;
    }),
  };
}
