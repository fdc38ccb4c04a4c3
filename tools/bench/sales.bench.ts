/** Recommendations of the sales analysis: how soon their list is shown, and how soon the page of one of them. */
import type { Compare } from './compare';
import { openPage, slowDown } from './page';
import { signedIn } from './signed-in';

/** Milliseconds by which the test delays each answer. */
const DELAY = 1500;

/** Runs in the page: whether the recommendation's sentence and all charts on the screen are there. */
const STANDS = `(() => {
  const rule = document.querySelector('salesai-recommandation-page');
  const inside = (element, selector) => element?.shadowRoot?.querySelector(selector);
  const cards = [...(rule?.querySelectorAll('app-kpi') ?? [])].filter((card) => card.getBoundingClientRect().top < innerHeight);
  const chartOf = (card) => inside(inside(card.querySelector('zux-kpi-container'), 'zux-kpi'), 'zux-chart');
  return cards.length > 0 && inside(rule, 'zux-salesai-formula') !== null && cards.every((card) => inside(chartOf(card), '.chart svg'));
})()`;

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('sales', true);
  await tab.setViewportSize({ width: 1440, height: 900 });
  await compare('A list of 400 rules, against the plain table with the same rows', timed('rules'), timed('plain'), {
    atMost: 1.3,
  });
  await close();

  const client = await signedIn('office@marigold.example');
  let slowest = 0;
  const page = await client.open('menu/dashboards', async (page) => {
    await page.setViewportSize({ width: 1440, height: 900 });
    await page.route(/getSales(AiSales|AISalesComparison)/, async (route) => {
      const start = performance.now();
      await new Promise((resolve) => setTimeout(resolve, DELAY));
      await route.continue();
      await route.request().response();
      slowest = Math.max(slowest, performance.now() - start);
    });
  });
  await page.getByText('Ready-made', { exact: true }).click();
  await page.getByText('Sales AI', { exact: true }).click();
  await page.getByRole('tab', { name: 'Active rules' }).click();
  let row = 0;
  const open = async (): Promise<number> => {
    const next = page.locator(`salesai-page .ag-row[row-index="${row++ % 10}"]`).first();
    slowest = 0;
    // The time counts from the press of the mouse, without the time in which the test looks for the row.
    const pressed = page.evaluate(
      () =>
        new Promise<number>((resolve) =>
          addEventListener('pointerdown', () => resolve(Date.now()), { capture: true, once: true }),
        ),
    );
    await next.click();
    await page.waitForFunction(`(${STANDS})`);
    return Date.now() - (await pressed);
  };
  // Open one before measuring, so that the page's code has loaded.
  await open();
  await compare('All about a rule, against its slowest request', open, () => slowest, { atMost: 1.5, rounds: 5 });
  await slowDown(page);
  await compare('The same on a slow computer', open, () => slowest, { rounds: 5 });
  await client.close();
}
