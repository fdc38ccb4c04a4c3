/** Head office builds a course, and a learner takes it. */
import type { Page } from 'playwright';
import { coursePackage } from '../backend/testing/package-files';
import { expect, journey, untilTold, writeIn } from './journey';

const OFFICE = { edition: 'quelm', user: 'office@quill.example', path: 'menu/coursesmanager' } as const;
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const field = (page: Page, name: string) => page.locator(`[attr-name="f-${name}"]`);
const rows = (page: Page) => page.locator('zux-section-list .item');
const creator = (page: Page) => page.locator('app-form-creator');
const closeCreator = async (page: Page): Promise<void> => {
  await creator(page).getByRole('button', { name: 'Close', exact: true }).click();
  await expect(creator(page)).toHaveCount(0);
};

/** A page of a course package. It tries to read the user's session, and reports what it has found. */
const PAGE = `<h1>Ways out</h1><button onclick="finish()">I know them</button><script>
  const api = parent.API;
  api.LMSInitialize('');
  let found = 'nothing';
  try { found = top.localStorage.length + document.cookie; } catch { }
  document.querySelector('h1').textContent += ': ' + found;
  function finish() {
    api.LMSSetValue('cmi.core.score.raw', '85');
    api.LMSSetValue('cmi.core.lesson_status', 'passed');
    api.LMSFinish('');
  }
</script>`;

journey(
  'Head office builds a course with a package made elsewhere, and a seller who scans its code takes it',
  async ({ openClient }) => {
    const page = await openClient(OFFICE);
    await press(page, 'New course');
    await writeIn(field(page, 'title').locator('input'), 'Safe in the store');
    await page.getByRole('tab', { name: 'Settings' }).click();
    await field(page, 'isActive').getByRole('switch').click();
    await press(page, 'Save');
    await press(page, 'New section');
    await writeIn(field(page, 'name').locator('input'), 'To begin with');
    await press(page, 'Save');
    await expect(page.getByRole('heading', { name: 'To begin with' })).toBeVisible();

    await press(page, 'New lesson');
    await writeIn(field(page, 'title').locator('input'), 'Fire');
    await field(page, 'lessonType').click();
    await page.getByText('Course package', { exact: true }).click();
    const choose = async (buffer: Uint8Array): Promise<void> => {
      const choosing = page.waitForEvent('filechooser');
      await field(page, 'package').getByRole('button').first().click();
      await (await choosing).setFiles({ name: 'fire.zip', mimeType: 'application/zip', buffer: Buffer.from(buffer) });
    };
    await choose(coursePackage('Fire', { Out: PAGE }));
    await press(page, 'Save');
    await expect(creator(page)).toBeVisible();
    await closeCreator(page);

    await press(page, 'New lesson');
    await field(page, 'existinglesson').click();
    await writeIn(page.getByPlaceholder('Search').last(), 'Which pen');
    await page.getByText('Which pen?', { exact: true }).click();
    await press(page, 'Save');
    await expect(creator(page).getByText('Which paper suits a fountain pen?').first()).toBeVisible();
    await closeCreator(page);
    await expect(rows(page)).toHaveCount(2);

    await rows(page).first().locator('.draggable').focus();
    await page.keyboard.press('ArrowDown');
    await expect(rows(page).first().getByText('Copy: Which pen?')).toBeVisible();
    await page.reload();
    await expect(rows(page)).toHaveCount(2);
    await expect(rows(page).first().getByText('Copy: Which pen?')).toBeVisible();
    const planId = new URL(page.url().replace('/#', '')).searchParams.get('planId');

    const seller = await openClient({ edition: 'quelm', user: 'seller@quill.example', path: 'menu/courses' });
    await expect(seller.locator('zux-card-course-row').first()).toBeVisible();
    await seller.goto(`/?device=web&mode=plan&id=${planId}`);
    await seller.getByRole('tab', { name: 'Lessons' }).click();
    const lesson = seller.locator('course-detail-page zux-card-lesson, course-page zux-card-lesson').filter({ hasText: 'Fire' }).first(); // prettier-ignore
    await lesson.click();
    await press(seller, 'Start');
    await press(seller, 'Open');
    const played = seller.frameLocator('zux-form-iframe-dialog iframe').frameLocator('iframe');
    await expect(played.getByRole('heading')).toHaveText('Ways out: nothing');
    await played.getByRole('button', { name: 'I know them' }).click();
    await expect(seller.getByText('Last score : 85 %')).toBeVisible();
    await press(seller, 'Submit');
    await expect(seller.getByText('You have passed')).toBeVisible();
  },
);

journey('A course is copied with its lessons, put away and brought back', async ({ openClient }) => {
  const page = await openClient(OFFICE);
  const menuOf = async (title: string, action: string): Promise<void> => {
    const row = page.getByRole('row').filter({ has: page.getByText(title, { exact: true }) });
    await row.first().getByRole('button').last().click();
    await page.getByText(action, { exact: true }).last().click();
  };
  await expect(page.getByText('Reading aloud', { exact: true })).toBeVisible();
  await menuOf('Reading aloud', 'Duplicate');
  await page.getByText('Copy: Reading aloud', { exact: true }).click();
  await expect(rows(page)).toHaveCount(5);
  await page.getByText('Course manager', { exact: true }).last().click();
  await expect(page.getByText('Copy: Reading aloud', { exact: true })).toBeVisible();
  await menuOf('Copy: Reading aloud', 'Archive');
  await press(page, 'Yes');
  await expect(page.getByText('Copy: Reading aloud', { exact: true })).toHaveCount(0);
  await page.getByRole('tab', { name: 'Archived' }).click();
  await menuOf('Copy: Reading aloud', 'Bring back');
  await press(page, 'Yes');
  await expect(page.getByText('Copy: Reading aloud', { exact: true })).toHaveCount(0);
  await page.getByRole('tab', { name: 'All', exact: true }).click();
  await expect(page.getByText('Copy: Reading aloud', { exact: true })).toBeVisible();
});

journey('A lesson becomes a template, and one of a new course begins with it', async ({ openClient }) => {
  const page = await openClient(OFFICE);
  await page.getByText('Gift wrapping in ninety seconds', { exact: true }).click();
  const lesson = rows(page).filter({ hasText: 'Paper and ribbon' });
  await expect(lesson).toContainText('% passed');
  await lesson.getByRole('button', { name: 'More' }).click();
  const save = page.getByText('Save as template', { exact: true }).last();
  await untilTold(page, 'Saved. New lessons can begin with it.', () => save.click());
  await page.getByText('Course manager', { exact: true }).last().click();

  await press(page, 'New course');
  await writeIn(field(page, 'title').locator('input'), 'For the brave');
  await page.getByRole('tab', { name: 'Settings' }).click();
  await field(page, 'competency.title').click();
  await writeIn(page.getByPlaceholder('Search or add').last(), 'Courage');
  await page.getByText('Add “Courage”').last().click();
  await press(page, 'Save');
  await expect(page.locator('zux-detail-bar')).toContainText('Courage');
  await press(page, 'New section');
  await writeIn(field(page, 'name').locator('input'), 'To begin with');
  await press(page, 'Save');
  await press(page, 'New lesson');
  await field(page, 'lessontemplate').click();
  await page.getByText('Paper and ribbon', { exact: true }).last().click();
  await press(page, 'Save');
  await expect(creator(page).getByText('How long is the paper?').first()).toBeVisible();
});
