import { CameraConnection, toOfflineFields, toOnlineFields } from './camera-connection';
import { CAMERA_CONNECTIVITY_TYPES, CameraBrand, CameraModel } from './supported-cameras';

export type SetupPayload = ReturnType<typeof createSetupPayload>;

/** Request body for a new camera. Without `online` it can only be reached on the LAN. */
export const createSetupPayload = (
  { brand }: CameraBrand,
  model: CameraModel,
  connection: CameraConnection,
  online: { paired_device: string | undefined } | undefined,
) => ({
  camera_type: model.type,
  connectivity_type: online ? model.connectivity_type : CAMERA_CONNECTIVITY_TYPES.OFFLINE,
  meta: { brand, model: model.name, model_number: model.id },
  protocol: model.protocol,
  ...toOfflineFields(connection),
  ...(online && { use_online: true, ...toOnlineFields(connection), ...online }),
});
