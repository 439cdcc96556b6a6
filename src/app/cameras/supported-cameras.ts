export const CAMERA_TYPES = { URL_BASED: 1 };

/** ONLINE: from the internet. OFFLINE: on the LAN only. */
export const CAMERA_CONNECTIVITY_TYPES = { ONLINE: 1, OFFLINE: 2, BOTH: 3 };

export interface CameraModel {
  name: string;
  /** The manufacturer's model number. */
  id: string;
  type: number;
  connectivity_type: number;
  protocol: string;
}
export interface CameraBrand {
  brand: string;
  models: CameraModel[];
}

const streamOptions = {
  type: CAMERA_TYPES.URL_BASED,
  connectivity_type: CAMERA_CONNECTIVITY_TYPES.BOTH,
  protocol: 'rtsp',
};
const otherBrand = 'Other';
/** Brands and models are shown under their own names; only "Other" is translated. */
export const toDisplayName = (name = '') => (name === otherBrand ? 'ConfigCameraPage.other' : name);

const otherModel: CameraModel = { name: otherBrand, id: '', ...streamOptions };

export const CAMERAS: CameraBrand[] = [
  {
    brand: 'HIKVISION',
    models: [
      { name: 'EXIR FIXED DOME Network Camera', id: 'DS-2CD2121G0-IW', ...streamOptions },
      otherModel,
    ],
  },
  { brand: otherBrand, models: [otherModel] },
];
