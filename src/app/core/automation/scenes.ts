import { stripCachePrefix } from '../utils/record-ids';
import { sceneRecordId } from '../homes/scene-record-id';
import { SceneAction, SceneRecord } from '../model/scene';

/** Scenes and routines are one kind of record. */
export const isRoutine = ({ scheduleSceneName }: Pick<SceneRecord, 'scheduleSceneName'>) =>
  !!scheduleSceneName;

export const sceneName = ({ scheduleSceneName, sceneName }: Partial<SceneRecord>) =>
  scheduleSceneName || sceneName || '';

/** How requests name the record. */
export const idFields = (record: SceneRecord) =>
  isRoutine(record)
    ? { scheduleSceneId: sceneRecordId(record) }
    : { sceneId: sceneRecordId(record) };

/** The actions by what they act on, each in the record's order. A curtain with switches has both. */
export function actionsByTarget(actions: readonly SceneAction[]) {
  const targets = {
    switches: new Map<string, SceneAction[]>(),
    curtains: new Map<string, SceneAction[]>(),
    remotes: new Map<string, SceneAction[]>(),
  };
  for (const action of actions) {
    const [kind, id] = targetOfAction(action);
    const known = targets[kind].get(id);
    if (known) known.push(action);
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
