/*
 * Makes the requests about the user's account: signing in and up, passwords, the profile,
 * notifications and the linked Google account. Calls with fixed options come ready-made from
 * `postCall`; the others are written out because the caller sets an option or the options depend
 * on the body. Results arrive through the `ok` and `err` callbacks. Writes that must not overtake
 * each other share a name in `about`, and most reads name the schema that their answer has to fit.
 */
import { schemas } from './answer-schemas';
import { Err, Ok } from '../model/http-error';
import { LoginSession, User, UserLoginObject } from '../model/user';
import { get, post, postCall, put } from './calls';

/**
 * The same grant serves for signing in with Google and for linking an account; only `code` and
 * `client` are required.
 */
export interface GoogleGrant {
  code: string;
  client: 'ios' | 'android';
  id_token?: string | undefined;
  refresh_token?: string | undefined;
  access_token?: string | undefined;
}

/**
 * Null has to be passed explicitly when there is no partner, as the bodies below do not let the
 * key be left out.
 */
type Partner = string | null;

/** What the writes below are `about`; pages that save the same data name it, too. */
export const aboutNotifications = 'notifications';
export const aboutNotificationTypes = 'notification types';
/**
 * Gives one name per field, so edits of different fields are about different things. A body with
 * `name` and `phone` is about 'profile name' and 'profile phone'; a key counts even if its value
 * is undefined.
 */
export const aboutProfile = (field: string) => `profile ${field}`;
/**
 * Shared by linking and unlinking, so that both are about the same thing.
 */
const googleAccount = ['google account'];

export const accountCalls = {
  // The flag is inverted compared with the other calls: leaving it out turns the loader on,
  // whereas `postLogout` has it off by default.
  postLogin: (body: UserLoginObject, ok: Ok<LoginSession>, err: Err, noLoader = false) =>
    post('user/authenticate', body, ok, err, { loader: !noLoader, quiet: true }),
  doGoogleLogin: postCall<GoogleGrant, LoginSession>('user/authenticate/google', { quiet: true }),
  postRequestSignUp: postCall<
    {
      email: string;
      password: string;
      name: string;
      phone: string;
      country: string;
      partner: Partner;
      timezone: string;
    },
    { request_id: string }
  >('user/authenticate/request_registration', { quiet: true }),
  postSignUp: postCall<
    {
      email: string;
      password: string;
      name: string;
      otp?: string | undefined;
      /** The push provider's ids of this phone. */
      notification_id: object | null;
      partner: Partner;
      /**
       * Optional here, though `postRequestSignUp` requires the phone, country and timezone.
       */
      phone?: string;
      country?: string;
      timezone?: string;
    },
    LoginSession
  >('user/authenticate/register', { quiet: true }),
  postResendOTP: postCall<
    | { purpose: 'forgot_password'; email: string; partner: Partner }
    | { purpose: 'request_registration'; request_id: string; name: string; partner: Partner }
  >('user/authenticate/resend_otp'),
  postRequestOtp: postCall<{ email: string; partner: Partner }>('user/authenticate/forgot_otp'),
  postResetPass: postCall<{ otp: string; password: string; email: string; partner: Partner }>(
    'user/authenticate/reset_password',
  ),
  /** A refusal comes as a success whose `status` is 0, with the reason in `err`. */
  postUpdatePass: postCall<
    { old_password: string | undefined; new_password: string | undefined },
    { status?: number; err?: string }
  >('users/update_password'),
  postLogout: (
    body: { notification_id?: string | undefined },
    ok: Ok,
    err: Err,
    showLoader = false,
    quiet = false,
  ) => post('users/logout', body, ok, err, { loader: showLoader, quiet }),

  // `quiet` also sets `silent`, the option with which the outbox keeps a failure from triggering
  // `whenOnline`. The schema requires no more than `_id`, so other fields of `User` are not
  // checked.
  getUser: (ok: Ok<User>, err: Err, loader = true, quiet = false) =>
    get('users/me', ok, err, { loader, quiet, silent: quiet, schema: schemas.user }),
  /** Appliances are read as records and written as ids. */
  putEditProfile: (
    body: Partial<Omit<User, 'default_appliances'>> & {
      /**
       * Like the other keys, this one becomes a name in `about` when it is present.
       */
      new?: boolean;
      default_appliances?: Record<'tv' | 'stb' | 'ac', string | null>;
    },
    ok: Ok,
    err: Err,
  ) => put('users/me', body, ok, err, { about: Object.keys(body).map(aboutProfile) }),

  getNotificationTypes: (ok: Ok<{ key: string; value: string }[]>, err: Err, loader = true) =>
    get('users/get_notification_types', ok, err, {
      loader,
      schema: schemas.notificationTypes,
    }),
  // This schema names no fields, so `show_notifications` itself is not checked.
  getNotificationStatus: (ok: Ok<{ show_notifications: boolean }>, err: Err, loader = true) =>
    get('users/get_show_notifications', ok, err, { loader, schema: schemas.record }),
  getUserNotificationTypes: (ok: Ok<{ notification_pref: string[] }>, err: Err, loader = true) =>
    get('users/get_notification_pref', ok, err, {
      loader,
      schema: schemas.notificationPreferences,
    }),
  postSetUserNotificationTypes: postCall<{ notification_pref: string[] }>(
    'users/set_notification_pref',
    { about: [aboutNotificationTypes] },
  ),
  // Shares its `about` with `postEnableNotifications`, since both change the same setting.
  postDisableNotifications: (ok: Ok, err: Err, showLoader = false) =>
    post('users/stop_all_notifications', {}, ok, err, {
      loader: showLoader,
      about: [aboutNotifications],
    }),
  postEnableNotifications: (ok: Ok, err: Err, showLoader = false) =>
    post('users/start_all_notifications', {}, ok, err, {
      loader: showLoader,
      about: [aboutNotifications],
    }),

  getCheckGoogleLinkStatus: (ok: Ok, err: Err) => get('users/status/google', ok, err),
  postLinkGoogleAccount: postCall<GoogleGrant>('users/link/google', { about: googleAccount }),
  postUnlinkGoogleAccount: postCall<object>('users/unlink/google', { about: googleAccount }),
  postGetOauthAppFlip: (ok: Ok, err: Err) =>
    post('oauth/code/jwt?state=something&response_type=code&client_type=1', null, ok, err),
};
