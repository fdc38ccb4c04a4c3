/** Colleagues call each other, share their screens, and watch the recording of a call. */
import type { Locator, Page } from 'playwright';
import { expect, journey, typeKeys, useCameras, writeIn } from './journey';

useCameras();

const button = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true });
const ringing = (page: Page) => page.locator('zux-toast .message', { hasText: 'Clément Bernard is calling' });
const callOf = (page: Page) => page.locator('app-videocall-page');

/** How many people of a call the page shows, and how many it plays the sound of. */
const reached = (page: Page) =>
  page.evaluate(() => {
    const people = [...document.querySelectorAll('app-videocall-page zux-call-participant')];
    const isSeen = (person: Element) => (person.shadowRoot!.querySelector('video')?.currentTime ?? 0) > 0;
    const sounds = [...document.querySelectorAll<HTMLAudioElement>('app-call-sounds audio')];
    return { seen: people.filter(isSeen).length, heard: sounds.filter(({ currentTime }) => currentTime > 0).length };
  });

/** The name of the microphone that the user speaks with. */
const microphoneOf = (page: Page) =>
  page.evaluate(() => {
    const people = [...document.querySelectorAll('app-videocall-page zux-call-participant')];
    const streams = people.map((person) => person.shadowRoot!.querySelector('video')?.srcObject as MediaStream | null);
    const tracks = streams.flatMap((stream) => stream?.getAudioTracks() ?? []);
    return tracks.find(({ label }) => label.startsWith('Fake'))?.label;
  });

/** Makes the browser share this page without asking which screen to share. */
const shareOwnPage = (page: Page) =>
  page.evaluate(() => {
    const ask = navigator.mediaDevices.getDisplayMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getDisplayMedia = (options) =>
      ask({ ...options, preferCurrentTab: true } as DisplayMediaStreamOptions);
  });

async function openTeam(page: Page, name: string): Promise<void> {
  await page.getByRole('tab', { name: 'Team' }).click();
  await page.locator('app-chat-lists .row:visible', { hasText: name }).first().click();
  await expect(page.locator('app-chat-page zux-chat-message').last()).toBeVisible();
}

async function callTeam(page: Page, name: string): Promise<void> {
  await openTeam(page, name);
  await button(page, 'Video call').click();
  await button(page, 'Call').click();
  await expect(callOf(page).getByRole('heading', { name })).toBeVisible();
}

// Playing the cameras of four people takes long on a busy machine.
journey.setTimeout(240_000);

journey('A team is called from its chat, works on beside the call, and watches it again', async ({ openClient }) => {
  const [office, store, phone, seller] = await Promise.all([
    openClient({ user: 'office@marigold.example', path: 'menu/chats' }),
    openClient({ user: 'store@marigold.example', path: 'menu/missions' }),
    openClient({ user: 'store@marigold.example', device: 'phone' }),
    openClient({ user: 'seller@marigold.example', device: 'phone', path: 'menu/chats' }),
  ]);
  await shareOwnPage(office);
  for (const page of [store, phone, seller]) await expect(button(page, 'Home').first()).toBeVisible();
  await openTeam(seller, "Men's shoes");
  await callTeam(office, "Men's shoes");
  for (const page of [store, phone, seller]) await expect(ringing(page)).toBeVisible();

  await button(store, 'Answer').click();
  await expect(button(phone, 'Answer')).toBeHidden();
  await seller.locator('zux-chat-message', { hasText: 'Video call' }).last().click();
  for (const page of [office, store, seller]) await expect.poll(() => reached(page)).toEqual({ seen: 3, heard: 2 });
  await expect(button(seller, 'Answer')).toBeHidden();

  // After muting and unmuting, the chosen microphone must be used again.
  const footer = callOf(store).locator('footer');
  await button(footer, 'Choose another device').first().click();
  await store.getByRole('menuitem', { name: 'Fake Audio Input 2' }).click();
  await expect.poll(() => microphoneOf(store)).toBe('Fake Audio Input 2');
  await button(footer, 'Mute').click();
  await button(footer, 'Unmute').click();
  await expect.poll(() => microphoneOf(store)).toBe('Fake Audio Input 2');

  await button(callOf(seller).locator('footer'), 'Mute').click();
  await expect(callOf(office).getByRole('img', { name: 'Muted' })).toBeVisible();
  await button(office, 'Record').click();
  await expect(callOf(store).getByRole('status', { name: 'This call is being recorded' })).toBeVisible();
  await button(office, 'Share screen').click();
  await expect(button(office, 'Stop sharing')).toBeVisible();

  await button(store, 'Minimise').click();
  await store.locator('zux-grid .row:visible').first().click();
  await expect(store.locator('app-mission-detail-page, zux-mission-detail').first()).toBeVisible();
  await expect(callOf(store)).toBeVisible();
  await callOf(office).getByRole('button', { name: 'Chats' }).click();
  await typeKeys(callOf(office).getByRole('textbox'), 'The left window first');
  await office.keyboard.press('Enter');
  await expect(button(seller, 'Chats, 1')).toBeVisible();

  // Leaving the call also ends the sharing of the screen.
  await button(callOf(office).locator('footer'), 'End the call').click();
  await expect(callOf(office)).toBeHidden();
  await expect(callOf(store).getByRole('heading', { name: "Margaux D'Angelo" })).toBeVisible();
  await button(callOf(store).locator('footer'), 'End the call').click();
  await expect(callOf(seller)).toBeHidden();

  await seller.locator('zux-chat-message', { hasText: 'Video call' }).last().click();
  const film = seller.locator('app-replay-videocall-page video');
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0);
  expect(await film.evaluate((video: HTMLVideoElement) => video.duration)).toBeGreaterThan(1);
});

journey('A call that nobody wants ends everywhere, and leaves no camera on', async ({ openClient }) => {
  const office = await openClient({ user: 'office@marigold.example' });
  const store = await openClient({ user: 'store@marigold.example' });
  await expect(button(store, 'Home').first()).toBeVisible();
  const call = async (): Promise<void> => {
    await button(office, 'Start a meeting').click();
    const people = office.locator('zux-ion-modal').last();
    await writeIn(people.getByRole('textbox', { name: 'Search' }), 'Samir');
    await people.locator('.row', { hasText: 'store@marigold' }).click();
    await button(office, 'Call').click();
    await expect(ringing(store)).toBeVisible();
  };
  await call();
  // A call must also ring on a client that starts while it is ringing.
  await store.reload();
  await button(store, 'Decline').click();
  await expect(callOf(office)).toBeHidden();
  await expect(office.locator('zux-toast .message', { hasText: 'Samir Barbier does not join' })).toBeVisible();

  await call();
  await button(callOf(office).locator('footer'), 'End the call').click();
  await expect(button(store, 'Answer')).toBeHidden();

  await call();
  await button(store, 'Answer').click();
  await expect.poll(() => reached(store)).toEqual({ seen: 2, heard: 1 });
  // The message is shown for a moment only, and the other page may take longer to reload: so wait for the message first.
  const told = store.getByText('The others have left.', { exact: true }).waitFor();
  await office.reload();
  await told;
  await expect(callOf(store)).toBeHidden();

  // Logging out ends the call, even when it has been minimised.
  await call();
  await button(store, 'Answer').click();
  await expect.poll(() => reached(store)).toEqual({ seen: 2, heard: 1 });
  await button(store, 'Minimise').click();
  await store.getByRole('button', { name: 'Samir Barbier' }).first().click();
  const ended = office.getByText('Nobody else is in the call any more.', { exact: true }).waitFor();
  await store.getByText('Log out', { exact: true }).click();
  await expect(callOf(store)).toHaveCount(0);
  await expect(store).toHaveURL(/login/);
  await ended;

  // The chat of the two people lists each call, and leads to its recording.
  await office.goto(`${office.url().split('#')[0]}#/menu/chats`);
  await office.locator('app-chat-lists .row:visible', { hasText: 'Samir Barbier' }).first().click();
  await expect(office.locator('app-chat-page zux-chat-message', { hasText: 'Video call' }).last()).toBeVisible();
});
