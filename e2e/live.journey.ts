/** Somebody goes live. Colleagues watch, write and clap, and others watch the recording later. */
import type { Page } from 'playwright';
import { expect, journey, typeKeys, useCameras, writeIn } from './journey';

useCameras();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const view = (page: Page) => page.locator('zux-broadcast-chat');
const isSeen = (page: Page) =>
  view(page).evaluate((element) => (element.shadowRoot!.querySelector('video')?.currentTime ?? 0) > 0);

// Playing cameras takes long on a busy machine.
journey.setTimeout(240_000);

journey('A live video is watched by colleagues, and later by whoever missed it', async ({ openClient }) => {
  const [region, office, store] = await Promise.all([
    openClient({ user: 'region@marigold.example', path: 'menu/feeds' }),
    openClient({ user: 'office@marigold.example', path: 'menu/missions' }),
    openClient({ user: 'store@marigold.example', path: 'menu/feeds' }),
  ]);
  for (const page of [office, store]) await expect(button(page, 'Home').first()).toBeVisible();
  await button(region, 'New').click();
  await writeIn(region.getByRole('textbox', { name: 'Title' }), 'Good morning, Lyon');
  await button(region, 'Continue').click();
  await button(region, 'Start live video').dblclick();
  await expect(view(region).getByText('Live', { exact: true })).toBeVisible();

  await button(office, 'View').click();
  const story = (page: Page) => page.locator('app-story-wizard').getByRole('button', { name: 'Victor' });
  await story(store).click();
  for (const page of [office, store]) await expect.poll(() => isSeen(page)).toBe(true);
  await expect(view(region).getByText('2', { exact: true })).toBeVisible();
  await typeKeys(view(office).getByRole('textbox'), 'Does it come in blue?');
  await office.keyboard.press('Enter');
  await expect(view(region).getByText('Does it come in blue?')).toBeVisible();

  await region.keyboard.press('Escape');
  await button(region, 'Finish').click();
  await expect(region.getByText('2 people watched you')).toBeVisible();
  await expect(store.getByText('The live video is over')).toBeVisible();
  await button(region, 'Share').last().click();
  await expect(view(region)).toBeHidden();

  const seller = await openClient({ user: 'seller@marigold.example', device: 'phone', path: 'menu/feeds' });
  await story(seller).click();
  await expect.poll(() => isSeen(seller)).toBe(true);
  await expect(view(seller).getByText('Does it come in blue?')).toBeVisible();

  await story(region).click();
  await button(region, 'Delete').click();
  await button(region, 'Yes').click();
  await expect(view(region)).toBeHidden();
  await expect(region.getByText('Good morning, Lyon')).toBeHidden();
});
