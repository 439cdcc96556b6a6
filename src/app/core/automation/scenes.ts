import { stripCachePrefix } from '../utils/record-ids';
import { sceneRecordId } from '../homes/scene-record-id';
import { SceneAction, SceneRecord } from '../model/scene';

/** Scenes and routines have the same type of record. */
export const isRoutine = ({ scheduleSceneName }: Pick<SceneRecord, 'scheduleSceneName'>) =>
  !!scheduleSceneName;

export const sceneName = ({ scheduleSceneName, sceneName }: Partial<SceneRecord>) =>
  scheduleSceneName || sceneName || '';

/** The id of the record as requests expect it. */
export const idFields = (record: SceneRecord) =>
  isRoutine(record)
    ? { scheduleSceneId: sceneRecordId(record) }
    : { sceneId: sceneRecordId(record) };

/** What an edit sends of a scene or routine. Its author stays. */
export function sceneContent(record: Omit<SceneRecord, '_id'>): Omit<SceneRecord, '_id'> {
  const { scheduleSceneName, sceneName = '', hour, mins, days = [] } = record;
  const { homeId, no_of_apps, isActive, user, actions } = record;
  return {
    ...(scheduleSceneName
      ? { scheduleSceneName, days, ...(hour !== undefined && { hour, mins: mins ?? 0 }) }
      : { sceneName }),
    ...(homeId && { homeId }),
    no_of_apps,
    isActive,
    ...(user?.name && { user: { name: user.name } }),
    actions: actions.map((action) => ({
      ...action,
      ...(action.schedule_scene_type === 'curtain' && { type: 'curtain' }),
      ...(scheduleSceneName && { days }),
    })),
  };
}

/** Groups the actions by switch, curtain and remote. A curtain with switches is in two groups. */
export function actionsByTarget(actions: readonly SceneAction[]) {
  const targets = {
    switches: new Map<string, SceneAction[]>(),
    curtains: new Map<string, SceneAction[]>(),
    remotes: new Map<string, SceneAction[]>(),
  };
  for (const action of actions) {
    const [kind, id] = targetOfAction(action);
    const actionsOfTarget = targets[kind].get(id);
    if (actionsOfTarget) actionsOfTarget.push(action);
    else targets[kind].set(id, [action]);
  }
  return targets;
}

function targetOfAction(action: SceneAction) {
  const { actionType, UDid, switch_appliance_id, ir_appliance, ir_appliance_id } = action;
  if (actionType === 'curtainAction') return ['curtains', UDid] as const;
  if (actionType === 'irAction') return ['remotes', ir_appliance || ir_appliance_id || ''] as const;
  return ['switches', stripCachePrefix(switch_appliance_id ?? '')] as const;
}
