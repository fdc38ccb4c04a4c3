/** Colleagues look at each other's profiles, and customers see what a store does. */
import { expect, journey } from './journey';
import { onThisMachine } from './offline';

journey('A seller sees who a colleague is and what he does, and the same of herself', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/leaderboard' });
  await page.locator('zux-podium .center .name').tap();
  const profile = page.locator('user-detail-page');
  await expect(profile.getByRole('button', { name: 'Chat' })).toBeVisible();
  await profile.getByRole('tab', { name: 'Store work' }).tap();
  await expect(profile.getByRole('heading', { name: 'Store work' })).toBeVisible();
  await profile.getByRole('tab', { name: 'Learn' }).tap();
  await expect(profile.locator('zux-kpi-card')).toContainText('course');
  await profile.getByRole('button', { name: 'Close' }).tap();
  await expect(profile).toBeHidden();

  await page.evaluate(() => (location.hash = '#/menu/profile'));
  await page.getByRole('tab', { name: 'Learn' }).tap();
  await expect(page.locator('app-profile-page').getByRole('heading', { name: /Skills - 3/ })).toBeVisible();

  // Users can see their own access role, but not change it.
  await page.getByRole('button', { name: 'Change your picture' }).tap();
  const role = page.locator('.field-placeholder', { hasText: 'Access role' });
  await expect(role).toContainText('Seller');
  await role.getByText('Seller').tap();
  await expect(page.getByText('Administrator')).toBeHidden();
});

journey('A store shows its code; a customer reads what is checked there, and opens a result', async ({ openClient, browser }) => {
  const store = await openClient({ user: 'store@marigold.example', path: 'menu/mystore' });
  const shortened = store.waitForResponse((answer) => answer.request().method() === 'POST' && answer.url().endsWith('rebrandly'));
  await store.locator('my-store-page').getByRole('button', { name: 'Code for visitors' }).click();
  await expect(store.locator('zux-alert img, zux-alert canvas, zux-alert svg').first()).toBeVisible();
  const { shortUrl } = (await (await shortened).json()) as { shortUrl: string };

  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, locale: 'en' });
  const visitor = await context.newPage();
  await visitor.goto(shortUrl);
  const history = visitor.locator('app-missions-viewer-external');
  await expect(history.getByText('Welcome, and look closely')).toBeVisible();
  await expect(history.getByRole('heading', { name: 'What we check' })).toBeVisible();
  await history
    .getByRole('button', { name: /cold-chain check/ })
    .first()
    .tap();
  await expect(visitor.locator('mission-results-page')).toBeVisible();
});

journey(
  'Whoever goes on to the next colleague stays there, however late the one before comes',
  async ({ openClient, backend }) => {
    const [edition, user] = ['quelm', 'admin@quill.example'] as const;
    const headers = { Authorization: `Bearer ${await backend.signIn(user)}` };
    const filter = encodeURIComponent(
      JSON.stringify({ where: { username: { inq: ['seller@quill.example', 'region@quill.example'] } } }),
    );
    const answer = await fetch(`${onThisMachine(backend.addressOf(edition))}/api/user?filter=${filter}`, { headers });
    const [slow, next] = (await answer.json()) as { _id: string; firstName: string; lastName: string }[];
    // The client must load nothing ahead here: what a worker fetches could not be held back by the test.
    const page = await openClient({ edition, user, path: 'menu/leaderboard', isBusy: true });
    await expect(page.locator('zux-podium')).toBeVisible();
    let release!: () => void;
    const released = new Promise<void>((resolve) => (release = resolve));
    await page.route(`**/api/user/${slow!._id}?*`, async (route) => {
      await released;
      await route.continue();
    });
    const open = (id: string) => page.evaluate((to) => (location.hash = `#/menu/user/${to}`), id);
    const asked = page.waitForRequest(`**/api/user/${slow!._id}?*`);
    await open(slow!._id);
    await asked;
    await open(next!._id);
    const profile = page.locator('user-page');
    await expect(profile.getByRole('heading', { name: next!.lastName }).first()).toBeVisible();
    const late = page.waitForResponse(`**/api/user/${slow!._id}?*`);
    release();
    await (await late).finished();
    await profile.getByRole('tab', { name: 'Learn' }).click();
    await expect(profile.getByRole('heading', { name: 'Account' })).toBeHidden();
    await expect(profile.getByRole('heading', { name: next!.lastName }).first()).toBeVisible();
  },
);
