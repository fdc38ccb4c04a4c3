/** A store writes a post, its region approves it, and colleagues answer. */
import type { Page } from 'playwright';
import { expect, journey, typeKeys, writeIn } from './journey';

const dialogOf = (page: Page) => page.locator('zux-ion-modal').last();
const textOf = (page: Page) => page.frameLocator('zux-form-text-editor iframe').getByRole('textbox');

journey('A seller posts from her phone, and her region releases it', async ({ openClient }) => {
  const seller = await openClient({ user: 'seller@marigold.example', device: 'phone', path: 'menu/feeds' });
  const store = await openClient({ user: 'store@marigold.example', path: 'menu/feeds' });
  await seller.getByRole('button', { name: 'New post', exact: true }).tap();
  const form = dialogOf(seller);
  const text = textOf(seller);
  await text.tap();
  await form.getByRole('button', { name: 'Bold' }).tap();
  await typeKeys(text, 'Our window');
  await form.getByRole('button', { name: 'Bold' }).tap();
  await typeKeys(text, ' is up, thanks to @');
  const people = seller.locator('zux-ion-modal').last();
  await writeIn(people.locator('zux-grid input[placeholder=Search]'), 'store@marigold');
  await people.locator('.row.entry', { hasText: 'store@marigold.example' }).tap();
  await people.getByRole('button', { name: 'Done' }).tap();
  await expect(text.locator('zux-mention-tag')).toHaveCount(1);
  await form.getByRole('button', { name: 'Post', exact: true }).tap();
  await expect(seller.locator('zux-toast .message', { hasText: 'waits for its release' })).toBeVisible();

  const region = await openClient({ user: 'region@marigold.example', path: 'menu/managerhome' });
  await region.getByText('Posts to release').click();
  await region.locator('app-feeds-grid').getByText('Our window').first().click();
  const post = region.locator('app-feed-dialog-page');
  await expect(post.getByText('Our window')).toBeVisible();
  await post.getByRole('button', { name: 'Validate' }).click();
  await expect(post).toHaveCount(0);
  await expect(store.locator('zux-toast .message', { hasText: 'Margaux' }).first()).toBeVisible();
});

journey('Head office asks, a seller answers in French, and both see the result', async ({ openClient }) => {
  const office = await openClient({ user: 'office@marigold.example', path: 'menu/feeds' });
  await office.getByRole('button', { name: 'New post', exact: true }).click();
  const form = dialogOf(office);
  await writeIn(form.locator('[attr-name="f-pollTitle"] input'), 'Tea or coffee?');
  await writeIn(form.locator('[attr-name="f-pollQuestion1"] input'), 'Tea');
  await writeIn(form.locator('[attr-name="f-pollQuestion2"] input'), 'Coffee');
  await form.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(form).toHaveCount(0);
  const seller = await openClient({ user: 'seller@marigold.example', device: 'phone', path: 'menu/feeds' });
  const card = seller.locator('.posts zux-card-feed').first();
  await card.getByRole('button', { name: 'Answer' }).tap();
  await seller.getByText(/Tea$/).last().tap();
  await seller.getByRole('button', { name: 'Submit' }).tap();
  await seller.getByRole('button', { name: 'Yes', exact: true }).tap();
  await seller.locator('zux-alert').getByRole('button', { name: 'OK', exact: true }).tap();
  await expect(card.locator('.bars .own')).toContainText('100');
  await expect(office.locator('zux-toast .message', { hasText: 'answered your poll' })).toBeVisible();
  // The total number of votes leads back to her own answer.
  for (let times = 0; times < 2; times++) {
    await card.getByRole('button', { name: '1 vote' }).tap();
    await expect(seller.locator('zux-ion-modal').getByText('Tea', { exact: true })).toBeVisible();
    await seller
      .locator('zux-ion-modal')
      .getByRole('button', { name: /^(Close|Back)$/ })
      .first()
      .tap();
    await expect(seller.locator('zux-ion-modal')).toHaveCount(0);
  }

  const own = office.locator('zux-card-feed', { hasText: 'Tea or coffee?' }).first();
  await own.getByRole('button', { name: 'More' }).click();
  await office
    .getByRole('menuitem', { name: 'Edit' })
    .or(office.getByRole('button', { name: 'Edit' }))
    .first()
    .click();
  await writeIn(textOf(office), 'For the kitchen.');
  await form.getByRole('button', { name: 'Update', exact: true }).click();
  await expect(form).toHaveCount(0);
  await expect(office.locator('zux-card-feed', { hasText: 'For the kitchen.' })).toBeVisible();
  // Her list was loaded before the change, but the post that she opens must be up to date.
  await card.locator('h2').first().tap();
  await expect(seller.locator('app-feed-dialog-page').getByText('For the kitchen.')).toBeVisible();
});
