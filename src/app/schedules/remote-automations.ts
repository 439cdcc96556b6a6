/*
 * Brings schedules, scenes, routines and workflows in line with a remote whose blaster or codes
 * have changed. `update` starts up to three branches side by side, and each resolves to the names
 * of what it could not update, which end up in a single alert. All branches go through
 * `updateAll`, which loads a list, picks the records concerned and saves each one on the basis of
 * its newest version. Throughout, undefined means that the list itself could not be loaded,
 * whereas an empty array means that nothing failed.
 */
import { inject, Service } from '@angular/core';
import { withCurrentBlasters } from '../core/automation/scene-actions';
import {
  actionsByTarget,
  idFields,
  isRoutine,
  sceneContent,
  sceneName,
} from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { airConditionerType } from '../core/infrared/appliance-types';
import { blasterOf } from '../core/infrared/key-signal';
import { formatList } from '../core/language/format-list';
import { formatTimeOfDay } from '../core/language/localized-time';
import { Codeset, IrAppliance } from '../core/model/infrared';
import { SceneRecord } from '../core/model/scene';
import { EditScheduleRequest, ScheduleRecord } from '../core/model/schedule';
import { Workflow, WorkflowGroup } from '../core/model/workflow';
import { RecordEdit, recordSaver } from '../core/records/save-record';
import { answerOf, Request, successOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';
import { taskQueue } from '../core/task-queue';
import { AcTimerContext, temperaturesFor, toAcTimerContext } from './ac-timer-context';
import { editScheduleBody } from './schedule-bodies';
import { toScheduleDraft } from './schedule-draft';

/** Updates what runs by itself after a remote has got another blaster or other codes. */
@Service()
export class RemoteAutomations {
  private readonly ds = inject(DataService).background;
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly session = inject(SessionService);
  private readonly saveRecord = recordSaver(true);
  private readonly enqueue = taskQueue();

  /** Only schedules contain codes; a new blaster also concerns scenes, routines and triggers. */
  update(remote: IrAppliance, hasNewBlaster: boolean): Promise<void> {
    // Home and session are noted at the call and not inside the task, because either may have
    // changed by the time the queued work runs.
    const home = this.records.home();
    const hasSessionEnded = this.session.watchForChange();
    return this.enqueue(async () => {
      // A branch that does not apply contributes an empty array. Schedules concern air
      // conditioners only, whether or not the blaster is new.
      const outdated = await Promise.all([
        remote.type === airConditionerType ? this.updateSchedules(remote) : [],
        hasNewBlaster ? this.updateScenes(remote, home) : [],
        hasNewBlaster ? this.updateTriggers(remote, home) : [],
      ]);
      // The set removes repeated names: two failed schedules at 07:05 are listed once. Nothing is
      // shown when there are no names, or when the session for which the work was started has
      // ended.
      const names = formatList([...new Set(outdated.flat())]);
      if (names && !hasSessionEnded())
        this.say.alert(remote.name, 'RemoteAutomations.notUpdated', { names });
    });
  }

  /**
   * Resolves to the times of day of the schedules that failed, or to the title of the schedules
   * page if their list could not be loaded.
   */
  private async updateSchedules(remote: IrAppliance): Promise<string[]> {
    const codesets = await answerOf<Codeset[] | null>((ok, err) =>
      this.ds.getRemoteFromDb(remote.remote_codeset, (found) => ok(found), err),
    );
    // Without a codeset there is no context either, and `build` below then has no body for any
    // schedule.
    const codeset = codesets?.[0];
    const context = codeset && toAcTimerContext(remote, codeset);
    const failed = await this.updateAll<ScheduleRecord, EditScheduleRequest>(
      (ok, err) => this.ds.getSchedules('ir', remote._id, ok, err),
      () => true,
      {
        // No body without codes, or if the new codes lack the schedule's mode; a schedule is not
        // moved to a different mode silently.
        build: (newest) =>
          context && hasModeOf(newest, context) ? withContext(newest, context) : undefined,
        send: (cloud, body, ok, err) => cloud.postEditSchedule(body, ok, err),
      },
    );
    return (
      failed?.map(({ hour, mins }) => formatTimeOfDay(hour, mins)) ?? [
        this.say.translate('DisplaySchedulePage.title'),
      ]
    );
  }

  /**
   * Handles scenes and routines together: the two lists are joined for `updateAll`, and
   * `isRoutine` tells them apart again when sending.
   */
  private async updateScenes(remote: IrAppliance, home: string): Promise<string[]> {
    // Knows just the remote that changed, in its new state, and gives undefined for other ids.
    const findRemote = (id: string) => (id === remote._id ? remote : undefined);
    const failed = await this.updateAll<SceneRecord, SceneRecord>(
      (ok, err) =>
        this.ds.getAllScenes(
          home,
          ({ scenes, scheduleScens }) => ok([...scenes, ...scheduleScens]),
          err,
        ),
      ({ actions }) => actionsByTarget(actions).remotes.has(remote._id),
      {
        build: (newest) => ({
          ...newest,
          actions: withCurrentBlasters(newest.actions, findRemote),
        }),
        send: (cloud, scene, ok, err) => {
          // `homeId` stands before the spread, so a scene's own value takes precedence over the
          // home noted at the start.
          const body = { ...sceneContent({ homeId: home, ...scene }), ...idFields(scene) };
          cloud.postEditScene(isRoutine(scene), body, ok, err);
        },
      },
    );
    // Runs after all attempts, also when some of them failed, so that the shared scene records are
    // loaded anew.
    this.records.refresh(['scenes']);
    return failed?.map(sceneName) ?? [this.say.translate('ScenesPage.scenes')];
  }

  /**
   * Workflows are stored in groups, so the groups are loaded first and then the workflows of each.
   * Failures are reported by the name of the group, not of the workflow.
   */
  private async updateTriggers(remote: IrAppliance, home: string): Promise<string[]> {
    const groups = await answerOf<WorkflowGroup[]>((ok, err) =>
      this.ds.getAllWorkflowGroups(home, ok, err),
    );
    if (!groups) return [this.say.translate('ScenesPage.workflows')];
    const device = blasterOf(remote)?._id ?? '';
    const isOfRemote = (action: Workflow['w_actions'][0]) =>
      action.type === 'ir' && action.ir_appliance === remote._id;
    const names = groups.map(async ({ _id: group, name }) => {
      const failed = await this.updateAll<Workflow, Workflow>(
        (ok, err) => this.ds.getAllWorkflows(group, ok, err),
        ({ w_actions }) => w_actions.some(isOfRemote),
        {
          // Gives the new blaster to this remote's actions and passes the others on as they are;
          // one workflow can control several appliances.
          build: (newest) => ({
            ...newest,
            w_actions: newest.w_actions.map((action) =>
              isOfRemote(action) ? { ...action, device } : action,
            ),
          }),
          send: (cloud, { _id: workflow_id, device_id, w_actions }, ok, err) =>
            cloud.postEditWorkflow({ workflow_id, device_id, workflow: { w_actions } }, ok, err),
        },
      );
      // With the list missing, `failed?.length` is undefined and not 0, so that group is reported
      // too. Three failed workflows in one group still yield its name once.
      return failed?.length === 0 ? [] : [name];
    });
    return (await Promise.all(names)).flat();
  }

  /**
   * Edits the newest version of each of these records. Resolves to those that could not be saved, or to undefined
   * without the list.
   */
  private async updateAll<Item extends { _id: string }, Content>(
    request: Request<Item[]>,
    isOutdated: (item: Item) => boolean,
    { build, send }: RecordEdit<Item, Content>,
  ): Promise<Item[] | undefined> {
    // Shared by `load` and `find`: each successful load replaces the list, so `find` sees the
    // newest version and not the one that was filtered at the start.
    let items: Item[] | undefined;
    // Has two users. The promise below passes its resolver as `onEnd`, and `saveRecord` calls it
    // to get the newest list. A failed request leaves the earlier items in place.
    const load = (onEnd?: (isLoaded: boolean) => void) =>
      request(
        (answer) => {
          items = answer;
          onEnd?.(true);
        },
        () => onEnd?.(false),
      );
    // Resolves to false on failure instead of rejecting. The result is not needed, as `items` is
    // then still undefined.
    await new Promise<boolean>(load);
    const updates = items?.filter(isOutdated).map(async (item) => {
      const find = () => items?.find(({ _id }) => _id === item._id);
      const edit: RecordEdit<Item, Content> = {
        build,
        // Adds the options for working without a loader and quietly, whatever the caller's `send`
        // does with the cloud.
        send: (cloud, ...rest) => send(cloud.withOptions({ loader: false, quiet: true }), ...rest),
      };
      const isSaved = await successOf(this.saveRecord(item._id, { load }, find, edit));
      // Somebody may have deleted it meanwhile.
      return isSaved || !find() ? [] : [item];
    });
    return updates && (await Promise.all(updates)).flat();
  }
}

/** Whether the codes have the mode in which the schedule turns the unit on: heating must not become cooling. */
function hasModeOf({ ir_state, args }: ScheduleRecord, { modes = [] }: AcTimerContext) {
  // Turning off needs no particular mode, and a schedule without a stored mode cannot lose one;
  // both pass. A schedule that turns on with HEAT fails if the codes offer just COOL.
  const mode = ir_state ? args?.mode_set : undefined;
  return !mode || modes.includes(mode);
}

/** The schedule for the remote's present blaster and codes, at the nearest temperature that these have. */
function withContext(schedule: ScheduleRecord, context: AcTimerContext): EditScheduleRequest {
  const draft = toScheduleDraft(schedule, 1, context);
  const distance = (temperature: number) => Math.abs(temperature - draft.temperature);
  // Sorts by distance and takes the first. For a wanted 24 with 18, 20 and 21 on offer the
  // distances are 6, 4 and 3, so 21 is chosen. With nothing on offer the old temperature stays.
  const [temperature = draft.temperature] = temperaturesFor(context, draft.mode).sort(
    (a, b) => distance(a) - distance(b),
  );
  return editScheduleBody({ ...draft, temperature }, schedule, {}, context);
}
