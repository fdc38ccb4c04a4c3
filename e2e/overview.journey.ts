import { expect, journey } from './journey';

journey(
  'Head office sees how the stores are doing, though one series fails, and what is behind a column',
  async ({ openClient }) => {
    let isDown = true;
    const page = await openClient({
      user: 'office@marigold.example',
      path: 'menu/webhome',
      calls: {
        '**/businesslogic/getHomeEmployeeEngagementData': (route) => (isDown ? route.fulfill({ status: 500 }) : route.fallback()),
      },
    });
    const work = page.locator('zux-home-chart-widget', { hasText: 'Store work' });
    await expect(work.locator('li', { hasText: 'Missions' })).toContainText(/[1-9]/);
    await expect(page.locator('app-recent-list', { hasText: 'Recent campaigns' }).locator('tbody tr')).toHaveCount(5);
    const failed = page.locator('.waiting', { hasText: 'Taking part' });
    isDown = false;
    await failed.getByText('Try again').click();
    await expect(page.locator('zux-home-chart-widget', { hasText: 'Taking part' })).toBeVisible();

    const total = work.locator('.total strong');
    const ofDays = await total.innerText();
    await work.getByRole('button', { name: 'Last 30 days' }).click();
    await page.getByText('Last 12 months').click();
    await expect(total).not.toHaveText(ofDays);
    const missions = work.locator('zux-chart path[fill="var(--royal)"]');
    // The highest bar. The legend has the same colour, but it is small.
    const tallest = await missions.evaluateAll((paths) => {
      const heights = paths.map((path) => path.getBoundingClientRect().height);
      return heights.indexOf(Math.max(...heights));
    });
    await missions.nth(tallest).click();
    await expect(page.getByText(/^Missions · /)).toBeVisible();
    await page.locator('app-grid-dialog-page').getByText('The closing round').first().click();
    await expect(page.locator('app-mission-results-page, zux-mission-results').first()).toBeVisible();
  },
);

journey('Head office finds what its tenant has put on the first page, in the own language', async ({ openClient, backend }) => {
  const tiles = [
    { _id: 'way', type: 'page', title: 'All stores', page: { name: 'locations' }, layout: 'layout6x3' },
    { _id: 'word', type: 'text', text: '<p>The window goes up today.</p>' },
  ];
  const page = await openClient({ edition: 'quelm', user: 'office@quill.example', path: 'menu/webhome' });
  const token = await backend.signIn('admin@quill.example');
  const ask = (method: string, path: string, body?: object) =>
    page.evaluate(
      async ([address, how, text, bearer]) => {
        const headers = { 'content-type': 'application/json', authorization: `Bearer ${bearer}` };
        return (await (await fetch(address, { method: how, body: text, headers })).json()) as { _id: string };
      },
      [`/api/${path}`, method, body && JSON.stringify(body), token] as const,
    );
  const app = await ask('POST', 'customapps', { title: 'Field book', isActive: true, pages: [{ _id: 'start', tiles }] });
  await page.reload();
  await expect(page.getByText('The window goes up today.')).toBeVisible();
  await page.getByRole('tab', { name: 'Overview' }).click();
  await expect(page.locator('zux-home-chart-widget', { hasText: 'Learning together' }).locator('zux-chart svg')).toBeVisible();

  await page.evaluate(() => (location.hash = '#/menu/profile'));
  const choose = async (button: string, language: string, save: string) => {
    await page.getByRole('button', { name: button, exact: true }).last().click();
    await page.getByText(language, { exact: true }).click();
    await page.getByRole('button', { name: save, exact: true }).last().click();
  };
  await choose('Language', 'Français', 'Save');
  await expect(page.getByRole('button', { name: 'Langue', exact: true }).last()).toBeVisible();
  await page.evaluate(() => (location.hash = '#/menu/webhome'));
  await page.getByRole('tab', { name: 'Vue d’ensemble' }).click();
  await expect(page.locator('zux-home-chart-widget', { hasText: 'Utilisateurs actifs' })).toContainText('30 derniers jours');
  await page.evaluate(() => (location.hash = '#/menu/profile'));
  await choose('Langue', 'English', 'Enregistrer');
  await expect(page.getByRole('button', { name: 'Language', exact: true }).last()).toBeVisible();
  await ask('DELETE', `customapps/${app._id}`);
});
