/** One dataset in all the ways to show a list. */
import type { Page } from 'playwright/test';
import { expect, journey, untilQuiet } from './journey';

const dragTo = async (page: Page, from: { x: number; y: number }, to: { x: number; y: number }) => {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 15 });
  await page.mouse.move(to.x + 2, to.y + 2, { steps: 3 });
  await page.mouse.up();
};

journey(
  'Works on stores show on a map, on a board and in a calendar, and what is moved there is kept',
  async ({ openClient }) => {
    const page = await openClient({ user: 'admin@marigold.example', path: 'menu/lists/works' });
    const showAs = async (display: string) => {
      await page.getByRole('button', { name: 'Change display' }).click();
      await page.getByText(display, { exact: true }).last().click();
    };
    await expect(page.locator('app-grid .row').nth(3)).toBeVisible();

    await showAs('Map');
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

    // What cannot be kept goes back, with a word.
    await untilQuiet(page);
    await page.route('**/api/custommodelinstances/*', (route) =>
      route.request().method() === 'PATCH' ? route.abort() : route.continue(),
    );
    await move();
    await expect(page.getByText('Something went wrong', { exact: true })).toBeVisible();
    await expect(column('Ordered').locator('.count')).toHaveText(String(ordered - 1));
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await page.unroute('**/api/custommodelinstances/*');

    await showAs('Calendar');
    const days = page.locator('zux-grid-calendar .ec-day');
    const entry = page.locator('zux-grid-calendar .ec-event').filter({ hasNotText: '+' }).first();
    await expect(entry).toBeVisible();
    await untilQuiet(page);
    const title = await entry.innerText();
    const place = (await entry.boundingBox())!;
    const movedEntry = page.waitForRequest((request) => request.method() === 'PATCH');
    // A week later.
    const week = (await days.nth(7).boundingBox())!.y - (await days.nth(0).boundingBox())!.y;
    await dragTo(page, { x: place.x + 20, y: place.y + 8 }, { x: place.x + 20, y: place.y + 8 + week });
    expect((await movedEntry).postDataJSON()).toHaveProperty('day');
    await expect(page.locator('zux-grid-calendar .ec-event').filter({ hasText: title }).first()).toBeVisible();
  },
);
