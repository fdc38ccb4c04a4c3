import type { Locator, Page } from 'playwright';
import { expect, journey } from './journey';

const cardsOf = (page: Page, column: string): Locator => page.getByRole('region', { name: column }).locator('.item-container');

async function drag(page: Page, card: Locator, column: Locator): Promise<void> {
  const [from, to] = [await card.boundingBox(), await column.locator('.cards').boundingBox()];
  await page.mouse.move(from!.x + 20, from!.y + 12);
  await page.mouse.down();
  await page.mouse.move(to!.x + 60, to!.y + 20, { steps: 15 });
  await page.mouse.move(to!.x + 62, to!.y + 22, { steps: 3 });
  await page.mouse.up();
}

/** Answers the button that saves it. */
async function newColumn(page: Page, title: string): Promise<Locator> {
  await page.getByRole('button', { name: 'Add column' }).click();
  const dialog = page.locator('zux-ion-modal');
  await dialog.locator('input').first().fill(title);
  return dialog.getByRole('button', { name: 'Save' });
}

journey('Two people work on one board, and a lost connection loses nothing', async ({ openClient }) => {
  const [manager, store] = await Promise.all(['region', 'store'].map((name) => openClient({ user: `${name}@marigold.example` })));
  for (const page of [manager!, store!]) {
    await page.waitForURL(/menu/);
    await page.goto(`${page.url().split('#')[0]}#/menu/kanban`);
    await page.getByText('Window of the season').click();
    await expect(cardsOf(page, 'To do')).toHaveCount(6);
  }
  const title = 'Brief the Saturday teams';
  await drag(manager!, cardsOf(manager!, 'To do').filter({ hasText: title }), manager!.getByRole('region', { name: 'To check' }));
  await expect(cardsOf(store!, 'To check').filter({ hasText: title })).toBeVisible();

  const columns = [await newColumn(manager!, 'From the region'), await newColumn(store!, 'From the store')];
  await Promise.all(columns.map((save) => save.click()));
  for (const page of [manager!, store!]) {
    for (const name of ['From the region', 'From the store']) await expect(page.getByRole('region', { name })).toBeVisible();
  }

  await store!.context().setOffline(true);
  await (await newColumn(manager!, 'Waiting')).click();
  await expect(manager!.getByRole('region', { name: 'Waiting' })).toBeVisible();
  await store!.context().setOffline(false);
  await expect(store!.getByRole('region', { name: 'Waiting' })).toBeVisible({ timeout: 20_000 });

  await manager!.reload();
  await manager!.getByText('Window of the season').click();
  await expect(cardsOf(manager!, 'To check').filter({ hasText: title })).toBeVisible();
  await expect(manager!.getByRole('region', { name: 'Waiting' })).toBeVisible();
});

journey('A new board is filled, shared, and put in order', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/kanban`);
  const dialog = page.locator('zux-ion-modal');
  await page.getByRole('button', { name: 'New board' }).click();
  await dialog.locator('input').first().fill('Move to the new store');
  await dialog.getByRole('button', { name: 'Save' }).click();
  const add = async (column: string, title: string) => {
    await page.getByRole('region', { name: column }).getByRole('button', { name: 'Add' }).click();
    await dialog.locator('input').first().fill(title);
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(cardsOf(page, column).filter({ hasText: title })).toBeVisible();
  };
  await add('To do', 'Pack the shelves');
  await add('In progress', 'Find a van');

  await page.getByText('Invite people').click();
  await dialog.locator('input').first().fill('Mercier');
  await dialog.locator('zux-entity', { hasText: 'seller@marigold.example' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toHaveCount(0);
  const guest = await openClient({ user: 'seller@marigold.example', device: 'phone' });
  await guest.waitForURL(/menu/);
  await guest.goto(`${guest.url().split('#')[0]}#/menu/kanban`);
  await guest.getByText('Move to the new store').tap();
  await expect(cardsOf(guest, 'To do').filter({ hasText: 'Pack the shelves' })).toBeVisible();

  // A column that goes leaves its cards in the backlog.
  await page.getByRole('region', { name: 'In progress' }).getByRole('button', { name: 'More' }).first().click();
  await page.getByText('Delete', { exact: true }).click();
  await expect(page.getByRole('region', { name: 'In progress' })).toHaveCount(0);
  await page.getByRole('tab', { name: 'Backlog' }).click();
  await page.getByText('Find a van').click();
  await expect(dialog.locator('input').first()).toHaveValue('Find a van');
});
