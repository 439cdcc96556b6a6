/** A record that was written back from a request may name itself as requests do. */
export const sceneRecordId = ({
  _id,
  sceneId,
  scheduleSceneId,
}: {
  _id?: string;
  sceneId?: string;
  scheduleSceneId?: string;
}): string => _id || scheduleSceneId || sceneId || '';
