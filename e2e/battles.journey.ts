/** Colleagues play against each other for points, and see who leads. */
import type { Page } from 'playwright';
import { expect, journey, writeIn } from './journey';

const SELLER = { edition: 'quelm', user: 'seller@quill.example' } as const;
const MANAGER = { edition: 'quelm', user: 'store@quill.example', device: 'phone' } as const;
/** The countdown before a battle takes three seconds, and longer on a busy machine. */
const PATIENCE = { timeout: 30_000 };

const pointsOf = (page: Page) => page.locator('zux-battle-user-stats dd').first();
const STAKE = 20;
const firstOption = (page: Page) => page.locator('lesson-form-page .page.shown').getByRole('option').first();

/** Clicks "View" in a notification. It is shown for a few seconds only, so call this before it comes. */
const openMessage = (page: Page) => page.locator('zux-toast').getByText('View').click({ timeout: 0 });

/** Gives the first answer to each question. */
async function play(page: Page): Promise<void> {
  const next = page.locator('lesson-form-page').getByRole('button', { name: /^(Next|Submit)$/ });
  const result = page.locator('battle-result-page');
  while (!(await result.isVisible())) {
    await firstOption(page).click(PATIENCE);
    await next.click();
    await expect(next.and(page.locator('[disabled]')).or(result)).toBeVisible(PATIENCE);
  }
}

journey(
  'A seller challenges the store manager, who accepts on the phone and gives up; the points move',
  async ({ openClient }) => {
    const manager = await openClient({ ...MANAGER, path: 'menu/courses' });
    await expect(manager.getByRole('tab', { name: 'Discover' })).toBeVisible();
    await manager.getByRole('tab', { name: 'Battles' }).tap();
    await manager.getByRole('tab', { name: 'History' }).tap();
    await expect(manager.locator('zux-card-battle-history').first()).toBeVisible();
    const seller = await openClient({ ...SELLER, path: 'menu/battles' });
    // How many points the seller has depends on the weekdays of the past battles in the demo data.
    await expect(pointsOf(seller)).toHaveText(/^[1-9]\d+$/);
    const points = Number(await pointsOf(seller).textContent());

    await seller.getByRole('button', { name: 'New battle' }).click();
    await seller.getByText('Battle', { exact: true }).last().click();
    await seller.getByText('Choose a person').click();
    await writeIn(seller.getByPlaceholder('Search').last(), 'Aisha Turner');
    await seller.getByRole('gridcell', { name: 'Aisha Turner Bloomsbury' }).click();
    await seller.getByText('Choose an entry').click();
    await seller.getByRole('option', { name: 'Fresh until the last day' }).click();
    await writeIn(seller.getByRole('spinbutton'), `${STAKE}`);
    await seller.getByRole('button', { name: 'Challenge' }).click();
    const challenged = openMessage(manager);
    await play(seller);
    await expect(seller.getByText('Now it is the turn of Aisha.')).toBeVisible();
    await seller.locator('battle-result-page').getByRole('button', { name: 'Close' }).click();
    await expect(pointsOf(seller)).toHaveText(`${points - STAKE}`);

    // The notification leads to the challenge, even if the list of battles is open already.
    await challenged;
    const challenge = manager.locator('zux-card-battle').filter({ hasText: 'Freddie Evans' }).first();
    await challenge.getByRole('button', { name: 'Accept' }).tap();
    await manager.getByRole('button', { name: 'Yes' }).tap();
    await expect(firstOption(manager)).toBeVisible(PATIENCE);
    await manager.locator('lesson-form-page').getByRole('button', { name: 'Close' }).tap();
    const won = openMessage(seller);
    await manager.getByRole('button', { name: 'Give up' }).tap();
    await expect(manager.getByText('20 points go to Freddie.')).toBeVisible();

    await won;
    await expect(pointsOf(seller)).toHaveText(`${points + STAKE}`);
    // In a narrow window battles are cards.
    await seller.locator('zux-card-battle, zux-card-battle-history').filter({ hasText: 'Aisha' }).first().click();
    await expect(seller.getByText('20 points from Aisha are yours.')).toBeVisible();
  },
);

journey('Who leads opens with courses and skills; more points are where quizzes were not perfect', async ({ openClient }) => {
  const page = await openClient({ ...SELLER, device: 'phone', path: 'menu/leaderboard' });
  const podium = page.locator('zux-podium');
  const best = await podium.locator('.center .name').textContent();
  await page.getByRole('tab', { name: 'Store' }).tap();
  await expect(page.getByText('Freddie Evans')).toBeVisible();
  await page.getByRole('tab', { name: 'All together' }).tap();
  await podium.getByText(best ?? '').tap();
  const profile = page.locator('user-detail-page');
  await profile.getByRole('tab', { name: 'Learn' }).tap();
  await expect(profile.locator('zux-user-detail').getByRole('heading', { name: 'Courses' })).toBeVisible();
  await expect(profile.getByRole('heading', { name: /Skills - \d/ })).toBeVisible();
  await profile.getByRole('button', { name: 'Close' }).tap();
  await expect(profile).toHaveCount(0);

  await page.getByRole('button', { name: 'Get more points' }).tap();
  await page.locator('get-more-points-page zux-card-lesson').first().tap();
  await expect(page.locator('lesson-detail-page').getByRole('button', { name: /Start|Try again/ })).toBeVisible();
});
