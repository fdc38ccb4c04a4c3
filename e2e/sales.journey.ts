import { expect, journey } from './journey';

const INSIGHTS = 'menu/dashboards';

journey('Head office reads what could sell better, publishes it and puts it away', async ({ openClient }) => {
  let release = (): void => undefined;
  const held = new Promise<void>((resolve) => (release = resolve));
  let slow: string | undefined;
  const page = await openClient({
    ...{ user: 'office@marigold.example', path: INSIGHTS },
    calls: {
      '**/getSalesAiSales': async (route) => {
        // Those of the first rule come when the next one is open.
        const sales = JSON.stringify(route.request().postDataJSON());
        slow ??= sales;
        if (sales === slow) await held;
        await route.continue();
      },
    },
  });
  await page.getByText('Ready-made', { exact: true }).click();
  await page.getByText('Sales AI', { exact: true }).click();
  await page.locator('zux-widget-tab', { hasText: 'Possible gain in a year' }).click();

  const rows = page.locator('salesai-page .ag-center-cols-container .ag-row');
  const rule = page.locator('salesai-recommandation-page');
  const nameOf = async (row: number): Promise<string> => (await rows.nth(row).locator('.both .title').textContent())!.trim();
  const storeOf = async (row: number): Promise<string> => (await rows.nth(row).locator('.both small').textContent())!.trim();
  await rows.nth(0).click();
  await expect(rule).toContainText(`but not in ${await storeOf(0)}`);
  const last = 5;
  await rows.nth(last).click();
  await expect(rule).toContainText(`but not in ${await storeOf(last)}`);
  const first = rule.locator('app-kpi').first();
  await expect(first.getByRole('heading')).toHaveText(await nameOf(last));
  release();
  await expect(first.locator('zux-chart')).toContainText(await storeOf(last));

  await rule.getByRole('button', { name: 'Publish' }).click();
  await expect(rule.getByText('Published')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(rule).toHaveCount(0);

  const gone = `${await nameOf(0)}${await storeOf(0)}`;
  await page.locator('salesai-page .ag-pinned-right-cols-container .ag-row').first().getByRole('button').click();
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
  await page.getByRole('textbox', { name: 'Title' }).fill('Learning');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  const add = async (kind: string): Promise<void> => {
    await page.getByRole('button', { name: 'Add a chart' }).first().click();
    await page.getByText(kind, { exact: true }).click();
    await page.getByRole('button', { name: 'Next' }).click();
    const form = page.locator('zux-ion-modal').last();
    for (const picker of ['Choose groups', 'Choose courses']) {
      await form.getByText(picker).click();
      const choices = page.getByRole('option');
      await choices.nth(0).click();
      await choices.nth(1).click();
      await page.keyboard.press('Escape');
    }
    await form.getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('zux-ion-modal')).toHaveCount(0);
  };
  await add('Progress in courses');
  await expect(page.locator('app-kpi').first()).toContainText(/\d %/);
  await add('People by progress');
  const chart = page.locator('app-kpi').nth(1);
  await expect(chart).toContainText('80% - 100%');
});
