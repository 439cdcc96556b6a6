import { toTimestamp } from '../core/utils/time';
import { AlertQuery } from '../platform/camera-vendor-sdk/camera-vendor-sdk';

/** An event reported by a camera. */
export interface CameraAlert {
  msgCode: string;
  /** In seconds. */
  time: number;
  msgTypeContent: string;
  msgContent: string;
  /** URL of a picture. */
  attachPics?: string;
  seen?: boolean;
}

/** Translation keys of the alert types that are shown. */
export const alertTexts: Record<string, string> = {
  MOVEMENT_DETECT_MSG: 'TyNotificationsPage.movement',
  ipc_doorbell: 'TyNotificationsPage.doorbell',
};

/** In milliseconds; null if invalid. */
export const toAlertTime = ({ time: seconds }: CameraAlert) => toTimestamp(1000 * seconds);

const firstAlertMs = 1441540725977;
const limit = 100;

/** Requests the latest alerts; iPhones expect seconds. */
export function createAlertQuery(devId: string, isIphone: boolean, nowMs = Date.now()): AlertQuery {
  const timeText = (ms: number) => String(isIphone ? Math.floor(ms / 1000) : ms);
  return { devId, startTime: timeText(firstAlertMs), endTime: timeText(nowMs), limit, offset: 0 };
}

/** iPhones return the list itself, others JSON with the list in `datas`. */
export function parseAlerts(answer: unknown): CameraAlert[] {
  const list = typeof answer === 'string' ? parseDatas(answer) : answer;
  if (!Array.isArray(list)) return [];
  return (list as (CameraAlert | null)[])
    .filter((alert) => !!alert && Object.hasOwn(alertTexts, alert.msgCode))
    .map((alert) => dropObjectFields(alert!));
}

/** All valid fields are primitive values. */
const dropObjectFields = (alert: CameraAlert) =>
  Object.fromEntries(
    Object.entries(alert).filter(([, value]) => typeof value !== 'object'),
  ) as unknown as CameraAlert;

function parseDatas(text: string): unknown {
  try {
    return (JSON.parse(text) as { datas?: unknown } | null)?.datas;
  } catch {
    return undefined;
  }
}
