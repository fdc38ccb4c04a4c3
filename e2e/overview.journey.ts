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
    await work.getByRole('button', { name: 'Sort' }).click();
    await page.getByText('Last 12 months').click();
    await expect(total).not.toHaveText(ofDays);
    const missions = work.locator('zux-chart path[fill="var(--royal)"]');
    // The legend has the same colour.
    const tallest = await missions.evaluateAll((paths) => {
      const heights = paths.map((path) => path.getBoundingClientRect().height);
      return heights.indexOf(Math.max(...heights));
    });
    await missions.nth(tallest).click();
    await expect(page.getByText(/^Missions · /)).toBeVisible();
    await expect(page.locator('zux-grid .entry').first()).toBeVisible();
  },
);
