/**
 * Working with the keyboard and a screen reader: the focus moves to where the user can go on, and the names of buttons and
 * fields say what they are.
 */
import type { Locator, Page } from 'playwright/test';
import { expect, journey, typeKeys } from './journey';

/** How many times to press Tab before giving up; nobody would press it so often. */
const MOST = 40;

async function tabTo(page: Page, target: Locator): Promise<void> {
  await expect(target.first()).toBeVisible();
  for (let pressed = 0; pressed < MOST; pressed++) {
    if (await target.evaluateAll((elements) => elements.some((element) => element.matches(':focus')))) return;
    await page.keyboard.press('Tab');
  }
  await expect(target, 'Tab does not lead there').toBeFocused({ timeout: 1000 });
}

journey('A campaign is opened, a mission judged and a card moved by keys and names alone', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/campaigns' });
  const press = (key: string) => page.keyboard.press(key);

  await tabTo(page, page.getByRole('textbox', { name: 'Search' }));
  await typeKeys(page, 'Winter window');
  await expect(page.getByRole('gridcell', { name: 'Winter window display' })).toBeVisible();
  await expect(page.getByRole('gridcell', { name: 'Price labels, aisle 4' })).toHaveCount(0);
  await tabTo(page, page.getByRole('columnheader', { name: /Title$/ }));
  await press('ArrowDown');
  await press('Control+ArrowRight');
  await press('Enter');
  await expect(page.getByRole('menuitem', { name: 'Pause' })).toBeVisible();
  await press('Escape');
  await press('ArrowLeft');
  await press('Enter');
  await expect(page.getByRole('heading', { name: 'Winter window display' })).toBeFocused();

  await tabTo(page, page.getByRole('tab', { name: 'Summary' }));
  await press('ArrowRight');
  await press('Enter');
  const toJudge = page.getByRole('button', { name: /To be validated$/ });
  await expect(toJudge).toHaveText(/^\s*[1-9]/);
  const count = parseInt((await toJudge.textContent()) ?? '');
  await tabTo(page, toJudge);
  await press('Enter');
  await expect(toJudge).toBeFocused();
  await tabTo(page, page.getByRole('columnheader', { name: /Store$/ }));
  await press('ArrowDown');
  await press('Enter');
  await tabTo(page, page.getByRole('button', { name: 'Validate', exact: true }));
  await press('Enter');
  await tabTo(page, page.getByRole('button', { name: 'Save', exact: true }));
  await press('Enter');
  await expect(page.getByRole('button', { name: `${count - 1} To be validated` })).toBeVisible();

  await page.evaluate(() => (location.hash = '#/menu/kanban'));
  await tabTo(page, page.getByRole('row', { name: 'Window of the season' }));
  await press('Enter');
  const card = page.getByRole('group', { name: 'Brief the Saturday teams' });
  await tabTo(page, card);
  await press('ArrowRight');
  await expect(page.getByRole('region', { name: 'In progress' }).and(page.locator(':has(:focus)'))).toBeVisible();
  await expect(page.getByRole('status').filter({ hasText: /^In progress, \d of 5$/ })).toHaveCount(1);

  // The button is switched off while it saves.
  await page.evaluate(() => (location.hash = '#/menu/profile'));
  await tabTo(page, page.getByRole('button', { name: 'Settings' }));
  await press('Enter');
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await tabTo(page, save);
  await press('Enter');
  await expect(page.locator('zux-toast').getByText('Your settings are saved')).toBeVisible();
  await expect(save).toBeFocused();

  await page.evaluate(() => (location.hash = '#/menu/feeds'));
  await tabTo(page, page.getByRole('button', { name: 'New post' }));
  await press('Enter');
  await tabTo(page, page.getByRole('button', { name: /^Photos/ }));
  await press('Shift+Tab');
  await typeKeys(page, 'The keys have moved.');
  await expect(page.frameLocator('.jodit-wysiwyg_iframe').getByRole('textbox')).toHaveText('The keys have moved.');
});
