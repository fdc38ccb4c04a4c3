import { expect, journey, writeIn } from './journey';

const INSIGHTS = 'menu/dashboards';

journey('Head office reads what could sell better, publishes it and puts it away', async ({ openClient }) => {
  let release = (): void => undefined;
  const held = new Promise<void>((resolve) => (release = resolve));
  let isFirst = true;
  const page = await openClient({
    user: 'office@marigold.example',
    path: INSIGHTS,
    calls: {
      '**/getSalesAiSales': async (route) => {
        const isLate = isFirst;
        isFirst = false;
        // The chart of the first recommendation arrives only after the next one was opened.
        if (isLate) await held;
        await route.continue();
      },
    },
  });
  await page.getByText('Ready-made', { exact: true }).click();
  await page.getByText('Sales AI', { exact: true }).click();
  await page.locator('zux-widget-tab', { hasText: 'Possible gain in a year' }).click();

  const rowAt = (at: number) => page.locator(`salesai-page .ag-row[row-index="${at}"]`);
  const rule = page.locator('salesai-recommandation-page');
  const nameOf = async (row: number): Promise<string> => (await rowAt(row).locator('.both .title').textContent())!.trim();
  const storeOf = async (row: number): Promise<string> => (await rowAt(row).locator('.both small').textContent())!.trim();
  await rowAt(0).locator('.both').click();
  await expect(rule).toContainText(`but not in ${await storeOf(0)}`);
  const last = 5;
  await rowAt(last).locator('.both').click();
  await expect(rule).toContainText(`but not in ${await storeOf(last)}`);
  const first = rule.locator('app-kpi').first();
  await expect(first.getByRole('heading')).toHaveText(await nameOf(last));
  release();
  await expect(first.locator('zux-chart')).toContainText(await storeOf(last));

  // A store that sells the product better opens above the recommendation.
  const better = rule.locator('app-grid').getByRole('gridcell').first();
  const name = (await better.textContent())!.trim();
  await better.click();
  const store = page.locator('zux-ion-modal').last();
  await expect(store.getByRole('heading', { name }).first()).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.locator('zux-ion-modal')).toHaveCount(0);

  await rule.getByRole('button', { name: 'Publish' }).click();
  await expect(rule.getByText('Published')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(rule).toHaveCount(0);

  const gone = `${await nameOf(0)}${await storeOf(0)}`;
  await rowAt(0).getByRole('button', { name: 'More' }).click();
  await page.getByText('Delete', { exact: true }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(async () => `${await nameOf(0)}${await storeOf(0)}`).not.toBe(gone);

  await page.getByRole('button', { name: 'Publish all active rules' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Publish' }).click();
  await expect(page.getByRole('button', { name: 'Publish all active rules' })).toBeDisabled();
});

journey('Head office follows how two teams learn, and who is behind a column', async ({ openClient }) => {
  const page = await openClient({ edition: 'quelm', user: 'office@quill.example', path: INSIGHTS });
  await page.getByRole('button', { name: 'New dashboard' }).click();
  await page.getByText('You add the charts yourself').click();
  await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Learning');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  const add = async (kind: string): Promise<void> => {
    await page.getByRole('button', { name: 'Add a chart' }).first().click();
    await page.getByText(kind, { exact: true }).click();
    await page.getByRole('button', { name: 'Next' }).click();
    const form = page.locator('zux-ion-modal').last();
    for (const [picker, ...choices] of [
      ['Choose groups', 'London', 'South East'],
      ['Choose courses', 'Welcome to the store', 'Selling on a full Saturday'],
    ]) {
      await form.getByText(picker!).click();
      for (const choice of choices) await page.getByText(choice, { exact: true }).last().click();
      await page.keyboard.press('Escape');
      await expect(form.getByText(picker!)).toHaveCount(0);
    }
    await form.getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('zux-ion-modal')).toHaveCount(0);
  };
  await add('Progress in courses');
  await expect(page.locator('app-kpi').first()).toContainText(/\d %/);
  await add('People by progress');
  const chart = page.locator('app-kpi').nth(1);
  await expect(chart).toContainText('60% - 80%');
  // The first bar counts the people who have not begun.
  const box = (await chart.locator('zux-chart').boundingBox())!;
  await page.mouse.click(box.x + 0.13 * box.width, box.y + 0.85 * box.height);
  await expect(page.locator('zux-ion-modal').last().getByText('Seller').first()).toBeVisible();
});
