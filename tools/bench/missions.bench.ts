/**
 * A day with missions: how long sending those takes that were finished without a network, how much storage the missions of a
 * journey need, and a long form.
 */
import { type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { startServices } from '../../e2e/services';
import { knowUser } from '../../e2e/known-user';
import type { EntityBase } from '../../src/contract/wire';
import type { ZuxFormDynamic } from '../../src/forms/engine/zux-form-dynamic';
import { newObjectId } from '../../src/helpers/ids';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown, useMobileNetwork } from './page';

const SELLER = 'seller@marigold.example';
const SURVEY = 'The long walk through the store';
const JOURNEY = 1000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({
    bypassCSP: true,
    baseURL: backend.addressOf('tolvarin'),
    viewport: { width: 390, height: 844 },
  });
  // Both forms come from the same survey and differ only in their number of questions, so the
  // later comparison shows what the extra 150 cost.
  const few = await makeForm(backend, 50);
  const many = await makeForm(backend, 200);

  const services = await context.newPage();
  await startServices(services, await backend.signIn(SELLER));
  await loadCamera(services);
  // The network is slowed only after the services and the photos are ready, so the preparation
  // does not suffer from it.
  await useMobileNetwork(services);
  // This mission is only copied, never finished. It therefore stays booked and is the one that
  // `openForm(page, few)` opens later.
  const [booked] = await bookedMissions(backend, few, 1);
  const journey = (): EntityBase[] => Array.from({ length: JOURNEY }, () => ({ ...booked!, _id: newObjectId() }));
  await compare(
    `The room of ${JOURNEY} booked missions, against their records`,
    () => roomOf(services, journey(), few),
    () => JSON.stringify(journey()).length,
    { atMost: 3, rounds: 1 },
  );
  // Every round books 20 new missions, because the round before has finished its own. Booking is
  // not part of the time, as `sendWaiting` runs its own clock. The yardstick sends 100 photos, the
  // same as 20 times 5.
  const waiting = async (): Promise<number> => sendWaiting(services, await bookedMissions(backend, few, 20));
  await compare('20 waiting missions with 5 photos each, against their photos', waiting, () => sendPhotos(services, 100), {
    atMost: 1.3,
    rounds: 3,
  });
  await services.close();

  // Has to be booked before the page opens, so that the list already contains a mission with 200
  // questions.
  await bookedMissions(backend, many, 1);
  const page = await openMissions(context, backend);
  await compare('A mission of 200 questions opens, against one of 50', openForm(page, many), openForm(page, few), {
    atMost: 1.5,
    rounds: 5,
  });
  await compare(
    'The longest task while somebody types among 200 questions on a simple phone, of 50 ms',
    typeIn(page, many),
    () => 50,
    { atMost: 1, rounds: 3 },
  );
  await browser.close();
  await backend.stop();
}

// Preparing the backend

async function onBackend<T>(backend: RunningBackend, path: string, body?: object): Promise<T> {
  // Only the port of the tenant's address is used. A call with a body becomes a POST, one without
  // stays a GET, since spreading `undefined` adds nothing.
  const { port } = new URL(backend.addressOf('tolvarin'));
  const token = await backend.signIn('admin@marigold.example');
  const answer = await fetch(`http://localhost:${port}/api/${path}`, {
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  if (!answer.ok) throw new Error(await answer.text());
  return (await answer.json()) as T;
}

/**
 * Answers a list with one record at most; callers take the first element.
 */
const find = (backend: RunningBackend, collection: string, where: object): Promise<EntityBase[]> =>
  onBackend(backend, `${collection}?filter=${encodeURIComponent(JSON.stringify({ where, limit: 1 }))}`);

/** Creates a form that has the first `count` questions of a survey on one page. */
async function makeForm(backend: RunningBackend, count: number): Promise<EntityBase> {
  const [survey] = await find(backend, 'missiondescriptions', { title: SURVEY });
  // The `_id` is left out so that the copy is saved as a new form and does not collide with the
  // survey.
  const { _id: _, slides, ...form } = survey as EntityBase & { slides: { items: object[] }[] };
  // Joins the questions of all slides before cutting, so the first slide alone need not have
  // enough. The new form keeps the other settings of that first slide.
  const items = slides.flatMap((page) => page.items).slice(0, count);
  return onBackend(backend, 'missiondescriptions', { ...form, title: `${count} questions`, slides: [{ ...slides[0], items }] });
}

async function bookedMissions(backend: RunningBackend, form: EntityBase, count: number): Promise<EntityBase[]> {
  // The second part of the dotted token is JSON in base64url, and its `_id` is the id of the
  // seller, who must own the missions to see them.
  const [, session = ''] = (await backend.signIn(SELLER)).split('.');
  const { _id: ownerRef } = JSON.parse(Buffer.from(session, 'base64url').toString()) as EntityBase;
  const [known] = await find(backend, 'missions', { ownerRef, status: 'booked', type: 'mission' });
  const { _id: _, ...mission } = { ...known, title: form['title'], descriptionRef: form._id, priority: 9 };
  // The array holds the same object `count` times. That does no harm, because turning it into JSON
  // writes a separate record for each place.
  return onBackend(backend, 'missions', new Array<object>(count).fill(mission));
}

// What the device does with missions

/** Gives the page photos of the size that phones have after preparing them for the upload. */
async function loadCamera(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1600, height: 1200 });
    const picture = canvas.getContext('2d')!.createImageData(1600, 1200);
    for (let at = 0; at < picture.data.length; at++)
      picture.data[at] = at % 4 === 3 ? 255 : ((at >> 15) % 180) + 40 * Math.random();
    canvas.getContext('2d')!.putImageData(picture, 0, 0);
    const content = await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), 'image/jpeg', 0.7));
    // All files share the content of one picture and differ only in name, so asking for 100 photos
    // costs no further encoding.
    window.takePhotos = (count) =>
      Array.from({ length: count }, (_, at) => new File([content], `${at}.jpg`, { type: 'image/jpeg' }));
  });
}

/** Finishes missions without a network, and answers the milliseconds from its return until the last mission has arrived. */
function sendWaiting(page: Page, missions: EntityBase[]): Promise<number> {
  return page.evaluate(async (finished) => {
    const { missions, network } = await window.services;
    // Going offline comes first, so that every `submit` leaves its mission waiting on the device
    // instead of sending it.
    network.forceOffline(true);
    for (const mission of finished) {
      const answers = { shelf: { value: window.takePhotos(5) } };
      await missions.submissions.submit('finish', mission, answers as never);
    }
    network.forceOffline(false);
    // The clock starts after all missions are stored, so only the sending counts.
    const start = performance.now();
    const { sent } = await missions.submissions.syncPending();
    // A sync that leaves missions behind would look fast, so a wrong count fails instead of giving
    // a time.
    if (sent.length !== finished.length) throw new Error(`Only ${sent.length} missions have arrived`);
    return performance.now() - start;
  }, missions);
}

/**
 * The yardstick for `sendWaiting`: the same kind of photos, uploaded as one entity without any
 * mission around them.
 */
function sendPhotos(page: Page, count: number): Promise<number> {
  return page.evaluate(async (number) => {
    const { broker } = await window.services;
    const entity = { shelf: { value: window.takePhotos(number) } };
    const start = performance.now();
    await broker.uploadEntityFiles({ entity });
    return performance.now() - start;
  }, count);
}

/** How many bytes the browser's storage grows by when the missions of a journey are kept with their form. */
function roomOf(page: Page, journey: EntityBase[], form: EntityBase): Promise<number> {
  return page.evaluate(
    async ([booked, description]) => {
      const { missions } = await window.services;
      const before = await navigator.storage.estimate();
      // The form goes along with every mission, both inside it and on its own. The yardstick
      // counts only the records, so storing the form again for each mission would show up as far
      // too much room.
      for (const mission of booked) {
        await missions.keeper.addMissionToCache({ ...mission, description });
        await missions.keeper.addMissionDescriptionToCache(description);
      }
      const after = await navigator.storage.estimate();
      return after.usage! - before.usage!;
    },
    [journey, form] as const,
  );
}

// What users see

async function openMissions(context: BrowserContext, backend: RunningBackend): Promise<Page> {
  const page = await context.newPage();
  const token = await backend.signIn(SELLER);
  // The script must be registered before `goto`, because it runs ahead of the page's own scripts.
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=phone#/login/${token}?returnUrl=menu/missions`);
  return page;
}

/** Milliseconds from the tap on "Continue" until the questions are shown. */
async function open(page: Page, { title }: EntityBase): Promise<number> {
  // Several missions can have the same title, so the first is taken. This tap is not timed.
  await page.getByText(String(title), { exact: true }).first().click();
  // Measuring inside the page leaves out the messages between the test and the browser.
  return page.locator('mission-detail-page zux-button.continue').evaluate(async (button: HTMLElement) => {
    const start = performance.now();
    // Listens before the click, and in the capture phase, which reaches `document` even for events
    // that do not bubble.
    const isLoaded = new Promise((done) => document.addEventListener('formHasLoaded', done, { capture: true, once: true }));
    button.click();
    await isLoaded;
    // The frame callback runs before the browser paints and the timeout after it, so the time
    // includes the drawing.
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - start;
  });
}

const openForm = (page: Page, form: EntityBase) => async (): Promise<number> => {
  const time = await open(page, form);
  await page.locator('mission-form-page').getByRole('button', { name: 'Close' }).click();
  // Without this wait the next round could look for its mission while the old page still covers
  // the list.
  await page.locator('mission-detail-page').waitFor({ state: 'detached' });
  return time;
};

const typeIn = (page: Page, form: EntityBase) => async (): Promise<number> => {
  await open(page, form);
  const field = page.locator('mission-form-page').getByRole('spinbutton').first();
  await field.click();
  // Wait for all questions, as people do before they type; on a busy machine that takes a while.
  await page.waitForFunction(() => {
    const form = document.querySelector<ZuxFormDynamic>('mission-form-page zux-form-dynamic');
    const shown = form?.answers.questions.filter((question) => form.answers.stateOf(question)?.visible);
    return shown && form && form.inputElements.length >= shown.length;
  });
  // Lets the remaining work of opening settle, so that it is not taken for a delay in typing.
  await page.waitForTimeout(1500);
  await slowDown(page);
  await page.evaluate(() => {
    window.longest = 0;
    // Browsers report only tasks of more than 50 ms here. A result of 0 therefore means that none
    // was that long.
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) window.longest = Math.max(window.longest, duration);
    }).observe({ type: 'longtask' });
  });
  await field.pressSequentially('12345678', { delay: 150 });
  // Catches work that starts late after the last key, and gives the observer time to report it.
  await page.waitForTimeout(1500);
  const longest = await page.evaluate(() => window.longest);
  await slowDown(page, 1);
  // What was typed is kept as a draft, so the form opens again after the reload.
  await page.reload();
  // The reload has also removed the observer. Closing the form leads back to where the next `open`
  // can start.
  await page.locator('mission-form-page').getByRole('button', { name: 'Close' }).click();
  await page.locator('mission-form-page').waitFor({ state: 'detached' });
  return longest;
};

declare global {
  // Both exist only inside the browser page: `loadCamera` sets `takePhotos`, and `typeIn` resets
  // `longest` in each round.
  interface Window {
    takePhotos(count: number): File[];
    longest: number;
  }
}
