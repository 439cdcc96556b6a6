export const CAMERA_TYPES = { URL_BASED: 1 };

/** From where a camera can be reached: from outside, on the home network, or both ways. */
export const CAMERA_CONNECTIVITY_TYPES = { ONLINE: 1, OFFLINE: 2, BOTH: 3 };

export interface CameraModel {
  name: string;
  /** The maker's own number. */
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
/** The maker's word for a brand or a model, or a key of the dictionary for what is none of those. */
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
