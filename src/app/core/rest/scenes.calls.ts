/*
 * Describes the requests for scenes, routines, schedules, timers, workflows and shortcuts, for
 * something like `RestClient.send` to carry out. Reads name a schema for their answer, and changes
 * to an existing record name its id, in `about` or through the last argument of `postCall`. Scenes
 * and routines go through the same functions, where `isRoutine` picks the path, and reads of
 * current schedules share `schedulesOf`. Playing a scene carries a lifetime instead of an id.
 */
import { schemas } from './answer-schemas';
import { Err, Ok } from '../model/http-error';
import { NamedScene, SceneRecord } from '../model/scene';
import {
  CreateScheduleRequest,
  CreateTimerRequest,
  EditScheduleRequest,
  ScheduleHistoryEntry,
  ScheduleRecord,
} from '../model/schedule';
import { Workflow, WorkflowGroup, WorkflowHistoryEntry } from '../model/workflow';
import { CallOptions, commandLifetimeMs, get, post, postCall, url, withoutLoader } from './calls';

/**
 * Scenes set `sceneId` and routines `scheduleSceneId`. The open index signature lets other fields
 * through, so the compiler does not notice a misspelt id. `postTriggerScene` relies on
 * `scheduleSceneId` being set for a routine.
 */
interface SceneBody {
  sceneId?: string;
  scheduleSceneId?: string;
  [field: string]: unknown;
}

/** Scenes and routines share their methods; `isRoutine` selects one of them. */
const sceneOrRoutine =
  <Answer>(action: 'create' | 'edit' | 'delete') =>
  (isRoutine: boolean, body: SceneBody, ok: Ok<Answer>, err: Err) => {
    // A new scene has neither id, and its call then gets no `about`. Editing a routine with `{
    // scheduleSceneId: 'r1' }` gives the path `scheduleScenes/edit` and `about: ['r1']`.
    const id = body.sceneId ?? body.scheduleSceneId;
    const path = `${isRoutine ? 'scheduleScenes' : 'scenes'}/${action}`;
    return post(path, body, ok, err, id === undefined ? {} : { about: [id] });
  };

/**
 * Joined on outside the `url` template, so that its own `&` and `=` stay query syntax. The history
 * paths end in `&` for this reason.
 */
const newestFirst = 'sortBy=createdAt&sortorder=-1';

/**
 * Declared outside `sceneCalls` because schedules and timers share it: both are created at
 * `schedules/create` and deleted by `scheduleId`.
 */
const postDeleteSchedule = postCall<{ scheduleId: string }>(
  'schedules/delete',
  {},
  ({ scheduleId }) => [scheduleId],
);

/**
 * The kind becomes part of the parameter's name: 'ir' and 'a1' ask for `ir_appliance_id=a1`. The
 * options are spread first, so that a caller cannot replace the schema.
 */
const schedulesOf = (
  kind: string,
  id: string,
  ok: Ok<ScheduleRecord[]>,
  err: Err,
  options?: CallOptions,
) =>
  get(url`schedules/get?${kind}_appliance_id=${id}`, ok, err, {
    ...options,
    schema: schemas.records,
  });

/**
 * Mind the flags: `getAllScenes` takes `noLoader`, while the other reads with such a flag take
 * `loader`, so `true` means the opposite there.
 */
export const sceneCalls = {
  getAllScenes: (
    homeId: string,
    ok: Ok<{ scenes: NamedScene[]; scheduleScens: SceneRecord[] }>,
    err: Err,
    noLoader = false,
  ) =>
    get(url`scenes/get?homeId=${homeId}`, ok, err, { loader: !noLoader, schema: schemas.scenes }),
  postCreateScene: sceneOrRoutine<{ sceneId?: string; scheduleSceneId?: string }>('create'),
  postEditScene: sceneOrRoutine('edit'),
  postDeleteScene: sceneOrRoutine('delete'),
  /** Plays a scene, or enables or disables a routine. */
  postTriggerScene: (isRoutine: boolean, body: SceneBody, ok: Ok, err: Err) =>
    isRoutine
      ? post('scheduleScenes/triggerActive', body, ok, err, { about: [body.scheduleSceneId!] })
      : post('scenes/trigger', body, ok, err, { lifetimeMs: commandLifetimeMs }),

  // The narrow type of `kind` matters, since `schedulesOf` accepts any string and would build a
  // parameter from it.
  getSchedules: (
    kind: 'switch' | 'curtain' | 'ir',
    id: string,
    ok: Ok<ScheduleRecord[]>,
    err: Err,
  ) => schedulesOf(kind, id, ok, err),
  getSchedulesOfASwitch: (switchId: string, ok: Ok<ScheduleRecord[]>, err: Err) =>
    schedulesOf('switch', switchId, ok, err),
  // Passes `loader` on, whereas the two reads above leave it to the default of `get`.
  getAcTimer: (ir_appliance_id: string, ok: Ok<ScheduleRecord[]>, err: Err, loader = true) =>
    schedulesOf('ir', ir_appliance_id, ok, err, { loader }),
  postCreateSchedule: postCall<CreateScheduleRequest, { scheduleId: string }>('schedules/create'),
  postCreateTimer: postCall<CreateTimerRequest, { scheduleId: string }>('schedules/create'),
  postEditSchedule: postCall<EditScheduleRequest>('schedules/edit', {}, ({ scheduleId }) => [
    scheduleId,
  ]),
  postTriggerActiveSchedule: postCall<{ scheduleId: string; isActive: boolean }>(
    'schedules/triggerActive',
    {},
    ({ scheduleId }) => [scheduleId],
  ),
  postDeleteSchedule,
  postDeleteTimer: postDeleteSchedule,
  postDismissSchedule: postCall<{
    /**
     * Goes along in the body only; the call is about `schedule_id`.
     */
    notification_id: string;
    is_cancelled: boolean;
    schedule_id: string;
  }>('schedules/dismiss_schedule', withoutLoader, ({ schedule_id }) => [schedule_id]),
  // A routine 'r1' with limit 20 and offset 40 reads
  // `scheduleScenes/history?id=r1&limit=20&offset=40&`, followed by the sort order.
  getScheduleHistory: (
    id: string,
    limit: number,
    offset: number,
    isRoutine: boolean,
    ok: Ok<ScheduleHistoryEntry[]>,
    err: Err,
    loader = true,
  ) =>
    get(
      (isRoutine ? 'scheduleScenes' : 'schedules') +
        url`/history?id=${id}&limit=${limit}&offset=${offset}&` +
        newestFirst,
      ok,
      err,
      { loader, schema: schemas.list },
    ),

  getAllWorkflowGroups: (homeId: string, ok: Ok<WorkflowGroup[]>, err: Err, loader = true) =>
    get(url`workflows/get_groups?home_id=${homeId}`, ok, err, {
      loader,
      schema: schemas.records,
    }),
  getAllWorkflows: (workflow_group_id: string, ok: Ok<Workflow[]>, err: Err) =>
    get(url`workflows?workflow_group_id=${workflow_group_id}`, ok, err, {
      schema: schemas.workflows,
    }),
  // Same path and schema as `getAllWorkflows`; only the query parameter decides whether a group or
  // a device is the filter.
  getAllWorkflowsOnADevice: (deviceId: string, ok: Ok<Workflow[]>, err: Err) =>
    get(url`workflows?device_id=${deviceId}`, ok, err, { schema: schemas.workflows }),
  getWorkflowHistory: (
    workflow_id: string,
    limit: number,
    offset: number,
    ok: Ok<WorkflowHistoryEntry[]>,
    err: Err,
    loader = true,
  ) =>
    get(
      url`workflows/history?workflow=${workflow_id}&limit=${limit}&offset=${offset}&` + newestFirst,
      ok,
      err,
      { loader, schema: schemas.list },
    ),
  postCreateWorkflowGroup: postCall<
    {
      home_id: string;
      name: string;
      starts_at: number;
      ends_at: number;
      room_id?: string | null;
    },
    { _id: string; room_id?: unknown }
  >('workflows/new_group'),
  postEditWorkflowGroup: postCall<{
    /**
     * The group's id. The other fields are required as well, so a mere rename has to pass the
     * current times again.
     */
    group: string;
    name: string;
    starts_at: number;
    ends_at: number;
  }>('workflows/edit_group', {}, ({ group }) => [group]),
  postDeleteWorkflowGroup: postCall<{ group: string }>(
    'workflows/delete_group',
    {},
    ({ group }) => [group],
  ),
  postCreateWorkflow: postCall<
    { device_id?: string; wd_id?: string; workflow: unknown },
    { _id: string }
  >('workflows/new'),
  postEditWorkflow: postCall<{
    workflow_id: string;
    device_id?: string;
    home_id?: string;
    wd_id?: string;
    workflow: object;
  }>('workflows', {}, ({ workflow_id }) => [workflow_id]),
  postDeleteWorkflow: postCall<{ workflow_id: string; device_id?: string }>(
    'workflows/delete',
    {},
    ({ workflow_id }) => [workflow_id],
  ),

  // The items are typed `unknown`, so callers have to check or convert them before use.
  getUserShortcuts: (homeId: string, ok: Ok<unknown[]>, err: Err, loader = true) =>
    get(url`usershortcuts?home=${homeId}`, ok, err, { loader, schema: schemas.records }),
  postCreateUserShortcuts: postCall<
    | { type: 'switch'; home: string; switch_appliance: string }
    | { type: 'scene'; home: string; scene: string }
    | { type: 'remote'; home: string; ir: { ir_appliance: string; meta: unknown } },
    { _id: string }
  >('usershortcuts/new'),
  postDeleteUserShortcuts: postCall<{ id: string }>('usershortcuts/delete', {}, ({ id }) => [id]),
};
