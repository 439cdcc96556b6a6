export const CAMERA_TYPES = { URL_BASED: 1 };

/** From where a camera can be reached: from outside, on the home network, or both ways. */
export const CAMERA_CONNECTIVITY_TYPES = { ONLINE: 1, OFFLINE: 2, BOTH: 3 };
