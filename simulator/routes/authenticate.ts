/*
 * Signs users in, registers them and replaces forgotten passwords, working on the simulator's
 * world. Successful sign-ins and registrations end in `startSession`, which issues the token and
 * joins the user to homes with a pending invitation. Registration and password reset take two
 * requests: one stores a one-time code under a purpose and an e-mail address, the other uses it up
 * through `useCode`. Password changes are counted on the user and copied into each token, so
 * `isSessionEnded` can recognise older sessions.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { Platform } from '../platform.ts';
import { notificationTypes } from '../tables/support.ts';
import { issueToken } from '../token.ts';
import type { Claims } from '../token.ts';
import type { OneTimeCode, User, World } from '../world.ts';
import { readBody, refuse } from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import { serializeAccount, findHomesOf } from './serialize.ts';

const DAY_SECONDS = 86_400;

/** Finds a user by e-mail address or phone number. */
export function findUser({ users }: World, text: unknown): User | undefined {
  // Case and outer spaces do not matter for an e-mail address, whereas a phone number must then
  // equal the stored one exactly.
  const login = String(text).trim().toLowerCase();
  return users.find(({ email, phone }) => email.toLowerCase() === login || phone === login);
}

function startSession({ world, clock }: Platform, user: User) {
  // Token times are whole seconds while the clock counts milliseconds: 1,700,000,000,999 gives an
  // `iat` of 1,700,000,000 and an `exp` 7,776,000 seconds later.
  const iat = Math.floor(clock.now() / 1000);
  const answer = {
    token: issueToken({
      _id: user._id,
      homes: findHomesOf(world, user).map(({ _id }) => _id),
      is_demo: user.is_demo,
      jti: randomUUID(),
      password_changes: user.password_change?.count ?? 0,
      iat,
      exp: iat + 90 * DAY_SECONDS,
    }),
    user: serializeAccount(world, user),
  };
  // The token's home list was taken before this loop, so joining here does not add to it. An
  // invitation to a home that no longer exists is passed over.
  for (const id of user.invited_to ?? []) {
    world.homes.find(({ _id }) => _id === id)?.other_users.push(user._id);
  }
  delete user.invited_to;
  return answer;
}

/** Stores a one-time code in the world instead of sending it. */
function sendCode(world: World, code: Omit<OneTimeCode, 'otp'>) {
  // `otp` follows the spread so that resending a stored code replaces its old number. The upper
  // bound of `randomInt` is exclusive, which gives 100000 to 999999, always six digits.
  const sent = { ...code, otp: String(randomInt(100_000, 1_000_000)) };
  // At most one code per purpose and e-mail address stays valid; a newer one replaces it.
  world.codes = world.codes.filter(
    ({ purpose, email }) => purpose !== code.purpose || email !== code.email,
  );
  world.codes.push(sent);
  return sent;
}

/** Creates the code with which a voice assistant links the signed-in user's account. */
export function sendLinkCode(c: SignedInContext) {
  const user = c.get('user') as User | undefined;
  if (!user) refuse(401, 'Please sign in');
  const { state = '' } = c.req.query();
  const sent = sendCode(c.var.world, {
    purpose: 'account_link',
    email: user.email,
    request_id: state,
  });
  return c.json({ code: sent.otp, state });
}

function useCode(world: World, purpose: OneTimeCode['purpose'], email: string, otp: unknown) {
  const code = world.codes.find(
    (sent) => sent.purpose === purpose && sent.email === email && sent.otp === String(otp),
  );
  if (!code) refuse(400, 'Wrong OTP');
  // A code works once; a wrong attempt leaves it in place.
  world.codes = world.codes.filter((other) => other !== code);
  return code;
}

/** Ends all sessions of the user but the one whose token asked for it. */
export function changePassword(user: User, password: string, jti?: string) {
  user.password = password;
  // A token issued at count 0 ends when the count becomes 1, unless its `jti` is the one stored
  // here. Without a `jti`, as after a reset, no session is spared.
  user.password_change = { count: (user.password_change?.count ?? 0) + 1, jti };
}

/** Whether the password was changed after the token was issued. `iat` cannot tell: it has whole seconds. */
export const isSessionEnded = ({ password_change }: User, { jti, password_changes = 0 }: Claims) =>
  !!password_change && password_changes < password_change.count && jti !== password_change.jti;

function checkPassword(password: string) {
  if (password.length < 6) refuse(400, 'Password must have at least 6 characters');
}

/** Sign-in and registration below /user/authenticate; these paths need no token. */
export const authenticationRoutes = new Hono<SignedInEnv>()
  .post('/', async (c) => {
    const { email, password } = await readBody(c, 'email', 'password');
    const user = findUser(c.var.world, email);
    if (user?.password !== password) refuse(401, 'Wrong email, phone or password');
    return c.json(startSession(c.var.platform, user));
  })
  .post('/google', async (c) => {
    const { code } = await readBody(c, 'code');
    const user = c.var.world.users.find(({ google_code }) => google_code === code);
    if (!user) refuse(401, 'Google does not know this code');
    return c.json(startSession(c.var.platform, user));
  })
  .post('/request_registration', async (c) => {
    const { email, password, name, ...more } = await readBody(c, 'email', 'password', 'name');
    const phone = String(more.phone ?? '');
    checkPassword(password);
    // An empty phone is not looked up, since it would equal the empty phone of an account
    // registered without one.
    if (findUser(c.var.world, email) ?? (phone && findUser(c.var.world, phone))) {
      refuse(409, 'There is an account with this email or phone already');
    }
    const { request_id } = sendCode(c.var.world, {
      purpose: 'request_registration',
      email,
      request_id: randomUUID(),
      details: {
        name,
        email,
        phone,
        password,
        country: String(more.country ?? ''),
        timezone: String(more.timezone ?? ''),
      },
    });
    return c.json({ request_id });
  })
  .post('/register', async (c) => {
    const { world, platform } = c.var;
    const { email, otp, notification_id } = await readBody(c, 'email');
    // The e-mail address must be spelled as in the registration request, because the code is
    // stored under that text. The account's details come out of the code.
    const { details } = useCode(world, 'request_registration', email, otp);
    const { userId } = (notification_id ?? {}) as { userId?: string };
    const user: User = {
      ...details!,
      _id: randomUUID(),
      gender: '',
      default_home: '',
      default_appliances: {},
      loginType: 'password',
      is_demo: 0,
      show_notifications: true,
      notification_pref: notificationTypes.map(({ value }) => value),
      notification_ids: userId ? [userId] : [],
    };
    world.users.push(user);
    return c.json(startSession(platform, user));
  })
  .post('/resend_otp', async (c) => {
    const body = await readBody(c, 'purpose');
    // Password codes are found through the account, so its phone number works too; the others need
    // the `request_id` of their first request.
    const sent = c.var.world.codes.find(
      ({ purpose, email, request_id }) =>
        purpose === body.purpose &&
        (purpose === 'forgot_password'
          ? email === findUser(c.var.world, body.email)?.email
          : request_id === body.request_id),
    );
    if (!sent) refuse(404, 'No OTP was asked for');
    sendCode(c.var.world, sent);
    return c.json({ sent: true });
  })
  .post('/forgot_otp', async (c) => {
    const user = findUser(c.var.world, (await readBody(c, 'email')).email);
    if (!user) refuse(404, 'There is no account with this email or phone');
    sendCode(c.var.world, { purpose: 'forgot_password', email: user.email, request_id: '' });
    return c.json({ sent: true });
  })
  .post('/reset_password', async (c) => {
    const { email, otp, password } = await readBody(c, 'email', 'otp', 'password');
    const user = findUser(c.var.world, email);
    if (!user) refuse(404, 'There is no account with this email or phone');
    // Checked before the code is used up, so that a password that is too short does not cost the
    // user the code.
    checkPassword(password);
    useCode(c.var.world, 'forgot_password', user.email, otp);
    changePassword(user, password);
    return c.json({ reset: true });
  });
