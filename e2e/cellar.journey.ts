/** Whoever opens the client where there is no network has the day's work all the same. */
import { cutNetwork, expect, journey, keepApart, keptOnDevice, restoreNetwork } from './journey';
import { TITLE, answerWindow, askForRepair, openMission, submit } from './missions';

// The same missions are done elsewhere.
keepApart('cellar');

journey('A phone that starts in the cellar does the work of the day, and brings it up', async ({ openClient }) => {
  journey.slow();
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', isNew: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  await expect(page.locator('zux-walkthrough')).toBeHidden();
  await cutNetwork(page);
  await page.goto('/assets/i18n/en.json');
  await page.goto('/?device=phone');
  await expect(page.getByText('You are offline')).toBeVisible();
  await openMission(page);
  await answerWindow(page);
  await submit(page);
  await askForRepair(page);
  await expect(page.getByText('2 entries will be sent')).toBeVisible();

  // The first try breaks off, and nobody presses anything.
  const isSending = (sent: { url(): string }): boolean => sent.url().includes('/missionFinish');
  await page.route('**/businesslogic/missionFinish*', (route) => route.abort('connectionreset'), { times: 1 });
  const broken = page.waitForEvent('requestfailed', isSending);
  await restoreNetwork(page);
  await broken;
  await expect(page.getByText(/entr(y|ies) (will be|is not|are not) sent/)).toHaveCount(0, { timeout: 15_000 });
  await expect(page.getByText(TITLE, { exact: true })).toHaveCount(0);
});
