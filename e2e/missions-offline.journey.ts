/** Missions without a network, or with a weak one: in a cellar, on a train, or while the network is down. */
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet, writeIn } from './journey';
import { TITLE, answerWindow, askForRepair, formOf, openMission, submit, takePhoto } from './missions';
import type { Route } from 'playwright/test';

const AUDIT = 'Shelf share: coffee';
const POLL = 'Which plants for the spring shelf?';

journey(
  'A day without a network: what is booked, finished and asked for arrives once, also after a restart',
  async ({ openClient }) => {
    const page = await openClient({ device: 'phone', user: 'seller@marigold.example', hasWorker: true });
    // Wait for the real answer: if the test answered in place of the backend, the browser would keep no copy.
    await page.waitForResponse((response) => decodeURIComponent(response.url()).includes('"_id":{"inq"'));
    page.setDefaultTimeout(10000);
    await untilQuiet(page);
    await cutNetwork(page);

    await openMission(page);
    await answerWindow(page);
    await submit(page);
    await openMission(page, POLL);
    await formOf(page).getByRole('option', { name: 'Basil' }).click();
    await submit(page);
    await page.getByText('Missions', { exact: true }).click();
    await openMission(page, AUDIT, page.locator('zux-ion-modal').last());
    await takePhoto(page);
    await submit(page);
    const list = page.locator('zux-ion-modal').last();
    await expect(list.getByText('Not sent yet')).toHaveCount(2);
    await expect(list.getByText(AUDIT, { exact: true })).toHaveCount(1);
    await list.getByRole('button', { name: 'Close' }).click();
    await askForRepair(page);
    await expect(page.getByText('4 entries will be sent')).toBeVisible();

    const sent: string[] = [];
    page.on('request', (request) => {
      const name = request.url().split('/').at(-1)!;
      if (['missionBook', 'missionFinish', 'missionSaveServiceData'].includes(name)) sent.push(name);
    });
    await page.reload();
    await expect(page.getByText('4 entries will be sent')).toBeVisible();
    // What waits is still in the list.
    await page.getByText('Missions', { exact: true }).click();
    await expect(list.getByText('Not sent yet')).toHaveCount(2);
    await list.getByRole('button', { name: 'Close' }).click();
    await restoreNetwork(page);
    await expect(page.getByText('4 entries will be sent')).toHaveCount(0);
    await expect
      .poll(() => sent.sort().join(' '))
      .toBe('missionBook missionBook missionFinish missionFinish missionFinish missionSaveServiceData');
    for (const title of [TITLE, POLL]) await expect(page.getByText(title, { exact: true })).toHaveCount(0);
  },
);

journey('Photos that crawl through a weak network hold up no other mission, nor their own', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  const crawling: Route[] = [];
  let isWeak = true;
  await page.route('**/upload', (route) => (isWeak ? void crawling.push(route) : route.continue()));
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('missionFinish')) sent.push(request.postData() ?? '');
  });
  const saved = page.locator('zux-toast').getByText('Saved on this device');
  await openMission(page);
  await answerWindow(page);
  await submit(page);
  await expect(saved).toBeVisible();
  await expect(formOf(page)).toHaveCount(0);

  await openMission(page, POLL);
  await formOf(page).getByRole('option', { name: 'Basil' }).click();
  await submit(page);
  await page.getByRole('button', { name: 'OK' }).click();
  expect(sent).toHaveLength(1);

  // The first one waits for its photo. Its author corrects it meanwhile.
  await openMission(page);
  await writeIn(formOf(page).getByRole('textbox', { name: 'Comment' }), 'The garland is there');
  await submit(page);
  await expect(saved).toBeVisible();
  await expect(page.getByText('1 entry is not sent yet')).toBeVisible();

  // He corrects it once more, and is called away. It waits for him, not for the network.
  const comment = formOf(page).getByRole('textbox', { name: 'Comment' });
  await openMission(page);
  await writeIn(comment, 'The garland is new');
  await formOf(page).getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(formOf(page)).toHaveCount(0);
  isWeak = false;
  await page.reload();
  await untilQuiet(page);
  expect(sent).toHaveLength(1);
  await openMission(page);
  await expect(comment).toHaveValue('The garland is new');
  await submit(page);
  await page.getByRole('button', { name: 'OK' }).click();
  expect(sent[1]).toContain('The garland is new');
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
  expect(sent).toHaveLength(2);
});
