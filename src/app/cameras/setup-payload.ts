import { Connection, offlineFields, onlineFields } from './connection';
import { CAMERA_CONNECTIVITY_TYPES, CameraBrand, CameraModel } from './supported-cameras';

export type SetupPayload = ReturnType<typeof setupPayload>;

/** What the cloud is told of how a new camera is reached; without `outside` it is at home only. */
export const setupPayload = (
  { brand }: CameraBrand,
  model: CameraModel,
  connection: Connection,
  outside: { paired_device: string | undefined } | undefined,
) => ({
  camera_type: model.type,
  connectivity_type: outside ? model.connectivity_type : CAMERA_CONNECTIVITY_TYPES.OFFLINE,
  meta: { brand, model: model.name, model_number: model.id },
  protocol: model.protocol,
  ...offlineFields(connection),
  ...(outside && { use_online: true, ...onlineFields(connection), ...outside }),
});
