/** Records that were copied from a request have their id in the request's field. */
export const sceneRecordId = ({
  _id,
  sceneId,
  scheduleSceneId,
}: {
  _id?: string;
  sceneId?: string;
  scheduleSceneId?: string;
}): string => _id || scheduleSceneId || sceneId || '';
