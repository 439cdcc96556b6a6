/** Where the phone notes that a device has left its outside platform although the cloud still lists it. */
export const leftPlatformKey = (wd_id: string) => `left_platform_${wd_id}`;
