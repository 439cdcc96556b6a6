/** Storage key: the device was removed from its vendor's platform, but not yet from the cloud. */
export const leftPlatformKey = (wd_id: string) => `left_platform_${wd_id}`;
