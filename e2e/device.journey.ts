/** Devices that don't help: one has no room for anything, another doesn't say where it is. People do their work all the same. */
import type { Page } from 'playwright';
import { expect, journey, untilTold } from './journey';
import { answerWindow, formOf, openMission, submit } from './missions';

const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

journey('Answers are sent though the question whether the phone may tell its place stays open', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.addInitScript(() => (Geolocation.prototype.getCurrentPosition = () => undefined));
  await page.reload();
  await openMission(page);
  await answerWindow(page);
  await submit(page);
  await expect(page.getByText('Your answers have been sent')).toBeVisible();
});

journey('On a full phone a mission is filled in without a network, and sent later', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await page.addInitScript(() => {
    IDBObjectStore.prototype.put = IDBObjectStore.prototype.add = () => {
      throw new DOMException('', 'QuotaExceededError');
    };
  });
  await untilTold(page, /^This device keeps nothing at the moment/, async () => {
    await page.reload();
    await openMission(page);
  });
  await answerWindow(page);
  await network(page, 'none');
  await submit(page);
  await expect(formOf(page)).toHaveCount(0);
  await expect(page.getByText('1 entry will be sent')).toBeVisible();
  const sending = page.waitForResponse((answer) => answer.url().endsWith('missionFinish'));
  await network(page, 'wifi');
  expect((await sending).ok()).toBe(true);
  await expect(page.getByText('1 entry will be sent')).toHaveCount(0);
});
