/*
 * Turns the scene records of the current home into cards and splits these into scenes and
 * routines, next to the list of workflow groups. The signals build on each other, so a changed
 * record reaches the cards and both lists without a further call. Page entry, a due refresh and
 * the entered-home event share one callback, while a switch of segment reloads what the new
 * segment shows.
 */
import { computed, inject, Service, signal } from '@angular/core';
import { isRoutine, sceneName } from '../core/automation/scenes';
import { WorkflowGroups } from '../core/automation/workflow-groups';
import { homeRecords } from '../core/homes/home-records';
import { sceneRecordId } from '../core/homes/scene-record-id';
import { SceneRecord } from '../core/model/scene';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEventWhileShown } from '../core/pages/on-app-event';
import { LocalService } from '../core/storage/local.service';
import { NotificationsModals } from '../notifications/notifications.modals';
import { routineProgress } from './routine-progress';

export type Segment = 'scenes' | 'workflows';

export interface SceneCard {
  id: string;
  name: string;
  record: SceneRecord;
}

/** The scenes, routines and workflows of the current home, for the scenes tab. */
@Service({ autoProvided: false })
export class ScenesState {
  private readonly local = inject(LocalService);
  private readonly notifications = inject(NotificationsModals);
  private readonly workflows = inject(WorkflowGroups);
  private readonly records = homeRecords(['scenes']);

  readonly segment = signal<Segment>('scenes');
  readonly home = this.records.home;
  readonly isOnline = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly sceneList = this.records.scenes;
  readonly workflowGroups = this.workflows.list;

  private readonly cards = computed(() =>
    (this.sceneList.value() ?? []).map((record): SceneCard => ({
      id: sceneRecordId(record),
      name: sceneName(record),
      record,
    })),
  );
  /**
   * A scene without a name is left out, whereas a routine stays in its list even if its name is
   * empty.
   */
  readonly scenes = computed(() =>
    this.cards().filter(({ name, record }) => name && !isRoutine(record)),
  );
  readonly routines = computed(() => {
    // One time serves all routines of a computation. The clock is not a signal, so passing time
    // alone does not recompute the progress.
    const now = new Date();
    return this.cards()
      .filter(({ record }) => isRoutine(record))
      .map((card) => ({ ...card, progress: routineProgress(card.record, now) }));
  });

  constructor() {
    const refresh = () => {
      // The workflows are refreshed only while their segment is shown, but the unseen count is
      // refreshed on both segments.
      if (this.segment() === 'workflows') this.workflows.refresh();
      this.notifications.countUnseen();
    };
    onPageEnter(refresh);
    onRefreshDue(refresh);
    onAppEventWhileShown('__entered_home', refresh);
  }

  showSegment(segment: Segment) {
    this.segment.set(segment);
    if (segment === 'workflows') this.workflows.refresh();
    else this.records.refresh(['scenes']);
  }

  /** Updates the local record after the cloud has accepted the changes. */
  changeScene = (id: string, changes: Partial<SceneRecord>) =>
    this.records.change('scenes', id, changes);
}
