/** People answer with their voice, and listen to what they and others have said. */
import type { Locator, Page } from 'playwright';
import { expect, journey, useCameras, writeIn } from './journey';
import { formOf, openMission } from './missions';
import type { RunningBackend } from './backend';
import { onThisMachine } from './offline';

useCameras();

/** Puts a question for a sound on the first page of a form, in place of what was asked there or after it. */
async function askForSound(backend: RunningBackend, title: string, isOnly = false): Promise<void> {
  const Authorization = `Bearer ${await backend.signIn('admin@marigold.example')}`;
  const headers = { 'Content-Type': 'application/json', Authorization };
  const address = `${onThisMachine(backend.addressOf('tolvarin'))}/api/missiondescriptions`;
  const found = await fetch(`${address}?filter=${encodeURIComponent(JSON.stringify({ where: { title } }))}`, { headers });
  const [form] = (await found.json()) as { _id: string; slides: { items: object[] }[] }[];
  const { _id, slides } = form!;
  const question = { name: 'own_words', title: 'In your own words', type: 'audio', required: true };
  slides[0]!.items = isOnly ? [question] : [...slides[0]!.items, question];
  const changed = await fetch(`${address}/${_id}`, { method: 'PATCH', headers, body: JSON.stringify({ slides }) });
  expect(changed.ok).toBe(true);
}

async function record(page: Page): Promise<void> {
  await formOf(page).getByRole('button', { name: 'Add sound' }).click();
  const recorder = page.locator('zux-audio-recorder-dialog');
  await recorder.locator('.record').click();
  await expect(recorder.getByText('00:02')).toBeVisible();
  await recorder.locator('.record').click();
  await recorder.getByRole('button', { name: 'Save' }).click();
  await expect(recorder).toHaveCount(0);
}

/** Plays a recording to its end. */
async function listen(place: Page | Locator): Promise<void> {
  const player = place.locator('zux-audio-player').last();
  await expect(player.locator('.time')).toHaveText(/00:0[1-9]/);
  await player.getByRole('button', { name: 'Play' }).click();
  await expect(player.getByRole('button', { name: 'Pause' })).toBeVisible();
  await expect(player.getByRole('button', { name: 'Play' })).toBeVisible();
}

async function submit(page: Page, button: string): Promise<void> {
  // Without an upload, a message tells that it was sent.
  await page.addLocatorHandler(page.getByRole('button', { name: 'OK', exact: true }), (ok) => ok.click());
  await formOf(page).getByRole('button', { name: button }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(formOf(page)).toBeHidden();
}

journey('A recording that was checked in the preview is sent', async ({ openClient, backend }) => {
  await askForSound(backend, 'Your year in pictures', true);
  const page = await openClient({ user: 'store@marigold.example', device: 'phone', path: 'menu/missions' });
  await openMission(page, 'Your year in pictures');
  await record(page);
  await formOf(page).getByRole('button', { name: 'Preview' }).click();
  await listen(page);
  await page.keyboard.press('Escape');
  await submit(page, 'Submit');
  await page.getByRole('tab', { name: 'History' }).click();
  await page.getByText('Your year in pictures').first().click();
  await listen(page);
});

journey('Colleagues listen to what was recorded before them, and it stays', async ({ openClient, backend }) => {
  await askForSound(backend, 'Event in the store');
  const [seller, manager] = (await Promise.all(
    ['seller', 'store'].map((name) => openClient({ user: `${name}@marigold.example`, device: 'phone', path: 'menu/services' })),
  )) as [Page, Page];
  const request = (page: Page) => page.locator('app-process-page .entry', { hasText: 'Night of the plants' });
  await seller.getByRole('button', { name: 'Start a process' }).click();
  await seller.locator('zux-ion-modal').last().getByText('Event in the store').click();
  await writeIn(formOf(seller).getByRole('textbox', { name: 'What do you plan?' }), 'Night of the plants');
  await formOf(seller).locator('zux-form-date-time').click();
  await seller.locator('zux-calendar').last().getByText('20', { exact: true }).click();
  await record(seller);
  await submit(seller, 'Submit');

  await manager.getByRole('tab', { name: 'My tasks' }).click();
  await request(manager).click();
  await manager.locator('mission-detail-page').getByRole('button', { name: 'Start' }).click();
  // The page behind the form has a player, too.
  await listen(formOf(manager));
  await formOf(manager).getByRole('button', { name: 'Next' }).click();
  await formOf(manager).getByRole('option', { name: 'Yes' }).click();
  await submit(manager, 'Confirm');

  await seller.reload();
  await request(seller).filter({ hasText: 'Region and head office prepare it' }).click();
  await listen(seller);
});
