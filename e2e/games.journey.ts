/** Head office adds games to a form, and stores play them. */
import { blocksOf, openCreator, openSettings, paletteBlock } from './creator';
import { expect, journey, writeIn } from './journey';
import { formOf, openMission } from './missions';

const CAMPAIGN = 'Price labels, aisle 4';

journey('An author writes a game, and a store plays exactly that by keyboard', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await openCreator(page, CAMPAIGN);
  await paletteBlock(page, 'Sort words').first().getByRole('button').focus();
  await page.keyboard.press('Enter');
  await expect(blocksOf(page).locator('.block.open')).toContainText('Sort words');
  const settings = await openSettings(page);
  const write = (name: string, text: string, at = 0) =>
    writeIn(settings.getByRole('textbox', { name, exact: true }).nth(at), text);
  await write('Title', 'Cold or dry?');
  await write('On the left', 'Cold');
  await write('On the right', 'Dry');
  await write('Words on the left', 'Milk');
  await write('Words on the right', '<b>Rice</b>');
  const preview = page.locator('zux-form-creator .preview');
  await expect(preview.getByRole('button', { name: '<b>Rice</b>' })).toBeVisible();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('Mission saved')).toBeVisible();

  const store = await openClient({ user: 'seller@marigold.example', path: 'menu/missions' });
  await openMission(store, CAMPAIGN);
  const game = formOf(store).locator('zux-form-categorize-words');
  const word = game.getByRole('button', { name: 'Milk' });
  await word.focus();
  await store.keyboard.press('ArrowRight');
  await expect(game.getByRole('group', { name: 'Cold' }).getByRole('button')).toHaveAccessibleName('Milk, Cold');
  await game.getByRole('button', { name: '<b>Rice</b>' }).click();
  await expect(game.getByRole('group', { name: 'Dry' }).getByText('<b>Rice</b>')).toBeVisible();
});
