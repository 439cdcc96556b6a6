import { Err, Ok } from '../model/http-error';
import { doorLifetimeMs, post, postCall, withoutLoader } from './calls';

/** A request to a lock vendor; the other fields depend on `intent`. */
interface Intent {
  intent: number;
  home_id: string;
  [field: string]: unknown;
}

/** The intents of `userdevices/lock/tp1` that only read, so that they may be repeated. */
const readOnlyIntents = [2, 5, 10, 14, 21];
/** The intents of `userdevices/gateway/tp1` that lock or unlock a door. */
const doorIntents = [19, 20];

export const lockCalls = {
  postLockSession: postCall<
    {
      action: 'start' | 'start_with_bytes' | 'ex_keys1' | 'ex_keys2' | 'end';
      device_id: string;
      bytes?: unknown;
      meta?: unknown;
      long?: unknown;
    },
    { status: unknown; msg: unknown }
  >('userdevices/lock/session', withoutLoader),
  /** `device` and `dongle` are the devices' own ids. */
  postSendOfflineKey: postCall<{ device: string; dongle: string; key: string }>(
    'deviceevents/lock/send_offline_key',
    withoutLoader,
  ),
  postTongTongApi: (body: Intent, ok: Ok, err: Err, showLoader = false, quiet = false) =>
    post('userdevices/lock/tp1', body, ok, err, {
      loader: showLoader,
      quiet,
      isWrite: !readOnlyIntents.includes(body.intent),
    }),
  postTongGatewayApi: (body: Intent, ok: Ok, err: Err, showLoader = false, quiet = false) =>
    post('userdevices/gateway/tp1', body, ok, err, {
      loader: showLoader,
      quiet,
      ...(doorIntents.includes(body.intent) && { lifetimeMs: doorLifetimeMs }),
    }),
  postTongUidApi: (
    body: { home_id: string },
    ok: Ok<{ uid: number; pass: string }>,
    err: Err,
    showLoader = false,
  ) => post('userdevices/gateway/init', body, ok, err, { loader: showLoader, isWrite: false }),
  postTyApi: (
    body: { intent: 1; home_id: string },
    ok: Ok,
    err: Err,
    showLoader = false,
    quiet = false,
  ) => post('userdevices/tp2/go', body, ok, err, { loader: showLoader, quiet, isWrite: false }),
};
