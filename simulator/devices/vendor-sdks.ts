/*
 * Answers a phone's calls to the lock and camera SDKs from the simulated world. Lock operations go
 * straight to another module, while the camera handlers first look up their device and fail if it
 * is unknown. Reads and changes share the camera's `device_config`, so a changed value shows up in
 * the next read. Alerts are not stored but made anew from the simulator's clock on each request.
 */
import { parseJson } from '../platform.ts';
import type { PhoneRequestHandler } from '../phones.ts';
import type { Platform } from '../platform.ts';
import { runSdkOperation } from './lock-sdk.ts';

/** Handlers for the vendors' SDKs on the phone. */
export const vendorSdkHandlers: Record<string, PhoneRequestHandler> = {
  'lock-sdk': runSdkOperation,
  'camera-data': (platform, { devId }) => {
    // Address and time zone are reported beside the data points, so they must not appear among
    // them too.
    const { ip, timezoneId, ...dps } = findCamera(platform, devId).device_config;
    return JSON.stringify({ devId, ip, timezoneId, dps });
  },
  'camera-change': (platform, { devId, dps }) =>
    void Object.assign(findCamera(platform, devId).device_config, parseJson(String(dps))),
  /** Returns three alerts: a ring a minute ago, a firmware message and a movement. */
  'camera-alerts'({ clock, world }, { phone, devId, startTime, endTime, limit }, phones) {
    const isIphone = phones.getState(String(phone)).platform === 'ios';
    // An iPhone sends the time range in seconds, other phones in milliseconds; both become
    // milliseconds in the filter below.
    const unitMs = isIphone ? 1000 : 1;
    // Only called for its error when the device is unknown; the alerts themselves don't depend on
    // the camera.
    findCamera({ world }, devId);
    const alert = (msgCode: string, ageSeconds: number, title: string, more: object) => ({
      msgCode,
      time: Math.floor(clock.now() / 1000) - ageSeconds,
      msgTypeContent: title,
      ...more,
    });
    // Listed from newest to oldest, so the limit cuts off the oldest: with a limit of 1 and a
    // range covering everything, only the ring remains.
    const datas = [
      alert('ipc_doorbell', 60, 'Somebody rings', {
        msgContent: 'The bell was pressed',
        attachPics: picture,
        seen: false,
      }),
      alert('UPGRADE_MSG', 600, 'New version', { msgContent: 'Version 2 is there', seen: false }),
      alert('MOVEMENT_DETECT_MSG', 7200, 'Movement', {
        msgContent: 'Something moved in front of the camera',
        seen: true,
      }),
    ]
      .filter(
        ({ time }) =>
          time * 1000 >= Number(startTime) * unitMs && time * 1000 <= Number(endTime) * unitMs,
      )
      .slice(0, Number(limit));
    return isIphone ? datas : JSON.stringify({ datas });
  },
};

/** A data URL, so that no server is needed. */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><path fill="#223" d="M0 0h16v9H0z"/><path stroke="#99a" stroke-width=".4" d="M2 3h12M2 7h12M3 2v6m2-6v6m2-6v6m2-6v6m2-6v6m2-6v6"/></svg>',
)}`;

function findCamera({ world }: Pick<Platform, 'world'>, devId: unknown) {
  const camera = world.devices.find(({ meta }) => meta?.ty_dev_id === devId);
  if (!camera) throw new Error('The platform does not know this device');
  return camera;
}
