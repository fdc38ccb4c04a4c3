/**
 * Pages must be usable for people who see badly or not at all: the checker axe opens each page in both themes and must find
 * no serious fault.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from 'playwright/test';
import { type ClientOptions, expect, journey } from './journey';

declare const axe: typeof import('axe-core');

/** Its answer is dropped. */
const AXE = `${readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')};0`;

const OFFICE =
  'webhome campaigns missions requests dataset photos locations documentsedit calendar scheduler kanban dashboards activity contacts notes profile feeds questions coursesmanager users chats analyticswaitlist liveshopping incentives';
const STORE =
  'home missions requests locations documents calendar kanban activity contacts inventory more profile mystore feeds questions service courses leaderboard battles analytics waitlist incentives';

const VISITS: [ClientOptions & { user: string }, pages: string][] = [
  [{ user: 'office@marigold.example' }, OFFICE],
  [{ user: 'store@marigold.example', device: 'phone' }, STORE],
  [{ user: 'office@quill.example', edition: 'quelm' }, 'webhome activity documentsedit calendar profile courses catalog'],
];

/** The faults of the page as it is now, each with the element that has it. */
const findFaults = (page: Page, rules?: string[]): Promise<string[]> =>
  page.evaluate(async (only) => {
    const { violations } = await axe.run(document, {
      resultTypes: ['violations'],
      ...(only ? { runOnly: { type: 'rule', values: only } } : {}),
    });
    return violations
      .filter(({ impact }) => impact !== 'minor')
      .flatMap(({ id, nodes }) =>
        nodes
          // The calendar library names its own elements, which cannot be changed here.
          .filter(({ html }) => !/class="ec[ -]/.test(html))
          .slice(0, 3)
          .map(({ html, any }) => `${id}: ${html.slice(0, 160)} ${any[0]?.message ?? ''}`),
      );
  }, rules);

/** The filled buttons on the screen. There should be one at most: it shows what to do next. */
const findRivals = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const found: string[] = [];
    const look = (root: ParentNode): void => {
      for (const element of root.querySelectorAll('*')) {
        if (element.shadowRoot) look(element.shadowRoot);
        if (!element.matches('zux-button[fill=solid][color=app-color]:not([shape=circular], [disabled])')) continue;
        const { x, y, width, height } = element.getBoundingClientRect();
        if (width && x >= 0 && x < innerWidth && y >= 0 && y + height <= innerHeight && element.checkVisibility())
          found.push(element.textContent?.trim() ?? '');
      }
    };
    look(document);
    return found.length > 1 ? [`${found.length} filled buttons: ${found.join(', ')}`] : [];
  });

const setDark = (page: Page, isDark: boolean) =>
  page.evaluate((on) => document.documentElement.classList.toggle('dark-theme', on), isDark);

for (const [options, pages] of VISITS) {
  journey(`${options.user} can read and use each page in both themes`, async ({ openClient }) => {
    const names = pages.split(' ');
    const page = await openClient({ ...options, path: `menu/${names[0]}` });
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.evaluate(AXE);
    const faults: Record<string, string[]> = {};
    const shown = page.locator('main > :not(router-outlet, zux-loader)').first();
    for (const name of names) {
      await expect(shown).toBeVisible();
      if (name !== names[0]) {
        const former = await shown.elementHandle();
        await page.evaluate((path) => (location.hash = `#/menu/${path}`), name);
        await expect.poll(() => former?.evaluate((element) => element.isConnected)).toBeFalsy();
        await expect(shown).toBeVisible();
      }
      await expect(page.locator('main .placeholders, main zux-loader:visible')).toHaveCount(0);
      const found = [...(await findFaults(page)), ...(await findRivals(page))];
      const titles = await page.getByRole('heading', { level: 1 }).allTextContents();
      if (titles.length !== 1) found.push(`${titles.length} first headings: ${titles.join(', ')}`);
      await setDark(page, true);
      found.push(...(await findFaults(page, ['color-contrast'])).map((fault) => `dark ${fault}`));
      await setDark(page, false);
      if (found.length) faults[name] = found;
    }
    expect(faults).toEqual({});
  });
}

journey('What the lists of head office open can be read by everybody, too', async ({ openClient }) => {
  const faults: Record<string, string[]> = {};
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/profile' });
  await expect(page.locator('main zux-avatar').first()).toBeVisible();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.evaluate(AXE);
  for (const name of ['dashboards', 'incentives', 'questions', 'chats', 'requests']) {
    await page.evaluate((path) => (location.hash = `#/menu/${path}`), name);
    await page.locator('main zux-entity:visible, main .ag-row .cell.main:visible').first().click();
    await page.waitForLoadState('networkidle');
    await expect(page.getByRole('heading', { level: 1 }).first()).toBeVisible();
    await setDark(page, true);
    const found = await findFaults(page);
    await setDark(page, false);
    if (found.length) faults[name] = found;
  }
  expect(faults).toEqual({});
});

journey('Each list and view of the console, and an app being built, can be read by everybody', async ({ openClient }) => {
  const faults: Record<string, string[]> = {};
  const page = await openClient({ user: 'admin@marigold.example' });
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.evaluate(AXE);
  await page.locator('zux-side-menu button.account').first().click();
  await page.getByText('Configuration', { exact: true }).click();
  const list = page.locator('app-configuration-page');
  const look = async (name: string): Promise<void> => {
    await page.waitForLoadState('networkidle');
    const found = await findFaults(page);
    await setDark(page, true);
    found.push(...(await findFaults(page, ['color-contrast'])).map((fault) => `dark ${fault}`));
    await setDark(page, false);
    if (found.length) faults[name] = found;
  };
  for (const name of ['Users', 'Groups', 'Companies', 'Company', 'Database', 'Jobs', 'App creator']) {
    await list.locator('zux-side-menu').getByText(name, { exact: true }).click();
    await look(name);
  }
  await page.locator('app-customapps-page app-grid').getByText('My store').click();
  const creator = page.locator('app-creator-page');
  await expect(creator).toBeVisible();
  for (const view of ['Settings', 'Data', 'Forms', 'All pages', 'Layout']) {
    await creator.getByRole('button', { name: view, exact: true }).click();
    await look(`${view} of an app`);
  }
  await creator
    .getByRole('button', { name: /^Actions: / })
    .first()
    .click();
  await expect(page.locator('zux-draw-flow')).toBeVisible();
  await look('Steps behind a tile');
  expect(faults).toEqual({});
});
