/*
 * Checks signing in, signing up, recovering a password and the introduction, each from the screen
 * through to what the cloud received. `fill` and `signIn` act on the visible page, and `bodies`
 * and `platform.world()` show the requests and the stored accounts. Several tests reload the page,
 * drop an answer or delay it midway, since users leave the application to read a code and networks
 * fail at the worst moment. The codes are read from the simulated cloud instead of a message.
 */
import type { Page, Route } from '@playwright/test';
import { answerDialog, button, dialog, expect, shown, test, toast, dismissLoader } from './app.ts';
import type { Platform } from './app.ts';

/**
 * The exact name matters: `Password` would otherwise also match `Repeat Password`.
 */
const field = (page: Page, name: string) => shown(page).getByRole('textbox', { name, exact: true });

/**
 * Fills the fields in the order in which the keys are written, replacing what they contain.
 */
async function fill(page: Page, texts: Record<string, string>) {
  for (const [name, text] of Object.entries(texts)) await field(page, name).fill(text);
}

/** Submits with the keyboard's Enter key. */
async function signIn(page: Page, email: string, password: string) {
  await fill(page, { 'Email/Phone': email, Password: password });
  await field(page, 'Password').press('Enter');
}

const bodies = async (platform: Platform, path: RegExp) =>
  (await platform.sent('cloud', path)).map(({ body }) => body);

test.describe('signing in', () => {
  test('opens the dashboard for a user with homes', async ({ page, platform }) => {
    await page.goto(platform.url);
    await expect(button(page, 'Login')).toBeDisabled();
    await signIn(page, ' Asha@Debrom.example', 'sunflower');
    await page.waitForURL(/\/app\//);
    // The address is sent as typed, with its leading blank and capital letter, and the cloud still
    // has to find the account. The exact list also rules out a second request.
    expect(await bodies(platform, /user\/authenticate$/)).toEqual([
      {
        email: ' Asha@Debrom.example',
        password: 'sunflower',
        loginType: 'password',
        partner: 'debrom',
      },
    ]);
    // Requests with a body are the ones that save something to the profile. This user already has
    // a default home, so there must be none.
    const saved = (await platform.sent('cloud', /users\/me$/)).filter(({ body }) => body);
    expect(saved).toEqual([]);
  });

  test('sets the first home as default if there is none', async ({ page, platform }) => {
    // Asha accepts Noor's request to join, which gives Noor a home but no default one.
    const consent = { req_id: 'noor-asks', status: 'confirm' };
    await platform.ask('asha', 'homes/my_home_join_requests', consent);
    await platform.signIn(page, 'noor');
    await expect(page).toHaveURL(/\/app\//);
    // Polled because the dashboard may open before the default home has been saved.
    await expect
      .poll(() => bodies(platform, /users\/me$/))
      .toContainEqual({ default_home: 'lake-house' });
  });

  test('opens the setup screen for a user without a home', async ({ page, platform }) => {
    await page.goto(`${platform.url}/login`);
    await signIn(page, '9000000001', 'sunflower');
    await page.waitForURL(/\/setup$/);
  });

  test('converts digits of all scripts in number fields only', async ({ page, platform }) => {
    await page.goto(`${platform.url}/login`);
    // The seven characters are a 9, five zeros and a 1 from different scripts, so the field must
    // show `9000001`. The password has to stay as typed, because converting it would change it.
    await fill(page, { 'Email/Phone': '٩౦೦०0൦௧', Password: '١२' });
    await expect(field(page, 'Email/Phone')).toHaveValue('9000001');
    await expect(field(page, 'Password')).toHaveValue('١२');
    // The same number as in the test above, typed in Arabic digits, must reach the same account.
    await signIn(page, '٩٠٠٠٠٠٠٠٠١', 'sunflower');
    await page.waitForURL(/\/setup$/);
  });

  test('shows why it was refused and keeps the entered values', async ({ page, platform }) => {
    platform.expectLog(/401/);
    // Each repetition has 8 UTF-16 units, as the emoji takes two, so the text is 12,000 units
    // long. It must survive the refusal without being cut.
    const long = '🏠 long '.repeat(1500);
    await page.goto(`${platform.url}/login`);
    await signIn(page, long, 'moonflower');
    await expect(dialog(page)).toContainText('Error"Wrong email, phone or password"');
    await answerDialog(page, 'Okay');
    await expect(field(page, 'Email/Phone')).toHaveValue(long);
    await expect(field(page, 'Password')).toHaveValue('moonflower');
    await page.getByText('Show Password').click();
    await expect(field(page, 'Password')).toHaveAttribute('type', 'text');
    // The password is still displayed as text at this point, and signing in has to work in that
    // state too.
    await signIn(page, 'noor@debrom.example', 'sunflower');
    await page.waitForURL(/\/setup$/);
  });

  test('shows an error if the cloud does not answer', async ({ page, platform }) => {
    platform.expectLog(/ERR_|Failed to load/);
    await page.goto(`${platform.url}/login`);
    await fill(page, { 'Email/Phone': 'asha@debrom.example', Password: 'sunflower' });
    // Switched off after the page has loaded and the form is filled, so that it is the sign-in
    // that meets the outage.
    await platform.post('power', { cloud: false });
    await button(page, 'Login').click();
    await expect(dialog(page)).toContainText('Unknown error occurred');
  });

  test('opens the demo from a link, without the camera vendor', async ({ page, platform }) => {
    await platform.post('phone', { platform: 'android' });
    await page.goto(`${platform.url}/login?d=1`);
    await page.waitForURL(/\/app\//);
    // The link alone must sign in with the demo account, and do so once; no form is filled here.
    expect(await bodies(platform, /user\/authenticate$/)).toMatchObject([
      { email: 'demo@debrom.example' },
    ]);
    expect(await platform.sent('cloud', /tp2\/go/)).toEqual([]);
  });

  test('offers this user’s switches and scenes as shortcuts on an iPhone', async ({
    page,
    platform,
  }) => {
    await platform.post('phone', { platform: 'ios' });
    await platform.signIn(page);
    const shortcutEvents = async () =>
      (await platform.sent('phone', /shortcut/)).map(({ did }) => did);
    await expect.poll(shortcutEvents).toContain('donate-shortcut');
    // Shortcuts of an earlier user must be removed before new ones are offered. The poll above has
    // already seen a new one, so the order of the events can be checked.
    expect((await shortcutEvents())[0]).toBe('remove-shortcuts');
    // The counterpart of the demo test: an ordinary user does cause this request, exactly once.
    await expect.poll(() => platform.sent('cloud', /tp2\/go/)).toHaveLength(1);
  });
});

test('a new user signs up with the code that was sent', async ({ page, platform }) => {
  platform.expectLog(/400/);
  // Looks the code up anew on each call, because sending it again replaces it. Without a code the
  // result is an empty string.
  const code = async () => (await platform.world()).codes[0]?.otp ?? '';
  await page.goto(`${platform.url}/login`);
  await button(page, 'Create New Account').click();
  await fill(page, {
    Name: 'Zoë Nair 🌻',
    // Keyboards add a blank after a completed word.
    Email: 'zoe@maplehouse.example ',
    Password: 'garden-gate',
    'Repeat Password': 'garden-gate',
  });
  await button(page, 'Sign Up').click();
  await expect(toast(page, 'Phone number is required')).toBeVisible();
  await field(page, 'Mobile Number').fill('9876543210');
  await button(page, 'Sign Up').click();
  await expect(shown(page)).toContainText('zoe@maplehouse.example and 9876543210');

  // The form is kept, except for the password.
  await button(page, 'back').click();
  await button(page, 'Create New Account').click();
  await expect(field(page, 'Name')).toHaveValue('Zoë Nair 🌻');
  await expect(field(page, 'Mobile Number')).toHaveValue('9876543210');
  await expect(field(page, 'Password')).toHaveValue('');
  await fill(page, { Password: 'garden-gate', 'Repeat Password': 'garden-gate' });
  await button(page, 'Sign Up').click();
  await expect(field(page, 'OTP')).toBeVisible();

  // The phone has closed the application while the user was reading the code.
  await page.goto(platform.url);
  // The address opened was the start page, so finding this field shows that the sign-up resumes at
  // the code.
  await field(page, 'OTP').fill('no');
  await button(page, 'Submit').click();
  await expect(dialog(page)).toContainText('"Wrong OTP"');
  await answerDialog(page, 'Okay');
  const first = await code();
  await button(page, 'Resend OTP').click();
  await expect(toast(page, 'OTP sent again via SMS and e-mail')).toBeVisible();
  // The message was awaited first, so the new code exists by now. The old one must no longer be
  // used below.
  expect(await code()).not.toBe(first);
  await field(page, 'OTP').fill(await code());
  await button(page, 'Submit').click();
  await page.waitForURL(/\/setup$/);
  // The new account is the last in the list. Its email has lost the trailing blank, and the
  // country is a preset, since the test never chose one.
  expect((await platform.world()).users.at(-1)).toMatchObject({
    name: 'Zoë Nair 🌻',
    email: 'zoe@maplehouse.example',
    phone: '9876543210',
    country: 'India',
    password: 'garden-gate',
  });
});

test('a sign-up whose answers are lost still ends in the new account', async ({
  page,
  platform,
}) => {
  platform.expectLog(/Failed to load resource/);
  await page.goto(`${platform.url}/signup`);
  await fill(page, {
    Name: 'Zoë Nair',
    Email: 'zoe@maplehouse.example',
    'Mobile Number': '9876543210',
    Password: 'garden-gate',
    'Repeat Password': 'garden-gate',
  });
  await button(page, 'Sign Up').click();
  await field(page, 'OTP').fill((await platform.world()).codes[0]!.otp);
  // `lost` lets the cloud do its work and drops only the answer. The account therefore exists
  // although the application sees a failure.
  await platform.post('fault', { path: 'user/authenticate/register', lost: true });
  await platform.post('fault', { path: 'user/authenticate', lost: true });
  await button(page, 'Submit').click();
  await answerDialog(page, 'Okay');
  // The code has been used by now.
  await button(page, 'Submit').click();
  // The second attempt can't register again with a spent code, so it has to end in the account
  // that the first one created.
  await page.waitForURL(/\/setup$/);
});

test('a forgotten password is replaced with the code that was sent', async ({ page, platform }) => {
  await page.goto(`${platform.url}/login`);
  await button(page, 'Forgot Password').click();
  // Submits the empty form first, which must be stopped with a hint.
  await button(page, 'Submit').click();
  await expect(toast(page, 'Please enter the registered email')).toBeVisible();
  await field(page, 'Email/Phone').fill(' Noor@Debrom.example');
  await button(page, 'Submit').click();
  await expect(field(page, 'New password')).toBeVisible();

  // The phone has closed the application while the user was reading the code.
  await page.goto(platform.url);
  await field(page, 'OTP (from email or phone)').fill((await platform.world()).codes[0]!.otp);
  // Five emojis are 10 UTF-16 units, so a check of the string's `length` would accept them.
  // Characters have to be counted, and five are fewer than the required six.
  await field(page, 'New password').fill('🌙🌙🌙🌙🌙');
  await button(page, 'Submit').click();
  await expect(toast(page, 'Password must be atleast 6 characters')).toBeVisible();
  await field(page, 'New password').fill('moon-garden');
  // The answer is lost although the code has been used.
  platform.expectLog(/Failed to load resource/);
  await platform.post('fault', { path: 'user/authenticate/reset_password', lost: true });
  await button(page, 'Submit').click();
  await expect(toast(page, 'Success, your password is reset')).toBeVisible();
  await page.waitForURL(/\/login$/);
  // Unlike at sign-in, the address is sent here without its blank and in lower case.
  // `toMatchObject` also compares the length of the list, so the reset was not repeated after its
  // answer was lost.
  expect(await bodies(platform, /reset_password/)).toMatchObject([
    { email: 'noor@debrom.example' },
  ]);
  // Signing in proves that the new password was really stored and that the success message was not
  // just assumed.
  await signIn(page, 'noor@debrom.example', 'moon-garden');
  await page.waitForURL(/\/setup$/);
});

test('a late answer does not leave the page that the user went back to', async ({
  page,
  platform,
}) => {
  await page.goto(`${platform.url}/login`);
  await button(page, 'Forgot Password').click();
  await expect(shown(page)).toContainText('Enter details for recovery');
  await field(page, 'Email/Phone').fill('noor@debrom.example');
  const heldRoutes: Route[] = [];
  // The route is kept without being continued, which holds the request back until the test
  // releases it. `void` drops the number that `push` returns.
  await page.route(/forgot_otp/, (route) => void heldRoutes.push(route));
  await button(page, 'Submit').click();
  // The loader covers the page while the request is pending and must be closed before the user can
  // go back.
  await dismissLoader(page);
  await button(page, 'back').click();
  await expect(page).toHaveURL(/\/login$/);
  const sent = page.waitForResponse(/forgot_otp/);
  // The listener for the response is registered before the request is released, or a fast answer
  // could be missed.
  await heldRoutes[0]!.continue();
  await sent;
  // A navigation that must not happen can't be awaited. Without this pause the check below would
  // pass before the application had handled the answer.
  await page.waitForTimeout(300);
  await expect(page).toHaveURL(/\/login$/);
});

test.describe('the own brand', () => {
  test('shows its introduction before the sign-in', async ({ page, platform }) => {
    await page.goto(platform.url);
    await expect(page.getByRole('heading', { name: 'Welcome to WUBO' })).toBeInViewport();
    const skipButton = button(page, 'Skip');
    // Judges the side by the button's left edge. `boundingBox` gives null for an element that is
    // not visible, so this may be called only while the button is shown.
    const skipButtonSide = async () =>
      (await skipButton.boundingBox())!.x > 195 ? 'right' : 'left';
    expect(await skipButtonSide()).toBe('right');
    await button(page, '3').click();
    // Polled because the button may still be on its way to the other side after the step has
    // changed.
    await expect.poll(skipButtonSide).toBe('left');
    await button(page, '5').click();
    await expect(skipButton).toBeHidden();
    await button(page, 'Continue').click();
    await page.waitForURL(/\/login$/);
    // Local storage holds only strings, hence `'true'` in quotes. It is polled as the flag may be
    // written after the address has changed.
    await expect
      .poll(() => page.evaluate(() => localStorage.getItem('hasSeenTutorial')))
      .toBe('true');
  });
});
