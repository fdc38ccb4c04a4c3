/** Colleagues ask and answer questions and mark the right answer; head office writes the wiki. */
import { expect, journey, writeIn } from './journey';

const edition = 'quelm';

journey('A seller asks, her manager answers and marks it, and she keeps the answer', async ({ openClient }) => {
  const title = 'Where does the big ladder live?';
  const seller = await openClient({ edition, user: 'seller@quill.example', device: 'phone', path: 'menu/questions' });
  await seller.getByRole('button', { name: 'Ask a question' }).tap();
  const form = seller.locator('zux-ion-modal');
  await writeIn(form.locator('[attr-name="f-title"] input'), title);
  await form.getByRole('button', { name: 'Save' }).tap();
  const card = seller.locator('zux-card-feed').filter({ hasText: title });
  await expect(card).toContainText('Be the first to answer');

  const region = await openClient({ edition, user: 'region@quill.example', path: 'menu/questions/collaboration' });
  await region.getByText(title).first().click();
  const page = region.locator('question-detail-page');
  await writeIn(page.getByRole('textbox', { name: 'Write an answer' }), 'Behind the curtain.');
  await page.getByRole('button', { name: 'Post' }).click();
  const answer = page.locator('app-grid .row').filter({ hasText: 'Behind the curtain.' });
  await answer.getByRole('button', { name: 'More' }).click();
  await region.getByText('Mark as the right answer').click();
  await expect(region.locator('zux-card-feed').filter({ hasText: title }).filter({ hasText: 'View the answer' })).toBeVisible();

  // She gets a notification, and a tap on her question shows the answer.
  await seller.getByText('answered your question').first().waitFor();
  await card.getByText(title).tap();
  const read = seller.locator('question-detail-page');
  await expect(read.getByText('Behind the curtain.')).toBeVisible();
  await read.locator('zux-card-feed').getByRole('button', { name: 'Bookmark' }).tap();
  await writeIn(read.getByRole('textbox', { name: 'Write an answer' }), 'Found it, thank you!');
  await read.getByRole('button', { name: 'Post' }).tap();
  await expect(page.getByText('Behind the curtain.')).toBeVisible();
});

journey(
  'Head office writes an article and its second version, and narrows the questions by group and hashtag',
  async ({ openClient }) => {
    const office = await openClient({ edition, user: 'office@quill.example', path: 'menu/questions/wiki' });
    await office.getByRole('button', { name: 'New article' }).click();
    const form = office.locator('zux-ion-modal');
    await writeIn(form.locator('[attr-name="f-title"] input'), 'The ladder');
    const text = form.frameLocator('[attr-name="f-description"] iframe').getByRole('textbox');
    await text.fill('x'.repeat(5000));
    await form.getByRole('button', { name: 'Save' }).click();
    await office.getByText('Too long to translate').waitFor();
    await office.getByRole('button', { name: 'OK', exact: true }).click();
    await writeIn(text, 'It lives behind the curtain.');
    await form.getByRole('button', { name: 'Save' }).click();
    const card = office.locator('zux-card-feed').filter({ hasText: 'The ladder' });
    await card.getByRole('button', { name: 'More' }).click();
    await office.getByText('Edit', { exact: true }).click();
    await writeIn(text, 'It lives in the cellar.');
    await form.getByRole('button', { name: 'Update' }).click();
    await card.click();
    await expect(office.locator('question-detail-page').getByText('It lives in the cellar.')).toBeVisible();

    await office.getByText('Questions', { exact: true }).first().click();
    const menu = office.locator('app-filter-menu');
    await menu.getByText('gifts').click();
    const list = office.locator('.middle zux-card-feed');
    await expect(list.filter({ hasText: '#till' })).toHaveCount(1);
    await menu.getByText('till').click();
    await expect(list).toHaveCount(1);
    await expect(office.getByText('The ladder')).toHaveCount(0);
  },
);
