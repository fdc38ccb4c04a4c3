/** The beginning of the day: what the home page shows, and what it must never show. */
import type { Route } from 'playwright/test';
import type { EntityBase } from '../src/contract/wire';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet } from './journey';
import { onThisMachine } from './offline';

/** Runs in the page before the client: notes whether one of the texts was ever drawn, even for a moment. */
function watchFor(texts: string[]): void {
  const roots: (Document | ShadowRoot)[] = [document];
  const { attachShadow } = Element.prototype;
  Element.prototype.attachShadow = function (options) {
    const root = attachShadow.call(this, options);
    roots.push(root);
    return root;
  };
  const look = (): void => {
    const seen = texts.filter((text) => roots.some((root) => root.textContent?.includes(text)));
    window.name = [...new Set([...window.name.split('|').filter(Boolean), ...seen])].join('|');
    requestAnimationFrame(look);
  };
  look();
}

journey(
  'At the next start the missions stand again, and never one that was taken away or belongs to who was here before',
  async ({ openClient, backend }) => {
    const address = onThisMachine(backend.addressOf('tolvarin'));
    const headers = {
      Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
      'Content-Type': 'application/json',
    };
    const page = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/home' });
    const answer = await page.waitForResponse((response) => /api\/missions\?/.test(response.url()));
    const [taken, kept] = (await answer.json()) as (EntityBase & { title: string })[];
    // Give both missions titles of their own, because several in the list may have the same one.
    for (const [mission, title] of [
      [taken!, 'The one that goes'],
      [kept!, 'The one that stays'],
    ] as const) {
      mission.title = title;
      const body = JSON.stringify({ title });
      await fetch(`${address}/api/missions/${mission._id}`, { method: 'PATCH', headers, body });
    }
    await page.reload();
    await expect(page.getByText(taken!.title, { exact: true })).toBeVisible();

    await page.goto('/outbox');
    await fetch(`${address}/api/missions/${taken!._id}`, { method: 'DELETE', headers });
    await page.addInitScript(watchFor, [taken!.title]);
    // Hold back other requests of the page: the first list must be usable without them.
    let release = (): void => undefined;
    const held = new Promise<void>((resolve) => (release = resolve));
    await page.route(/api\/(files|contacts|missiondescriptions)\?/, (route) => held.then(() => route.continue()));
    await page.goto('/?device=phone#/menu/home');
    await page.getByText(kept!.title, { exact: true }).click();
    await expect(page.locator('mission-detail-page, mission-todo-page').getByText(kept!.title).first()).toBeVisible();
    release();
    expect(await page.evaluate(() => window.name)).toBe('');
  },
);

const DAY = 24 * 3_600_000;

journey('A phone that stayed open overnight shows the day that has begun', async ({ openClient, backend }) => {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const headers = {
    Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
    'Content-Type': 'application/json',
  };
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/home' });
  const answer = await page.waitForResponse((response) => /api\/missions\?/.test(response.url()));
  const [mission] = (await answer.json()) as EntityBase[];
  const goTo = (path: string) => page.evaluate((to) => (location.hash = `#/menu/${to}`), path);
  const dayIn = (days: number) =>
    new Date(Date.now() + days * DAY).toLocaleDateString('en-GB', { weekday: 'long', day: 'numeric', month: 'long' });
  const says = (text: string) => expect(page.getByText(text.replace(',', ''), { exact: true }).first()).toBeVisible();
  await goTo('calendar');
  await says(dayIn(0));
  await goTo('home');
  await says(dayIn(0));
  await untilQuiet(page);

  // Whoever puts the phone away for a moment must not wait for lists to load again.
  const asked: string[] = [];
  page.on('request', (request) => /api\/(missions|feeds|memos|contacts)\b/.test(request.url()) && asked.push(request.url()));
  await page.clock.install();
  await page.evaluate(() => window.playedPhone.pause());
  await page.clock.fastForward(20_000);
  await page.evaluate(() => window.playedPhone.resume());
  await page.waitForTimeout(1500);
  expect(asked).toEqual([]);

  await page.evaluate(() => window.playedPhone.pause());
  const body = JSON.stringify({ title: 'What the night has brought' });
  await fetch(`${address}/api/missions/${mission!._id}`, { method: 'PATCH', headers, body });
  await page.clock.fastForward(DAY);
  await page.evaluate(() => window.playedPhone.resume());
  await says(dayIn(1));
  await says('What the night has brought');
  await goTo('calendar');
  await says(dayIn(1));
});

const fails = (route: Route) => route.fulfill({ status: 503 });

journey('Calls of the start that fail cost their own part only', async ({ openClient }) => {
  const page = await openClient({
    device: 'phone',
    user: 'store@marigold.example',
    path: 'menu/home',
    calls: {
      '**/api/translations/**': fails,
      '**/api/custommodels*': fails,
      '**/getLatestVersion*': fails,
      '**/api/groups/**': fails,
    },
  });
  await expect(page.locator('app-todos-grid zux-ion-item-sliding').first()).toBeVisible();
  await page.reload();
  await expect(page.locator('app-todos-grid zux-ion-item-sliding').first()).toBeVisible();
});

journey('The client starts without a network, and when its files are those of a build that is gone', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/home', hasWorker: true });
  const missions = page.locator('app-todos-grid zux-ion-item-sliding');
  await expect(missions.first()).toBeVisible();
  await page.evaluate(() => navigator.serviceWorker.ready);
  const reopen = async (): Promise<void> => {
    await page.goto('/assets/i18n/en.json');
    await page.goto('/?device=phone');
  };
  await reopen();
  await expect(missions.first()).toBeVisible();
  await untilQuiet(page);

  await cutNetwork(page);
  await reopen();
  await expect(page.getByText('You are offline')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Missions' })).toBeVisible();
  await restoreNetwork(page);

  for (const file of [/\/main-\w+\.js/, /\/frame-\w+\.js/]) {
    await page.route(file, (route) => route.fulfill({ status: 404 }), { times: 1 });
    await reopen();
    await expect(missions.first()).toBeVisible();
  }
});
