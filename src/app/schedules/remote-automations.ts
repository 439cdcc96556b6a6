import { inject, Service } from '@angular/core';
import { idFields, sceneContent, sceneName, isRoutine } from '../core/automation/scenes';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { sceneRecordId } from '../core/homes/scene-record-id';
import { airConditionerType } from '../core/infrared/appliance-types';
import { blasterOf } from '../core/infrared/key-signal';
import { formatList } from '../core/language/format-list';
import { formatTimeOfDay } from '../core/language/localized-time';
import { Codeset, IrAppliance } from '../core/model/infrared';
import { SceneRecord } from '../core/model/scene';
import { ScheduleRecord } from '../core/model/schedule';
import { Workflow, WorkflowGroup } from '../core/model/workflow';
import { answerOf, successOf } from '../core/requests';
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
  private readonly enqueue = taskQueue();

  /** Only schedules contain codes; a new blaster also concerns scenes, routines and triggers. */
  update(remote: IrAppliance, hasNewBlaster: boolean): Promise<void> {
    const home = this.records.home();
    const isOver = this.session.watchForChange();
    return this.enqueue(async () => {
      const outdated = await Promise.all([
        remote.type === airConditionerType ? this.updateSchedules(remote) : [],
        hasNewBlaster ? this.updateScenes(remote, home) : [],
        hasNewBlaster ? this.updateTriggers(remote, home) : [],
      ]);
      const names = formatList([...new Set(outdated.flat())]);
      if (names && !isOver())
        this.say.alert(remote.name, 'RemoteAutomations.notUpdated', { names });
    });
  }

  private async updateSchedules(remote: IrAppliance): Promise<string[]> {
    const schedules = await answerOf<ScheduleRecord[]>((ok, err) =>
      this.ds.getSchedules('ir', remote._id, ok, err),
    );
    if (!schedules) return [this.say.translate('DisplaySchedulePage.title')];
    if (!schedules.length) return [];
    const codesets = await answerOf<Codeset[] | null>((ok, err) =>
      this.ds.getRemoteFromDb(remote.remote_codeset, (found) => ok(found), err),
    );
    const codeset = codesets?.[0];
    const context = codeset && toAcTimerContext(remote, codeset);
    return namesOfFailed(
      schedules,
      async (schedule) => !!context && (await this.updateSchedule(schedule, context)),
      ({ hour, mins }) => formatTimeOfDay(hour, mins),
    );
  }

  private updateSchedule(schedule: ScheduleRecord, context: AcTimerContext) {
    const draft = toScheduleDraft(schedule, 1);
    const distance = (temperature: number) => Math.abs(temperature - draft.temperature);
    const [temperature = draft.temperature] = temperaturesFor(context, draft.mode).sort(
      (a, b) => distance(a) - distance(b),
    );
    const body = editScheduleBody({ ...draft, temperature }, schedule, {}, context);
    return successOf((ok, err) => this.ds.postEditSchedule(body, ok, err));
  }

  private async updateScenes(remote: IrAppliance, home: string): Promise<string[]> {
    const all = await answerOf<SceneRecord[]>((ok, err) =>
      this.ds.getAllScenes(
        home,
        ({ scenes, scheduleScens }) => ok([...scenes, ...scheduleScens]),
        err,
      ),
    );
    if (!all) return [this.say.translate('ScenesPage.scenes')];
    const { _id: UDid = '', wd_id: device = '' } = blasterOf(remote) ?? {};
    const isOfRemote = ({ ir_appliance, ir_appliance_id }: SceneRecord['actions'][0]) =>
      (ir_appliance || ir_appliance_id) === remote._id;
    return namesOfFailed(
      all.filter(({ actions }) => actions.some(isOfRemote)),
      async (scene) => {
        const actions = scene.actions.map((action) =>
          isOfRemote(action) ? { ...action, UDid, device } : action,
        );
        const body = { ...sceneContent({ homeId: home, ...scene, actions }), ...idFields(scene) };
        const isSaved = await successOf((ok, err) =>
          this.ds.postEditScene(isRoutine(scene), body, ok, err),
        );
        if (isSaved) this.records.change('scenes', sceneRecordId(scene), { actions });
        return isSaved;
      },
      sceneName,
    );
  }

  private async updateTriggers(remote: IrAppliance, home: string): Promise<string[]> {
    const groups = await answerOf<WorkflowGroup[]>((ok, err) =>
      this.ds.getAllWorkflowGroups(home, ok, err),
    );
    if (!groups) return [this.say.translate('ScenesPage.workflows')];
    const device = blasterOf(remote)?._id ?? '';
    const updateGroup = async ({ _id: group }: WorkflowGroup) => {
      const triggers = await answerOf<Workflow[]>((ok, err) =>
        this.ds.getAllWorkflows(group, ok, err),
      );
      const areSaved = triggers?.map(async (trigger) => {
        const isOfRemote = (action: Workflow['w_actions'][0]) =>
          action.type === 'ir' && action.ir_appliance === remote._id;
        if (!trigger.w_actions.some(isOfRemote)) return true;
        const { _id: workflow_id, device_id } = trigger;
        const w_actions = trigger.w_actions.map((action) =>
          isOfRemote(action) ? { ...action, device } : action,
        );
        const body = { workflow_id, device_id, workflow: { w_actions } };
        return successOf((ok, err) => this.ds.postEditWorkflow(body, ok, err));
      });
      return !!areSaved && (await Promise.all(areSaved)).every(Boolean);
    };
    return namesOfFailed(groups, updateGroup, ({ name }) => name);
  }
}

async function namesOfFailed<Item>(
  items: readonly Item[],
  update: (item: Item) => Promise<boolean>,
  nameOf: (item: Item) => string,
): Promise<string[]> {
  const names = await Promise.all(
    items.map(async (item) => ((await update(item)) ? [] : [nameOf(item)])),
  );
  return names.flat();
}
