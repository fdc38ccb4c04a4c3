/** What people come for every day: their missions, with and without a network. */
import type { Page, Route } from 'playwright';
import { expect, journey } from './journey';
import { onThisMachine } from './offline';

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const TITLE = 'Winter window display';
const AUDIT = 'Shelf share: coffee';
const SHARED = 'New collection briefing';
const POLL = 'Which plants for the spring shelf?';
const formOf = (page: Page) => page.locator('mission-form-page');
const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

async function openMission(page: Page, title = TITLE): Promise<void> {
  await page.getByText(title, { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  await expect(formOf(page).locator('zux-form-dynamic')).toBeVisible();
}

async function takePhoto(page: Page): Promise<void> {
  await formOf(page)
    .getByRole('button', { name: /Add photo/ })
    .click();
  const camera = page.waitForEvent('filechooser');
  await page.getByText('Take a photo').click();
  await (await camera).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: PICTURE });
  await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
}

async function answerWindow(page: Page): Promise<void> {
  const form = formOf(page);
  await form.getByRole('button', { name: 'Start' }).click();
  await form.getByRole('option', { name: 'Partly' }).click();
  await takePhoto(page);
  await form.getByRole('button', { name: 'Next' }).click();
  await form.getByRole('textbox', { name: 'Comment' }).fill('The garland is missing');
}

async function submit(page: Page): Promise<void> {
  await formOf(page).getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
}

journey('A seller begins a mission, goes on with it later, sends it, and finds it in the history', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openMission(page);
  await answerWindow(page);
  await formOf(page).getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(formOf(page)).toHaveCount(0);

  // Where it was left.
  await openMission(page);
  await expect(formOf(page).getByRole('textbox', { name: 'Comment' })).toHaveValue('The garland is missing');
  await formOf(page).getByRole('button', { name: '1. The window' }).click();
  await expect(formOf(page).getByRole('option', { name: 'Partly', selected: true })).toBeVisible();
  await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
  await formOf(page).getByRole('button', { name: 'Next' }).click();
  await submit(page);
  await expect(page.getByText('Your answers have been sent')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(formOf(page)).toHaveCount(0);
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
});

journey(
  'A day without a network: what is booked, finished and asked for arrives once, also after a restart',
  async ({ openClient }) => {
    let areFormsHere = false;
    const supply = async (route: Route) => {
      const address = route.request().url();
      if (!decodeURIComponent(address).includes('"_id":{"inq"')) return route.continue();
      await route.fulfill({ response: await route.fetch({ url: onThisMachine(address) }) });
      areFormsHere = true;
    };
    const calls = { '**/api/missiondescriptions*': supply };
    const page = await openClient({ device: 'phone', user: 'seller@marigold.example', calls });
    page.setDefaultTimeout(10000);
    await expect.poll(() => areFormsHere).toBe(true);
    await network(page, 'none');

    await openMission(page);
    await answerWindow(page);
    await submit(page);
    await openMission(page, POLL);
    await formOf(page).getByRole('option', { name: 'Basil' }).click();
    await submit(page);
    await page.getByText('Missions', { exact: true }).click();
    await openMission(page, AUDIT);
    await takePhoto(page);
    await submit(page);
    const list = page.locator('zux-ion-modal').last();
    await expect(list.getByText('Not sent yet')).toHaveCount(2);
    await expect(list.getByText(AUDIT, { exact: true })).toHaveCount(1);
    await list.getByRole('button', { name: 'Close' }).click();
    await page.getByRole('button', { name: 'Create' }).click();
    await page.getByText('Ask another team for something').click();
    await page.getByText('Repair request').click();
    await formOf(page).getByRole('option', { name: 'Outside' }).click();
    await takePhoto(page);
    await formOf(page).getByRole('option', { name: 'Yes' }).click();
    await submit(page);
    await expect(page.getByText('4 entries will be sent')).toBeVisible();

    const sent: string[] = [];
    page.on('request', (request) => {
      const name = request.url().split('/').at(-1)!;
      if (['missionBook', 'missionFinish', 'missionSaveServiceData'].includes(name)) sent.push(name);
    });
    await page.reload();
    await expect(page.getByText('4 entries will be sent')).toBeVisible();
    await network(page, 'wifi');
    await expect(page.getByText('4 entries will be sent')).toHaveCount(0);
    await expect
      .poll(() => sent.sort().join(' '))
      .toBe('missionBook missionBook missionFinish missionFinish missionFinish missionSaveServiceData');
    for (const title of [TITLE, POLL]) await expect(page.getByText(title, { exact: true })).toHaveCount(0);
  },
);

journey('Two people fill in one mission at once, and both parts survive', async ({ openClient }) => {
  const open = async (user: string): Promise<Page> => {
    const page = await openClient({ device: 'phone', user, path: 'menu/missions' });
    await openMission(page, SHARED);
    return page;
  };
  const [leader, colleague] = [await open('store@marigold.example'), await open('seller@marigold.example')];
  const form = { leader: formOf(leader), colleague: formOf(colleague) };
  await form.leader.getByRole('button', { name: 'Start' }).click();
  await form.leader.getByRole('spinbutton').fill('6');
  // Whoever helps has the pages that are for them.
  await expect(form.colleague.getByText('How many of the team were there?')).toHaveCount(0);
  await form.colleague.getByRole('textbox', { name: 'What did the team ask?' }).fill('Where do the coats hang?');
  await form.colleague.getByRole('option', { name: 'Not yet' }).click();
  await submit(colleague);
  await expect(form.colleague).toHaveCount(0);

  await form.leader.getByRole('button', { name: 'Next' }).click();
  await submit(leader);
  await leader.getByRole('button', { name: 'OK' }).click();
  await leader.getByText('History', { exact: true }).click();
  await leader.getByText(SHARED, { exact: true }).first().click();
  const results = leader.locator('mission-results-page');
  await expect(results.getByText('Where do the coats hang?')).toBeVisible();
  await expect(results.getByText('6', { exact: true })).toBeVisible();
});
