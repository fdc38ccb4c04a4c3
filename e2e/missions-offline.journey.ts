/** Missions without a network: in a cellar, on a train, or while the network is down. */
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet } from './journey';
import { TITLE, answerWindow, askForRepair, formOf, openMission, submit, takePhoto } from './missions';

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
