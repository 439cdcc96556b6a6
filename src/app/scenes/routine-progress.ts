import { SceneRecord } from '../core/model/scene';

/** The percentage of a routine's actions that are due before this time of day. */
export function routineProgress({ actions }: Pick<SceneRecord, 'actions'>, now: Date): number {
  const minutes = now.getHours() * 60 + now.getMinutes();
  const done = actions.filter(({ hour = 0, mins = 0 }) => hour * 60 + mins < minutes);
  return (100 * done.length) / (actions.length || 1);
}
