/** The same dataset in all views of a list. */
import type { Locator, Page } from 'playwright/test';
import { fingerOn } from './finger';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet, writeIn } from './journey';

const dragTo = async (page: Page, from: { x: number; y: number }, to: { x: number; y: number }) => {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 15 });
  await page.mouse.move(to.x + 2, to.y + 2, { steps: 3 });
  await page.mouse.up();
};

/** Opens the whole list of a tile that shows its first rows. */
async function openWorks(page: Page): Promise<Locator> {
  await page.locator('app-tiles app-grid', { hasText: 'Open works' }).getByText('Open works').click();
  const list = page.locator('zux-ion-modal').last();
  await expect(list.locator('app-grid .row').nth(3)).toBeVisible();
  return list;
}

/** How far below a place in a month the same day of the next week is. Weeks with more entries are higher. */
async function weekBelow(days: Locator, { x, y }: { x: number; y: number }): Promise<number> {
  const boxes = await days.evaluateAll((all) => all.map((day) => day.getBoundingClientRect().toJSON() as DOMRect));
  const at = boxes.findIndex(({ left, right, top, bottom }) => x >= left && x < right && y >= top && y < bottom);
  return boxes[at + 7].top - boxes[at].top;
}

journey(
  'Works on stores show on a map, on a board and in a calendar, and what is moved there is kept',
  async ({ openClient }) => {
    const page = await openClient({ user: 'region@marigold.example', path: 'menu/webhome' });
    const list = await openWorks(page);
    const showAs = async (display: string) => {
      await list.getByRole('button', { name: 'Change display' }).click();
      await page.getByText(display, { exact: true }).last().click();
    };
    const shown = () =>
      list.locator('app-grid zux-grid').evaluate((list: HTMLElement & { items?: unknown[] }) => list.items?.length);
    await writeIn(list.getByRole('textbox', { name: 'Search' }), "baker's");
    await expect.poll(shown).toBeLessThan(20);

    // The map has no field for that search, and shows all.
    await showAs('Map');
    await expect.poll(shown).toBeGreaterThan(100);
    const places = page.locator('zux-grid-map .place');
    await places.nth(2).click();
    await expect(places.nth(2)).toHaveClass(/chosen/);

    await showAs('Board');
    const column = (title: string) => page.locator('zux-kanban section', { has: page.getByRole('heading', { name: title }) });
    const count = async (title: string) => Number(await column(title).locator('.count').textContent());
    const card = column('Ordered').locator('.item-container').first();
    await expect(card).toBeVisible();
    const [ordered, begun] = [await count('Ordered'), await count('Under way')];
    const placeOf = async (locator: typeof card) => {
      const { x, y } = (await locator.boundingBox())!;
      return { x: x + 60, y: y + 20 };
    };
    const move = async () =>
      dragTo(page, await placeOf(card), await placeOf(column('Under way').locator('.item-container').first()));
    const saved = page.waitForResponse((response) => response.request().method() === 'PATCH');
    await move();
    await expect(column('Under way').locator('.count')).toHaveText(String(begun + 1));
    expect((await saved).ok()).toBe(true);

    // When a move cannot be saved, the card goes back and a message says why.
    await untilQuiet(page);
    await page.route('**/api/custommodelinstances/*', (route) =>
      route.request().method() === 'PATCH' ? route.abort() : route.continue(),
    );
    await move();
    await expect(page.getByText('Something went wrong', { exact: true })).toBeVisible();
    await expect(column('Ordered').locator('.count')).toHaveText(String(ordered - 1));
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await page.unroute('**/api/custommodelinstances/*');

    const asked = await count('Asked for');
    await showAs('Calendar');
    const days = page.locator('zux-grid-calendar .ec-day');
    const entry = page.locator('zux-grid-calendar .ec-event').filter({ hasNotText: '+' }).first();
    await expect(entry).toBeVisible();
    await untilQuiet(page);
    const title = await entry.innerText();
    const place = (await entry.boundingBox())!;
    const movedEntry = page.waitForRequest((request) => request.method() === 'PATCH');
    const week = await weekBelow(days, place);
    await dragTo(page, { x: place.x + 20, y: place.y + 8 }, { x: place.x + 20, y: place.y + 8 + week });
    expect((await movedEntry).postDataJSON()).toHaveProperty('date_and_time');
    await expect(page.locator('zux-grid-calendar .ec-event').filter({ hasText: title }).first()).toBeVisible();

    // The board also shows the records that are on no day of the calendar's month.
    await showAs('Board');
    await expect.poll(() => count('Asked for')).toBe(asked);
  },
);

journey('A finger moves cards and entries on the phone, also without a network', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await page.getByRole('button', { name: 'My store' }).tap();
  const list = await openWorks(page);
  const { drag } = await fingerOn(page);
  const saved = () => page.waitForRequest((request) => request.method() === 'PATCH' && request.url().includes('/custommodel'));
  /** Changes to the next view of the list. */
  const change = () => list.getByRole('button', { name: 'Change display' }).tap();
  await change();
  await expect(page.locator('zux-grid-map .place').first()).toBeVisible();

  await change();
  const column = (title: string) => page.locator('zux-kanban section', { has: page.getByRole('heading', { name: title }) });
  const card = column('Asked for').locator('.item-container').nth(1);
  await expect(card).toBeVisible();
  const asked = Number(await column('Asked for').locator('.count').textContent());
  const from = (await card.boundingBox())!;
  const movedCard = saved();
  // Drag downwards, which would otherwise pull the page to refresh it.
  await drag({ x: from.x + 80, y: from.y + 30 }, { x: 370, y: from.y + 150 });
  expect((await movedCard).postDataJSON()).toHaveProperty('choice_of_one');
  await expect(column('Asked for').locator('.count')).toHaveText(String(asked - 1));

  await change();
  const calendar = page.locator('zux-grid-calendar');
  const entries = calendar.locator('.ec-event').filter({ hasNotText: '+' });
  await expect(entries.first()).toBeVisible();
  await untilQuiet(page);
  /** Drags the first entry to the same day of the next week. */
  const moveOn = async () => {
    const place = (await entries.first().boundingBox())!;
    const [x, y] = [place.x + 15, place.y + 8];
    await drag({ x, y }, { x, y: y + (await weekBelow(calendar.locator('.ec-day'), place)) });
  };
  const movedEntry = saved();
  await moveOn();
  expect((await movedEntry).postDataJSON()).toHaveProperty('date_and_time');

  await untilQuiet(page);
  await cutNetwork(page);
  await expect(page.getByText('You are offline')).toBeVisible();
  await moveOn();
  await expect(page.getByText('1 entry will be sent')).toBeVisible();
  const sent = saved();
  await restoreNetwork(page);
  expect((await sent).postDataJSON()).toHaveProperty('date_and_time');

  const title = calendar.locator('.ec-button.ec-days');
  const month = await title.textContent();
  await title.tap();
  await calendar.locator('zux-calendar').getByRole('button', { name: 'Next' }).tap();
  await calendar.locator('zux-calendar').getByText('15', { exact: true }).tap();
  await expect(calendar.locator('zux-calendar')).toHaveCount(0);
  await expect(title).not.toHaveText(month!);
});
