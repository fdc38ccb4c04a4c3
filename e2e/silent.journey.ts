/** When a phone changes networks or wakes up, its connection may be dead without any error. The client has to notice that itself. */
import type { Page } from 'playwright';
import type { RunningBackend } from './backend';
import { type ClientOptions, expect, journey, keptOnDevice, writeIn } from './journey';
import { TITLE, answerWindow, formOf, openMission, submit, takePhoto } from './missions';
import { onThisMachine } from './offline';
import { startServices } from './services';
import { badNetwork } from './bad-network';

const AUDIT = 'Shelf share: coffee';
/** How long the client may take to notice this and to connect again. */
const BACK_WITHIN = { timeout: 20_000 };

journey(
  'A phone whose network fell silent shows the board, and who is there, as it is by now',
  async ({ backend, openClient }) => {
    const network = await badNetwork(backend.addressOf('tolvarin'));
    const open = async (user: string, address?: string): Promise<Page> => {
      const device = address ? 'phone' : 'web';
      const page = await openClient({ user: `${user}@marigold.example`, device, ...(address && { address }) });
      await page.waitForURL(/menu/);
      await page.goto(`${page.url().split('#')[0]}#/menu/kanban`);
      await page.getByText('Window of the season').click();
      await expect(page.getByRole('region', { name: 'To do' })).toBeVisible();
      return page;
    };
    const manager = await open('region');
    const phone = await open('seller', network.address);
    const store = await open('store');
    const present = (page: Page) => page.locator('.members zux-avatar:not(.away)');
    for (const page of [manager, phone, store]) await expect(present(page)).toHaveCount(3);

    network.fallSilent();
    await manager.getByRole('button', { name: 'Add column' }).click();
    const dialog = manager.locator('zux-ion-modal');
    await writeIn(dialog.locator('input').first(), 'While you were away');
    await dialog.getByRole('button', { name: 'Save' }).click();
    // Leaving the board's page counts as leaving the board, though the client keeps the page in the background.
    await store.goto(`${store.url().split('#')[0]}#/menu/calendar`);
    await expect(present(manager)).toHaveCount(2);
    await expect(phone.getByRole('region', { name: 'While you were away' })).toHaveCount(0);

    await network.comeBack();
    await expect(phone.getByRole('region', { name: 'While you were away' })).toHaveCount(1, BACK_WITHIN);
    await expect(present(phone)).toHaveCount(2);
    await store.getByText('Boards', { exact: true }).click();
    for (const page of [manager, phone, store]) await expect(present(page)).toHaveCount(3);
    network.close();
  },
);

journey('What is said on both sides of a silent network arrives, and once', async ({ backend, browser }) => {
  const network = await badNetwork(backend.addressOf('tolvarin'));
  const open = async (user: string, baseURL: string): Promise<Page> => {
    const page = await (await browser.newContext({ baseURL })).newPage();
    await startServices(page, await backend.signIn(`${user}@marigold.example`));
    return page;
  };
  const phone = await open('seller', network.address);
  const desk = await open('store', backend.addressOf('tolvarin'));
  const idOf = (page: Page) => page.evaluate(async () => (await window.services).session.userId!);
  const chat = [await idOf(phone), await idOf(desk)].sort().join('_');
  const listen = (page: Page) =>
    page.evaluate(async (channel) => {
      const { realtime } = await window.services;
      const heard: unknown[] = (window.heard = []);
      const connected = new Promise<void>((done) => realtime.connected$.subscribe(done));
      realtime.join(channel).subscribe((message) => heard.push((message as { message: string }).message));
      await connected;
    }, chat);
  const say = (page: Page, message: string) =>
    page.evaluate(async ([channel, text]) => (await window.services).realtime.publish(channel, { message: text }), [
      chat,
      message,
    ] as const);
  const heard = (page: Page) => page.evaluate(() => window.heard);
  await listen(phone);
  await listen(desk);
  await say(phone, 'Before');
  for (const page of [phone, desk]) await expect.poll(() => heard(page)).toEqual(['Before']);

  network.fallSilent();
  await say(phone, 'From the lift');
  await say(desk, 'Where are you?');
  await expect.poll(() => heard(desk)).toEqual(['Before', 'Where are you?']);
  await network.comeBack();
  await expect.poll(() => heard(desk), BACK_WITHIN).toEqual(['Before', 'Where are you?', 'From the lift']);
  const kept = await phone.evaluate(async (channel) => {
    const { procedures, firstValueFrom } = await window.services;
    const { channels } = await firstValueFrom(procedures.call('realtimeHistory', { channels: [channel] }));
    // Only the last three, because the two have written to each other before.
    return channels[channel]!.slice(-3).map(({ message }) => (message as { message: string }).message);
  }, chat);
  expect(kept).toEqual(['Before', 'Where are you?', 'From the lift']);
  network.close();
});

journey(
  'Where the Wi-Fi answers nothing, a phone starts with the work of the day, and brings it up once',
  async ({ backend, openClient }) => {
    journey.slow();
    const { network, page, sent, before, offline } = await suppliedPhone(backend, openClient);

    // At a start.
    network.fallSilent();
    await page.goto('about:blank');
    await page.goto('/?device=phone');
    // On an idle machine it takes eight seconds.
    await expect(page.getByText(TITLE, { exact: true })).toBeVisible({ timeout: 20_000 });
    await expect(offline).toBeVisible();
    await openMission(page);
    await answerWindow(page);
    await submit(page);
    await expect(page.getByText('1 entry will be sent')).toBeVisible();
    await network.comeBack();
    await expect(offline).toBeHidden(BACK_WITHIN);
    await expect.poll(() => sent(TITLE)).toHaveLength(before.length + 1);

    // While it runs: a list, a mission that has to be booked, and answers that are on their way.
    network.fallSilent();
    await page.getByText('Missions', { exact: true }).click();
    await page.locator('zux-ion-modal').last().getByText(AUDIT, { exact: true }).click();
    await network.comeBack();
    await expect(offline).toBeHidden(BACK_WITHIN);
    network.fallSilent();
    await page.locator('mission-detail-page zux-button.start').click();
    await takePhoto(page);
    await network.comeBack();
    await expect(offline).toBeHidden(BACK_WITHIN);
    network.fallSilent();
    await submit(page);
    await expect(formOf(page)).toHaveCount(0, BACK_WITHIN);
    await expect(page.locator('zux-ion-modal').last().getByText('Not sent yet')).toHaveCount(1);
    await network.comeBack();
    await expect.poll(() => sent(AUDIT), BACK_WITHIN).toHaveLength(1);
    network.close();
  },
);

journey(
  'Where the Wi-Fi has no internet, or others answer in the backend’s place, a phone goes on, and brings its work up once',
  async ({ backend, openClient }) => {
    journey.slow();
    const { network, page, sent, before, offline } = await suppliedPhone(backend, openClient);

    await network.refuse();
    await page.getByText('Missions', { exact: true }).click();
    const list = page.locator('zux-ion-modal').last();
    // Nobody waits for the patience that a silence needs.
    await expect(list.getByText(TITLE, { exact: true })).toBeVisible({ timeout: 5000 });
    await openMission(page, TITLE, list);
    await answerWindow(page);
    await submit(page);
    await expect(formOf(page)).toHaveCount(0);

    await network.refuse('gateway');
    await page.goto('about:blank');
    await page.goto('/?device=phone');
    await expect(page.getByText('1 entry will be sent')).toBeVisible();

    await network.refuse('login');
    await openMission(page, AUDIT);
    await takePhoto(page);
    await submit(page);
    await expect(page.getByText('2 entries will be sent')).toBeVisible();
    await network.comeBack();
    await expect(offline).toBeHidden(BACK_WITHIN);
    await expect.poll(() => sent(TITLE), BACK_WITHIN).toHaveLength(before.length + 1);
    await expect.poll(() => sent(AUDIT), BACK_WITHIN).toHaveLength(1);
    network.close();
  },
);

/** A seller's phone that has downloaded what he needs without a network, and `sent`: his finished missions at the backend. */
async function suppliedPhone(backend: RunningBackend, openClient: (options: ClientOptions) => Promise<Page>) {
  const user = 'seller@marigold.example';
  const sent = async (title: string): Promise<unknown[]> => {
    const filter = encodeURIComponent(JSON.stringify({ where: { title, status: 'finished' } }));
    const headers = { Authorization: `Bearer ${await backend.signIn(user)}` };
    const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/missions?filter=${filter}`, { headers });
    return (await answer.json()) as unknown[];
  };
  const before = await sent(TITLE);
  const network = await badNetwork(backend.addressOf('tolvarin'));
  const page = await openClient({ device: 'phone', user, isNew: true, address: network.address, hasWorker: true });
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Download now' }).click();
  await keptOnDevice(page);
  return { network, page, sent, before, offline: page.getByText('You are offline') };
}

declare global {
  interface Window {
    heard: unknown[];
  }
}
