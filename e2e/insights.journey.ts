import { expect, journey, untilQuiet } from './journey';

journey('A store manager sees how the store is doing, also without a network', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example' });
  await page.getByRole('button', { name: 'More' }).last().tap();
  await page.getByText('Insights', { exact: true }).last().tap();
  const store = page.locator('my-store-page');
  const score = store.locator('zux-healthscore');
  await expect(score).toContainText('Network');
  for (const part of ['Visits', 'Operations', 'Stock']) await expect(score).toContainText(part);
  await score.getByRole('button', { name: 'Show details' }).tap();
  const details = page.locator('zux-healthscore-dialog');
  await details.getByRole('tab', { name: '90 days' }).first().tap();
  await expect(details.locator('zux-chart svg').first()).toBeVisible();
  await details.getByRole('button', { name: 'Close' }).tap();

  await store.getByRole('tab', { name: 'Dates' }).tap();
  await expect(score).toContainText('dealt with');
  await expect(score).toContainText('Fresh food');
  await store.getByRole('button', { name: 'Overview' }).tap();
  await store.getByRole('button', { name: 'Fresh food' }).tap();
  await store.getByRole('button', { name: 'In per cent' }).tap();
  await expect(store.locator('app-kpi zux-chart svg').first()).toBeVisible();

  await store.getByRole('tab', { name: 'Performance' }).tap();
  const sales = store.locator('app-kpi', { hasText: 'Sales' });
  await expect(sales.locator('zux-chart svg')).toBeVisible();
  const leaveAndReturn = async () => {
    await page.evaluate(() => (location.hash = '#/menu/notes'));
    await expect(store).toHaveCount(0);
    await page.evaluate(() => (location.hash = '#/menu/mystore'));
  };
  await leaveAndReturn();
  await untilQuiet(page);
  await page.context().setOffline(true);
  await expect(page.getByText('You are offline')).toBeVisible();
  await leaveAndReturn();
  await expect(sales.locator('zux-chart svg')).toBeVisible();
  await store.getByRole('tab', { name: 'Overview' }).tap();
  await expect(score).toContainText('Network');
});

journey('A regional manager sees why a store does well, and opens the audit behind it', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example', path: 'menu/locations' });
  const store = page.locator('location-detail-page');
  await page.locator('locations-page').getByText('Lyon Part-Dieu').click();
  await store.getByRole('tab', { name: 'Insights' }).click();
  await expect(store.getByText(/Rated \d+ out of 100/)).toBeVisible();
  const audit = store.locator('app-kpi', { hasText: 'Store audit - Quality' });
  await audit.scrollIntoViewIfNeeded();
  const columns = audit.locator('zux-chart svg').first();
  await expect(columns).toBeVisible();
  await audit.locator('zux-chart').evaluate((chart) => {
    const { config } = chart as HTMLElement & { config: { series: { data: object[] }[] } };
    const [point] = config.series[0]!.data.filter((one) => (one as { y: number | null }).y !== null);
    chart.dispatchEvent(new CustomEvent('chartClick', { detail: point, bubbles: true, composed: true }));
  });
  await expect(page.locator('mission-results-page')).toBeVisible();
});
