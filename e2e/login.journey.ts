/** Logging in, being refused, and what happens when the network fails meanwhile. */
import type { OutboxItem } from '@contract/routes';
import type { Page } from 'playwright/test';
import { badNetwork } from './bad-network';
import { type ClientOptions, cutNetwork, expect, journey, typeKeys, untilQuiet, untilTold, writeIn } from './journey';

/** The password of all demo accounts (see `backend.ts`). */
const PASSWORD = 'journey';
const STORE = 'store@marigold.example';

const passwordField = (page: Page) => page.getByLabel('Password', { exact: true });

async function logIn(page: Page, username = STORE, password = PASSWORD): Promise<void> {
  await writeIn(page.getByLabel('User name'), username);
  await writeIn(passwordField(page), password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
}

/** Invites a user, and sets a first password as an administrator does. */
async function invite(page: Page, admin: string, email: string, password: string): Promise<{ _id: string }> {
  const [{ user }] = await call<{ user: { _id: string } }[]>(page, admin, '/api/user/invite', { users: [{ email }], groups: [] });
  await call(page, admin, '/api/businesslogic/passwordResetAdmin', { params: { userId: user._id, password } });
  return user;
}

/** Signs in on the page of the company's identity provider. */
async function signOn(page: Page, username = STORE): Promise<void> {
  await writeIn(page.getByLabel('E-mail'), username);
  await writeIn(page.getByLabel('Password'), PASSWORD);
  await page.getByRole('button', { name: 'Sign in' }).click();
}

/** The link in the latest mail to an address. */
async function mailedLink(page: Page, to: string): Promise<string> {
  const find = () =>
    page.evaluate(async (address) => {
      const answer = await fetch(`/outbox/items?kind=mail&to=${address}`);
      return ((await answer.json()) as OutboxItem[])[0]?.links[0];
    }, to);
  await expect.poll(find).toBeTruthy();
  return (await find())!;
}

/** Sends a request to the backend in the name of another user than the one of the page. */
const call = <Answer>(page: Page, token: string, path: string, body?: object): Promise<Answer> =>
  page.evaluate(
    async (request) => {
      const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${request.token}` };
      const method = request.body ? 'POST' : 'GET';
      const answer = await fetch(request.path, { method, headers, body: request.body && JSON.stringify(request.body) });
      if (!answer.ok) throw new Error(await answer.text());
      return (await answer.json()) as Answer;
    },
    { token, path, body },
  );

async function askForMail(page: Page, way: string, address: string): Promise<void> {
  await page.getByRole('button', { name: 'Forgotten password?' }).click();
  await page.getByRole('button', { name: way }).click();
  await writeIn(page.getByRole('textbox', { name: 'E-mail' }), address);
  await page.getByRole('button', { name: 'Send me the link' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
}

const WAYS: Record<string, { options?: ClientOptions; go(page: Page, token: () => Promise<string>): Promise<void> }> = {
  'a password': { go: (page) => logIn(page) },
  'a password on the phone': { options: { device: 'phone' }, go: (page) => logIn(page) },
  'the sign-on of the company, which leads back to the page that was opened': {
    options: { edition: 'marigold', path: '/menu/home?activeTab=done' },
    async go(page) {
      await page.getByRole('button', { name: 'Company sign-on' }).click();
      await signOn(page);
      await expect(page).toHaveURL(/#\/menu\/home\?activeTab=done$/);
    },
  },
  'the sign-on of the company on the phone': {
    options: { edition: 'marigold', device: 'phone' },
    async go(page) {
      const window = page.waitForEvent('popup');
      await page.getByRole('button', { name: 'Company sign-on' }).click();
      await signOn(await window);
    },
  },
  'the sign-on of the company that the address names': {
    async go(page) {
      await page.goto('/?company=marigold');
      await page.getByRole('button', { name: 'Company sign-on' }).click();
      await signOn(page);
    },
  },
  'one of the sign-ons of a company that they name': {
    options: { edition: 'quelm' },
    async go(page) {
      await page.getByRole('button', { name: 'Company sign-on' }).click();
      await writeIn(page.getByLabel('Name of your company'), 'Quill ');
      await page.keyboard.press('Enter');
      await page.getByText('With your staff card').click();
      await page.getByRole('button', { name: 'Continue' }).click();
      await signOn(page, 'seller@quill.example');
    },
  },
  'a token in the address': {
    async go(page, token) {
      await page.goto(`/?token=${await token()}`);
    },
  },
  'a mailed link': {
    async go(page) {
      await askForMail(page, 'Log in by e-mail', STORE);
      await page.goto(await mailedLink(page, STORE));
    },
  },
  'a new password': {
    async go(page) {
      const user = 'oceane.rolland@marigold.example';
      await askForMail(page, 'Reset password', user);
      await page.goto(await mailedLink(page, user));
      await writeIn(page.getByLabel('New password', { exact: true }), 'something new');
      await writeIn(page.getByLabel('Repeat the new password'), 'something new');
      await page.getByRole('button', { name: 'Save the password' }).click();
      await page.getByRole('button', { name: 'OK' }).click();
      await logIn(page, user, 'something new');
    },
  },
};

for (const [name, { options, go }] of Object.entries(WAYS)) {
  journey(`Somebody gets in with ${name}`, async ({ openClient, backend }) => {
    const page = await openClient(options);
    await go(page, () => backend.signIn(STORE));
    await expect(page).toHaveURL(/#\/menu/);
    const browser = await page.context().newCDPSession(page);
    const { entries } = await browser.send('Page.getNavigationHistory');
    // Neither the address nor the browser's history may log in the next user of the browser.
    expect(entries.filter(({ url }) => /token|login\//i.test(url))).toEqual([]);
  });
}

const REFUSALS: Record<string, { options?: ClientOptions; message: RegExp; go(page: Page, admin: string): Promise<void> }> = {
  'has no role for the edition': {
    message: /Your account has no access/,
    async go(page, admin) {
      const [email, password] = ['new@marigold.example', 'first password'];
      await invite(page, admin, email, password);
      await logIn(page, email, password);
    },
  },
  'belongs to another tenant': {
    options: { edition: 'quill', device: 'phone' },
    message: /belongs to another company/,
    go: (page) => logIn(page),
  },
};

for (const [name, { options, message, go }] of Object.entries(REFUSALS)) {
  journey(`Somebody who ${name} is refused, whatever the address`, async ({ openClient, backend }) => {
    const page = await openClient(options);
    await go(page, await backend.signIn('admin@marigold.example'));
    await expect(page.getByRole('alert').getByText(message)).toBeVisible();
    await page.evaluate(() => location.assign('#/menu/home'));
    await expect(page).toHaveURL(/#\/login/);
    await page.reload();
    await expect(page.getByRole('alert').getByText(message)).toBeVisible();
    await expect(passwordField(page)).toBeEditable();
  });
}

journey('New terms keep everybody out who does not accept them, and are asked once', async ({ openClient }) => {
  const page = await openClient({ device: 'phone' });
  await page.route('**/auth/session', async (route) => {
    // Node cannot resolve host names below "localhost", which only browsers know.
    const answer = await route.fetch({ url: route.request().url().replace('tolvarin.', '') });
    const { data } = (await answer.json()) as { data: { tenant: object } };
    const tenant = { ...data.tenant, hasTermsOfAcceptance: true, termsOfAcceptance: '<p>Be <b>kind</b>.</p>' };
    await route.fulfill({ response: answer, json: { data: { ...data, tenant } } });
  });
  await logIn(page);
  await expect(page.getByText('Be kind.')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('alert').getByText(/accept the terms/)).toBeVisible();
  await page.evaluate(() => location.assign('#/menu/home'));
  await expect(page).toHaveURL(/#\/login/);

  await page.reload();
  const isSaved = page.waitForRequest((request) => /"termsOfAcceptanceDate"/.test(request.postData() ?? ''));
  await page.getByRole('button', { name: 'Accept' }).click();
  await expect(page).toHaveURL(/#\/menu/);
  await (await isSaved).response();
  await page.goto('/?again#/login');
  await expect(page).toHaveURL(/#\/menu/);
});

journey('Whoever was invited chooses a password of their own at the first login', async ({ openClient, backend }) => {
  const page = await openClient();
  const admin = await backend.signIn('admin@marigold.example');
  const [email, password] = ['invited@marigold.example', 'from somebody'];
  const user = await invite(page, admin, email, password);
  const roles = await call<{ _id: string; roleType: string }[]>(page, admin, '/api/aclRole');
  const roleId = roles.find(({ roleType }) => roleType === 'STORE')!._id;
  await call(page, admin, '/api/businesslogic/assignRole', { params: { roleId, users: [user] } });

  await logIn(page, email, password);
  await page.getByRole('button', { name: 'Yes' }).click();
  // The form already contains the password with which the user has just logged in.
  await expect(page.getByLabel('Current password')).toHaveValue(password);
  const choose = async (chosen: string): Promise<void> => {
    await writeIn(page.getByLabel('New password', { exact: true }), chosen);
    await writeIn(page.getByLabel('Repeat the new password'), chosen);
    await page.getByRole('button', { name: 'OK' }).click();
  };
  await choose('short');
  await expect(page.getByText('The password needs at least 8 characters.')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).last().click();
  await choose('all my own');
  await expect(page).toHaveURL(/#\/menu/);
});

journey('Whoever mistypes, or has no network for a moment, just tries again', async ({ openClient, backend }) => {
  const network = await badNetwork(backend.addressOf('tolvarin'));
  const page = await openClient({ path: '/menu/home?activeTab=done', address: network.address });
  await logIn(page, STORE, 'wrong');
  await expect(page.getByText('The user name or the password is wrong.')).toBeVisible();
  await expect(page.getByLabel('Password', { exact: true })).toBeFocused();

  await untilQuiet(page);
  await network.refuse();
  for (const name of ['store', STORE]) {
    await logIn(page, name);
    await expect(page.getByText('The server does not answer.')).toBeVisible();
  }
  await Promise.all([page.waitForResponse('**/getLatestVersion'), network.comeBack()]);

  // The backend accepts the login, but the client's code does not load; the next attempt loads it.
  const code = '**/chunk-*.js';
  await page.route(code, (route) => route.abort());
  await logIn(page);
  await expect(page.getByText('The server does not answer.')).toBeVisible();
  await page.unroute(code);

  let attempts = 0;
  page.on('request', (request) => (attempts += Number(request.url().endsWith('/auth/login'))));
  await page.getByRole('button', { name: 'Log in', exact: true }).dblclick();
  await expect(page).toHaveURL(/#\/menu\/home\?activeTab=done$/);
  expect(attempts).toBe(1);
  network.close();
});

journey('Whoever loses the network while asking for a mail is told so', async ({ openClient }) => {
  const page = await openClient();
  await page.getByRole('button', { name: 'Forgotten password?' }).click();
  await page.getByRole('button', { name: 'Reset password' }).click();
  await writeIn(page.getByRole('textbox', { name: 'E-mail' }), STORE);
  // The code that shows messages loads while people type: wait for it before cutting the network.
  await expect.poll(() => page.evaluate(() => Boolean(customElements.get('zux-toast')))).toBe(true);
  await cutNetwork(page);
  await untilTold(page, 'The server does not answer.', () => page.getByRole('button', { name: 'Send me the link' }).click());
});

journey('Whoever logs in as soon as a page asks for it stays in', async ({ openClient }) => {
  const page = await openClient();
  await expect(passwordField(page)).toBeEditable();
  await page.evaluate(() => location.assign('#/menu/home'));
  await expect(page).toHaveURL(/returnUrl/);
  await logIn(page);
  await expect(page).toHaveURL(/#\/menu\/home/);
  let starts = 0;
  page.on('load', () => starts++);
  await page.waitForTimeout(2000);
  expect(starts).toBe(0);
  await expect(page).toHaveURL(/#\/menu\/home/);
});

journey('An old link leaves alone who is in on a phone', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: STORE });
  await expect(page).toHaveURL(/#\/menu/);
  let answer = (): void => undefined;
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  await page.route('**/auth/session', async (route) => {
    await isAnswered;
    await route.continue();
  });
  await page.goto('/?again#/login');
  await page.locator('played-phone-panel').getByTitle('Played phone').click();
  await writeIn(page.getByLabel('Link'), 'app://login?token=old');
  await page.getByRole('button', { name: 'Open' }).click();
  // The login waits for this time before it uses the token of the link.
  await page.waitForTimeout(2500);
  answer();
  await expect(page).toHaveURL(/#\/menu/);
});

journey(
  'A user keeps the own language after somebody with another, although its texts do not come at once',
  async ({ openClient }) => {
    const page = await openClient({ user: STORE });
    await expect(page).toHaveURL(/#\/menu/);
    await page.evaluate(() => localStorage.setItem('language', '"fr"'));
    await page.route('**/i18n/en.json', (route) => route.abort());
    const profile = page.waitForRequest((request) => request.method() === 'PATCH' && /"timezone"/.test(request.postData() ?? ''));
    await page.goto('/?again#/login');
    expect((await profile).postDataJSON()).toMatchObject({ language: 'en' });
    await page.unroute('**/i18n/en.json');
    await page.reload();
    await expect(page.getByRole('button', { name: 'Notifications' })).toBeVisible();
  },
);

journey(
  'A session that the backend ends leads to one logout, and the login to the page that was opened',
  async ({ openClient, backend }) => {
    const page = await openClient({ user: STORE });
    await expect(page).toHaveURL(/#\/menu/);
    const userId = await page.evaluate(() => JSON.parse(localStorage.getItem('session.userId')!) as string);
    const admin = await backend.signIn('admin@marigold.example');
    const address = new URL('/#/menu/feeds?activeTab=hashtags', page.url()).href;
    // Leave the client, which would notice the end of the session at once.
    await page.goto('/outbox');
    await call(page, admin, '/api/businesslogic/forceLogout', { params: { userIds: [userId] } });

    let starts = 0;
    page.on('load', () => starts++);
    await page.goto(address);
    await expect(page.getByText('Your session has ended.')).toBeVisible();
    await expect(passwordField(page)).toBeEditable();
    expect(starts).toBe(2);
    expect(await page.evaluate(() => localStorage.getItem('session.user'))).toBe('null');
    await logIn(page);
    await expect(page).toHaveURL(address);
  },
);

journey('What somebody was writing when the session ended is there again after the login', async ({ openClient, backend }) => {
  const page = await openClient({ user: 'region@marigold.example', path: 'menu/feeds' });
  const write = page.getByRole('button', { name: 'New post', exact: true });
  await write.click();
  await writeIn(page.frameLocator('zux-form-text-editor iframe').getByRole('textbox'), 'Balloons for everybody');
  const userId = await page.evaluate(() => JSON.parse(localStorage.getItem('session.userId')!) as string);
  const admin = await backend.signIn('admin@marigold.example');
  await call(page, admin, '/api/businesslogic/forceLogout', { params: { userIds: [userId] } });
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  await logIn(page, 'region@marigold.example');

  await page.getByText('in “New post” is not saved yet').waitFor();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.goto('/#/menu/feeds');
  await write.click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(page.locator('zux-card-feed', { hasText: 'Balloons for everybody' }).first()).toBeVisible();
  // The restored post is no longer kept.
  await page.reload();
  await write.click();
  await expect(page.locator('zux-ion-modal')).toBeVisible();
  await expect(page.getByText('in “New post” is not saved yet')).toHaveCount(0);
});

journey(
  'What was begun in one chat is there after the login, when the session ended at the next',
  async ({ openClient, backend }) => {
    const page = await openClient({ user: 'office@marigold.example', path: 'menu/chats' });
    const text = page.locator('app-chat-page').getByRole('textbox').first();
    const openTeam = async (name: string) => {
      await page.getByRole('tab', { name: 'Team' }).click();
      await page.locator('app-chat-lists .row:visible', { hasText: name }).first().click();
    };
    await openTeam("Men's shoes");
    await text.click();
    await typeKeys(text, 'The left one first');
    const userId = await page.evaluate(() => JSON.parse(localStorage.getItem('session.userId')!) as string);
    const admin = await backend.signIn('admin@marigold.example');
    await call(page, admin, '/api/businesslogic/forceLogout', { params: { userIds: [userId] } });
    await openTeam('Everybody');
    await expect(page.getByText('Your session has ended.')).toBeVisible();
    await logIn(page, 'office@marigold.example');

    await page.locator('zux-side-menu').getByRole('button', { name: 'Chats' }).first().click();
    await openTeam("Men's shoes");
    await expect(text).toHaveText('The left one first');
  },
);

journey(
  'An administrator who acts as somebody without access reads why, and is back in the own account',
  async ({ openClient, backend }) => {
    const admin = await backend.signIn('admin@marigold.example');
    const helper = await openClient();
    await invite(helper, admin, 'helper@marigold.example', 'first password');
    const params = { username: 'helper@marigold.example' };
    const { data } = await call<{ data: { token: string } }>(helper, admin, '/api/businesslogic/impersonate', { params });
    const page = await openClient({ path: `/login/${data.token}` });
    await expect(page.getByText('This person cannot open this app')).toBeVisible();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await writeIn(page.getByRole('textbox', { name: 'Password' }).last(), 'journey');
    await page.getByRole('button', { name: 'Continue', exact: true }).click();
    await expect(page).toHaveURL(/#\/menu/);
    expect(await page.evaluate(() => localStorage.getItem('session.user'))).toContain('admin@marigold.example');

    // Somebody who does not know that password gets in on this phone, too.
    const phone = await openClient({ path: `/login/${data.token}`, device: 'phone' });
    await expect(phone.getByText('This person cannot open this app')).toBeVisible();
    await phone.reload();
    await phone.getByRole('button', { name: 'OK', exact: true }).click();
    await phone.locator('zux-ion-modal').getByRole('button', { name: 'Close' }).click();
    await logIn(phone);
    await expect(phone).toHaveURL(/#\/menu/);
  },
);

journey('Who opens the login link of somebody else reads who is still in', async ({ openClient, backend }) => {
  const page = await openClient({ user: STORE });
  await expect(page).toHaveURL(/#\/menu/);
  const token = await backend.signIn('seller@marigold.example');
  await page.goto(`/?link#/login/${token}`);
  await expect(page.getByText('You are still logged in as')).toBeVisible();
  await page.getByRole('button', { name: 'Log out', exact: true }).click();
  await expect(passwordField(page)).toBeEditable();
});
