import type { Locator, Page } from 'playwright';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet, writeIn } from './journey';

const cardsOf = (page: Page, column: string): Locator => page.getByRole('region', { name: column }).locator('.item-container');

async function drag(page: Page, card: Locator, column: Locator): Promise<void> {
  const [from, to] = [await card.boundingBox(), await column.locator('.cards').boundingBox()];
  await page.mouse.move(from!.x + 20, from!.y + 12);
  await page.mouse.down();
  await page.mouse.move(to!.x + 60, to!.y + 20, { steps: 15 });
  await page.mouse.move(to!.x + 62, to!.y + 22, { steps: 3 });
  await page.mouse.up();
}

/** Fills in the form of a new column. Answers the button that saves it. */
async function newColumn(page: Page, title: string): Promise<Locator> {
  await page.getByRole('button', { name: 'Add column' }).dblclick();
  const dialog = page.locator('zux-ion-modal');
  await writeIn(dialog.locator('input').first(), title);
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

  await untilQuiet(store!);
  await cutNetwork(store!);
  const done = (page: Page) => cardsOf(page, 'To do').filter({ hasText: 'Timer for the evening lights' });
  await done(store!).hover();
  await done(store!).getByRole('button', { name: 'Finish' }).click();
  await expect(done(store!)).toHaveCount(0);
  await (await newColumn(manager!, 'Waiting')).click();
  await expect(manager!.getByRole('region', { name: 'Waiting' })).toBeVisible();
  await restoreNetwork(store!);
  await expect(store!.getByRole('region', { name: 'Waiting' })).toBeVisible({ timeout: 20_000 });
  await expect(store!.getByText(/entr(y|ies) (will be|is not|are not) sent/)).toHaveCount(0);
  await expect(done(store!)).toHaveCount(0);

  await manager!.reload();
  await manager!.getByText('Window of the season').click();
  await expect(cardsOf(manager!, 'To check').filter({ hasText: title })).toBeVisible();
  await expect(manager!.getByRole('region', { name: 'Waiting' })).toBeVisible();
  await expect(done(manager!)).toHaveCount(0);
});

journey('A new board is filled, shared, and put in order', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/kanban`);
  const dialog = page.locator('zux-ion-modal');
  await page.getByRole('button', { name: 'New board' }).click();
  await writeIn(dialog.locator('input').first(), 'Move to the new store');
  await dialog.getByRole('button', { name: 'Save' }).click();
  const add = async (column: string, title: string) => {
    await page.getByRole('region', { name: column }).getByRole('button', { name: 'Add' }).click();
    await writeIn(dialog.locator('input').first(), title);
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(cardsOf(page, column).filter({ hasText: title })).toBeVisible();
  };
  await add('To do', 'Pack the shelves');
  await add('In progress', 'Find a van');

  await page.getByText('Invite people').click();
  await writeIn(dialog.locator('input').first(), "D'Angelo");
  await dialog.locator('zux-entity', { hasText: 'seller@marigold.example' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toHaveCount(0);
  await add('To do', 'Count the boxes');
  const guest = await openClient({ user: 'seller@marigold.example', device: 'phone' });
  await guest.waitForURL(/menu/);
  await guest.goto(`${guest.url().split('#')[0]}#/menu/kanban`);
  await guest.getByText('Move to the new store').tap();
  for (const title of ['Pack the shelves', 'Count the boxes']) {
    await expect(cardsOf(guest, 'To do').filter({ hasText: title })).toBeVisible();
  }

  // The cards of a deleted column move to the backlog.
  await page.getByRole('region', { name: 'In progress' }).getByRole('button', { name: 'More' }).first().click();
  await page.getByText('Delete', { exact: true }).click();
  await expect(page.getByRole('region', { name: 'In progress' })).toHaveCount(0);
  await page.getByRole('tab', { name: 'Backlog' }).click();
  await page.getByText('Find a van').click();
  await expect(dialog.locator('input').first()).toHaveValue('Find a van');
});

journey('A board stands by an answer of its cards, and whoever wrote them finishes them another day', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example', path: 'menu/kanban' });
  const dialog = page.locator('zux-ion-modal');
  await page.getByRole('button', { name: 'New board' }).click();
  await writeIn(dialog.locator('input').first(), 'Refits');
  await dialog.getByRole('switch', { name: 'Design the cards first' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  // Columns can be added as long as the cards have no question whose answers could give the columns.
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Add column' })).toBeVisible();
  await page.getByRole('button', { name: 'More' }).first().click();
  await page.getByText('Design', { exact: true }).click();
  await page.getByRole('button', { name: 'Add: Yes or no' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
  await page.getByRole('button', { name: 'Close', exact: true }).click();

  await page.getByRole('region', { name: 'No', exact: true }).getByRole('button', { name: 'Add' }).click();
  await writeIn(dialog.locator('input').first(), 'Lyon');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(cardsOf(page, 'No').filter({ hasText: 'Lyon' })).toBeVisible();

  await page.reload();
  await page.getByText('Refits').click();
  const card = cardsOf(page, 'No').filter({ hasText: 'Lyon' });
  await card.hover();
  await card.getByRole('button', { name: 'Finish' }).click();
  await expect(card).toHaveCount(0);

  // An archived board leaves the list, and people who may restore it find it among the archived boards.
  const more = async (tag: string, action: string) => {
    await page.locator(tag).getByRole('button', { name: 'More' }).first().click();
    await page.getByText(action, { exact: true }).last().click();
  };
  await more('app-kanban-page', 'Results');
  // Elsewhere, a card is only read, and leads to its board.
  await page.locator('campaign-page').getByRole('tab', { name: 'History' }).click();
  await page.getByRole('row', { name: 'Lyon' }).click();
  const read = page.locator('mission-results-page');
  await expect(read.getByRole('heading', { name: 'Lyon' })).toBeVisible();
  await read.getByRole('button', { name: 'Open the board' }).click();
  await expect(page.getByRole('region', { name: 'No', exact: true })).toBeVisible();
  await more('app-kanban-page', 'Results');
  await more('campaign-page', 'Archive');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Window of the season')).toBeVisible();
  await expect(page.getByText('Refits')).toHaveCount(0);
  await more('app-kanban-page', 'Archived boards');
  await dialog.getByText('Refits').click();
  await dialog.getByRole('button', { name: 'Take out of the archive' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(dialog).toHaveCount(0);
  await expect(page.getByText('Refits')).toBeVisible();
});

journey(
  'Whoever made a board designs its cards, and a card that somebody edits is only read by all others',
  async ({ openClient }) => {
    const open = async (name: string): Promise<Page> => {
      const page = await openClient({ user: `${name}@marigold.example` });
      await page.waitForURL(/menu/);
      await page.goto(`${page.url().split('#')[0]}#/menu/kanban`);
      await page.getByText('Window of the season').click();
      await expect(cardsOf(page, 'To do').first()).toBeVisible();
      return page;
    };
    const manager = await open('region');
    await manager.getByRole('button', { name: 'More', exact: true }).first().click();
    await manager.getByText('Design', { exact: true }).click();
    const blocks = manager.locator('zux-form-creator .sortable-container');
    await expect(blocks).toHaveCount(4);
    const block = manager.locator('zux-form-creator-field-selector .category-block-selection').filter({ hasText: 'Yes or no' });
    const [from, to] = [await block.boundingBox(), await blocks.first().boundingBox()];
    await manager.mouse.move(from!.x + 40, from!.y + 12);
    await manager.mouse.down();
    await manager.mouse.move(to!.x + 60, to!.y + 8, { steps: 15 });
    await manager.mouse.move(to!.x + 62, to!.y + 10, { steps: 3 });
    await manager.mouse.up();
    await expect(blocks).toHaveCount(5);
    const slot = await blocks.locator('.block.open .content > div > slot').getAttribute('name');
    await writeIn(
      manager.locator(`zux-form-creator > [slot="${slot}"]`).getByRole('textbox', { name: 'Title' }),
      'Is it urgent?',
    );
    await manager.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(manager.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
    await manager.getByRole('button', { name: 'Close', exact: true }).click();
    // The new question is offered as the one whose answers give the columns.
    await expect(manager.locator('.kanban-column-field')).toBeVisible();

    const title = 'Thank the teams with a breakfast';
    const dialogOf = (page: Page) => page.locator('zux-ion-modal');
    await cardsOf(manager, 'To do').filter({ hasText: title }).click();
    await expect(dialogOf(manager).getByText('Is it urgent?')).toBeVisible();
    const store = await open('store');
    const card = cardsOf(store, 'To do').filter({ hasText: title });
    await card.click();
    await expect(dialogOf(store).getByText('Assigned to')).toBeVisible();
    await expect(dialogOf(store).getByRole('button', { name: 'Save' })).toHaveCount(0);
    await dialogOf(store).getByRole('button', { name: 'Close' }).click();
    await expect(dialogOf(store)).toHaveCount(0);
    await dialogOf(manager).getByRole('button', { name: 'Close' }).click();
    await expect(dialogOf(manager)).toHaveCount(0);
    await card.click();
    await expect(dialogOf(store).getByRole('button', { name: 'Save' })).toBeVisible();
  },
);
