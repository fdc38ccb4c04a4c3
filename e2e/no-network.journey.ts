/** Without a network, no page may claim that there is nothing. Each page fills as soon as the network is back. */
import type { Page } from 'playwright/test';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet } from './journey';

const web = ['webhome', 'campaigns', 'dataset', 'photos', 'missions', 'requests', 'managerhome', 'analyticswaitlist', 'waitlist'];
const webMore = ['liveshopping', 'feeds', 'documentsedit', 'kanban', 'dashboards', 'locations', 'users'];
const learning = [
  'coursesmanager',
  'courses',
  'incentives',
  'questions/collaboration',
  'questions/wiki',
  'battles',
  'leaderboard',
];
const phone = ['home', 'calendar', 'feeds', 'chats', 'activity', 'documents', 'contacts', 'notes', 'inventory', 'more'];

/** What pages say when they know that a list, a ranking or a store is empty. */
const UNTRUE = [
  /\b(No|Nobody|Nothing) [^|.]*\b(yet|here|for now)\b/,
  /There (is|are) no (?!network)[^|.]*\b(yet|here)\b/,
  /Nothing new|Nothing to do|Nothing found|Nothing stands|\b0 battles\b|Something went wrong/,
];

const walks = [
  { edition: 'tolvarin', device: 'web', user: 'admin@marigold.example', pages: [...web, ...webMore], last: 'Bayonne Halles' },
  { edition: 'quelm', device: 'web', user: 'admin@quill.example', pages: [...learning, 'users'], last: 'Ashworth' },
  { edition: 'tolvarin', device: 'phone', user: 'store@marigold.example', pages: [...phone, 'contacts'], last: 'Arnoux' },
  {
    edition: 'quelm',
    device: 'phone',
    user: 'seller@quill.example',
    pages: [...phone, ...learning.slice(1), 'contacts'],
    last: 'Ashdown',
  },
] as const;

for (const { edition, device, user, pages, last } of walks) {
  journey(`Without a network no page of the menu says that there is nothing: ${edition}, ${device}`, async ({ openClient }) => {
    journey.slow();
    const page = await openClient({ edition, device, user, hasWorker: true });
    for (const path of pages) await visit(page, path);
    await untilQuiet(page);

    // After a restart the client only knows what the device has stored.
    await cutNetwork(page);
    await page.goto(`/?device=${device}`);
    await expect(page.getByText('You are offline')).toBeVisible();
    let needNetwork = 0;
    for (const path of pages) {
      await visit(page, path);
      const text = await textOf(page);
      if (text.includes('None of this is on your device')) needNetwork++;
      for (const untrue of UNTRUE) expect.soft(text, path).not.toMatch(untrue);
    }
    expect(needNetwork).toBeGreaterThan(3);
    await restoreNetwork(page);
    await expect(page.getByText(last).first()).toBeVisible();
  });
}

async function visit(page: Page, path: string): Promise<void> {
  await page.evaluate((to) => (location.hash = `#/menu/${to}`), path);
  // Wait until the lists of the page have got their answers.
  await page.waitForTimeout(1500);
}

/** All visible texts of the page, also within shadow roots. */
const textOf = (page: Page): Promise<string> =>
  page.evaluate(() => {
    const read = (node: Node): string[] => {
      if (node instanceof Text) return [node.data.trim()];
      if (node instanceof HTMLSlotElement && node.assignedNodes().length) return node.assignedNodes().flatMap(read);
      // Elements with `display: contents` count as invisible, but their children are shown.
      const isSeen = (element: Element): boolean =>
        element.checkVisibility({ visibilityProperty: true }) || getComputedStyle(element).display === 'contents';
      if (node instanceof Element && (node.matches('style, script') || !isSeen(node))) return [];
      return [...((node as Element).shadowRoot ?? node).childNodes].flatMap(read);
    };
    return read(document.body).filter(Boolean).join(' | ');
  });

journey('A campaign that did not open without a network opens when somebody comes back for it', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/campaigns', hasWorker: true });
  const open = async (title: string) => {
    await page.getByRole('button', { name: 'Campaigns', exact: true }).first().click();
    await page.getByText(title, { exact: true }).first().click();
    await expect(page.locator('campaign-page zux-breadcrumbs').getByText(title)).toBeVisible();
  };
  const edit = async () => {
    await page.locator('campaign-page').getByRole('button', { name: 'More', exact: true }).first().click();
    await page.getByText('Edit', { exact: true }).click();
  };
  const edited = page.locator('campaign-editor-page zux-breadcrumbs');
  await open('Price labels, aisle 4');
  await edit();
  await expect(edited).toContainText('Price labels, aisle 4');
  await open('Winter window display');
  await cutNetwork(page);
  await edit();
  await page.getByRole('button', { name: 'OK' }).click();
  await restoreNetwork(page);
  await open('Winter window display');
  await edit();
  await expect(edited).toContainText('Winter window display');
});
