/** The map of the stores, and videos in forms. */
import type { Page } from 'playwright';
import { onThisMachine } from './offline';
import { fingerOn } from './finger';
import { cutNetwork, expect, journey, untilQuiet, writeIn } from './journey';

/** Opens the map of the stores, and collects all requests to other hosts from then on. */
async function openMap(page: Page) {
  const outside: string[] = [];
  const own = new URL(page.url()).hostname;
  page.on('request', (request) => {
    const { protocol, hostname } = new URL(request.url());
    if (protocol.startsWith('http') && hostname !== own) outside.push(request.url());
  });
  await page.locator('zux-side-menu').getByText('Stores', { exact: true }).click();
  await page.getByRole('button', { name: 'Change display' }).click();
  await page.getByText('Map', { exact: true }).click();
  const map = page.locator('zux-grid-map');
  const card = (name: string) => map.getByRole('listitem').filter({ hasText: name });
  await expect(card('0201 LPD')).toBeVisible();
  return { map, card, outside };
}

journey('A visitor finds a store on the map, also without a network', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  const { map, card, outside } = await openMap(page);
  await expect(map.locator('canvas').first()).toBeVisible();
  // Wait for code that a phone has from the start, but that a browser loads when it is idle.
  const areLoaded = () => ['zux-form-autocomplete-dialog', 'zux-context-menu-dialog'].every((name) => customElements.get(name));
  await expect.poll(() => page.evaluate(areLoaded)).toBe(true);

  await cutNetwork(page);
  await card('0202 LBC').click();
  await expect(card('0202 LBC')).toHaveClass(/chosen/);
  await page.getByText('Search a place').click();
  await writeIn(page.locator('zux-form-autocomplete-dialog input'), 'Marseille');
  await page.locator('zux-form-autocomplete-dialog').getByText('Marseille, France').click();
  await expect(page.locator('zux-form-autocomplete.map-locations')).toContainText('Marseille');
  await map.getByText('Directions').click();
  await expect(page.getByText('Copy the address')).toBeVisible();
  expect(outside).toEqual([]);
});

function withoutGraphicsCard(): void {
  const { getContext } = HTMLCanvasElement.prototype;
  HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, type: string, ...more: unknown[]) {
    return type.startsWith('webgl') ? null : (getContext as (...given: unknown[]) => unknown).call(this, type, ...more);
  } as typeof getContext;
}

journey('The map works where the browser cannot use the graphics card', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await page.evaluate(withoutGraphicsCard);
  const { map, card, outside } = await openMap(page);
  await map.locator('.cluster').first().click();
  await map.getByRole('button', { name: /^Saint-Malo/ }).click();
  await expect(card('Saint-Malo')).toHaveClass(/chosen/);
  expect(outside).toEqual([]);
});

journey(
  'Whoever judges a mission sees on the map where it was, and runs no script of the seller',
  async ({ openClient, backend }) => {
    const authorization = `Bearer ${await backend.signIn('store@marigold.example')}`;
    const send = async (path: string, body: object) => {
      const headers = { authorization, 'content-type': 'application/json' };
      const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${path}`, {
        method: 'POST',
        headers,
        body: JSON.stringify(body),
      });
      expect(answer.status).toBe(200);
      return (await answer.json()) as { _id: string };
    };
    const field = { name: 'place', title: 'Where is the poster?', type: 'address', showMap: true };
    const form = await send('missiondescriptions', { type: 'mission', title: 'Poster', slides: [{ items: [field] }] });
    const mission = await send('missions', { type: 'mission', title: 'Where the poster hangs', descriptionRef: form._id });
    await send('businesslogic/missionBook', { params: { id: mission._id } });
    const color = `var(--x,'"><img src=x onerror="document.title=1">')`;
    const value = { _id: 'lyon', title: 'Place Bellecour', address: 'Lyon', _geoloc: [4.8322, 45.7578], color };
    await send('businesslogic/missionFinish', { params: { id: mission._id, missiondata: { place: { value } } } });

    const page = await openClient({ user: 'admin@marigold.example', path: 'menu/missions' });
    await page.evaluate(withoutGraphicsCard);
    await page.getByRole('tab', { name: 'History' }).click();
    await writeIn(page.locator('zux-grid input[placeholder=Search]').first(), 'Where the poster hangs');
    await page.getByRole('row', { name: /Where the poster hangs/ }).click();
    const results = page.locator('mission-results-page');
    await expect(results.getByRole('button', { name: 'Place Bellecour' })).toBeVisible();
    await expect(results.locator('img[src=x]')).toHaveCount(0);
  },
);

const secondsOf = (page: Page, place: string): Promise<number> =>
  page
    .locator(`${place} video`)
    .first()
    .evaluate((video: HTMLVideoElement) => video.currentTime);

journey('A store manager watches a film over the whole screen, and comes back to the same second', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example' });
  await page.getByText('Store work', { exact: true }).first().click();
  await page.getByText('Missions', { exact: true }).first().click();
  await page.getByText('Your year in pictures', { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  const film = page.locator('zux-form-videoplayer');
  await film.getByRole('button', { name: 'Play the video' }).waitFor();
  // Wait until the copy of the video and the code of the player have been loaded.
  await film.scrollIntoViewIfNeeded();
  await film.locator('.vjs-tech').waitFor();
  await untilQuiet(page);
  await cutNetwork(page);
  await film.getByRole('button', { name: 'Play the video' }).click();
  await expect(page.getByText('Begin at eye level')).toBeVisible({ timeout: 20_000 });
  const player = page.locator('zux-videoplayer-core.modal-mode');
  expect(await player.locator('video').evaluate((video: HTMLVideoElement) => video.currentSrc.slice(0, 5))).toBe('data:');
  await player.hover();
  await player.getByRole('button', { name: 'Close' }).click();
  await expect(player).toHaveCount(0);
  await expect.poll(() => secondsOf(page, 'zux-form-videoplayer')).toBeGreaterThan(2);
});

journey('A mission with a film opens without a network, and the film says that it is not there', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone' });
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kept-code')), { timeout: 90_000 }).toContain('"work"');
  await untilQuiet(page);
  await cutNetwork(page);
  await page.evaluate(() => (location.hash = '#/menu/missions'));
  await page.getByText('Your year in pictures', { exact: true }).first().tap();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').tap();
  await page.getByText('This video is not on your device').scrollIntoViewIfNeeded();
  await expect(page.locator('zux-form-late, zux-alert')).toHaveCount(0);
});

journey('A finger brings the buttons of a film back, pauses it, and does not play it anew at its end', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', device: 'phone', path: 'menu/missions' });
  await page.getByText('Your year in pictures', { exact: true }).first().tap();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').tap();
  const film = page.locator('zux-form-videoplayer').getByRole('button', { name: 'Play the video' });
  await film.waitFor();
  // Wait until the phone has stored the video with its subtitles, and has loaded the code of the player.
  await film.scrollIntoViewIfNeeded();
  await page.locator('zux-form-videoplayer .vjs-tech').waitFor();
  await untilQuiet(page);
  await cutNetwork(page);
  await film.tap();
  const player = page.locator('zux-videoplayer-core.modal-mode');
  const video = player.locator('video');
  await expect(page.getByText('Begin at eye level')).toBeVisible({ timeout: 20_000 });
  const isPaused = () => video.evaluate(({ paused }: HTMLVideoElement) => paused);
  const pause = player.getByRole('button', { name: 'Pause' });
  const { x, y, width, height } = (await pause.boundingBox())!;
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);

  const screen = player.locator('.video-js');
  await video.tap();
  await expect(screen).toHaveClass(/vjs-user-inactive/);
  await tap();
  await expect(screen).toHaveClass(/vjs-user-active/);
  expect(await isPaused()).toBe(false);
  await tap();
  await expect.poll(isPaused).toBe(true);
  await tap();
  await expect.poll(isPaused).toBe(false);

  await video.evaluate((film: HTMLVideoElement) => (film.currentTime = film.duration - 0.3));
  const { touch, release } = await fingerOn(page);
  await touch(x + width / 2, y + height / 2);
  await expect(screen).toHaveClass(/vjs-ended/);
  await release();
  await page.waitForTimeout(300);
  expect(await video.evaluate(({ ended }: HTMLVideoElement) => ended)).toBe(true);
});
