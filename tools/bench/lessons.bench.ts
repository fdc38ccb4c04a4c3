/** How long opening a lesson takes, how much code the lesson player adds, and keeping a course for work without a network. */
import { type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { startServices } from '../../e2e/services';
import { scriptWeight } from '../../e2e/weight';
import type { EntityBase } from '../../src/contract/wire';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { openMission, openSeller } from './learning.bench';
import { slowDown, useMobileNetwork } from './page';
import { timeOfForm } from './form-time';

const SELLER = 'seller@marigold.example';
const MISSION = 'Winter window display';
const COURSE = 'A mission to practise';
const LESSON = 'The same form';
const QUIZ_OF = 'Fresh until the last day';
const QUIZ = 'First in, first out';
const FILES = 30;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin'), viewport: { width: 390, height: 844 } });
  // The lesson gets the slides of the mission itself, so both sides of the comparison open the
  // same questions.
  const [form] = await ask<EntityBase[]>(backend, `missiondescriptions?filter=${encodeURIComponent(JSON.stringify({ where: { title: MISSION } }))}`); // prettier-ignore
  await makeCourse(backend, COURSE, { title: LESSON, slides: form!['slides'] });

  const [lessons, missions] = [await openSeller(context, backend, 'courses'), await openSeller(context, backend, 'missions')];
  // The course stays open between the rounds: `openLesson` starts from its card and comes back to
  // it.
  await lessons.locator('trainings-page').getByText(COURSE, { exact: true }).click();
  await lessons.locator('course-detail-page zux-card-lesson').first().waitFor();
  await compare(
    'From START to the first question on a simple phone, against the same form as a mission',
    openLesson(lessons),
    openMission(missions),
    {
      atMost: 1.3,
      rounds: 5,
    },
  );

  await Promise.all([lessons.close(), missions.close()]);
  await compare('The player of lessons without games, of 60 kB', () => weighPlayer(context, backend), () => 60_000, { atMost: 1, rounds: 1 }); // prettier-ignore

  const services = await context.newPage();
  // This has to come before `pictures` and `keep`, which both work with `window.services` in this
  // tab.
  await startServices(services, await backend.signIn(SELLER));
  const files = await pictures(services);
  // Set after the uploads, so they don't have to go through the slow network. Keeping and plain
  // fetching then both run under the same conditions.
  await useMobileNetwork(services);
  // The lesson is a single page with 30 items, one for each uploaded file.
  const kept = await makeCourse(backend, 'Thirty pictures', { title: 'Look', slides: [{ _id: 'page', items: files.map((file, at) => ({ name: `p${at}`, type: 'document', document: { _downloadURL: file } })) }] }); // prettier-ignore
  await compare(
    `A course with ${FILES} files is kept, against fetching the files`,
    () => keep(services, kept),
    () => fetchAll(services, files),
    { atMost: 1.3, rounds: 5 },
  );
  await browser.close();
  await backend.stop();
}

/**
 * The body decides the method: with one it is a POST, without one the spread adds nothing and
 * `fetch` sends a GET. Each call signs the admin in again.
 */
async function ask<T>(backend: RunningBackend, path: string, body?: object): Promise<T> {
  const { port } = new URL(backend.addressOf('tolvarin'));
  const answer = await fetch(`http://localhost:${port}/api/${path}`, {
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}` },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  if (!answer.ok) throw new Error(await answer.text());
  return (await answer.json()) as T;
}

/** Creates a course with one lesson for the seller, and answers the seller's own record of it. */
async function makeCourse(backend: RunningBackend, title: string, lesson: object): Promise<EntityBase> {
  const [, session = ''] = (await backend.signIn(SELLER)).split('.');
  // The seller's id comes from the payload of the token, so no further request is needed for it.
  const { _id: seller } = JSON.parse(Buffer.from(session, 'base64url').toString()) as EntityBase;
  const [plan] = await ask<EntityBase[]>(backend, 'plans', [{ title, isActive: true, group: [seller] }]);
  const settings = { type: 'lesson', lessonType: 'quizz', order: 1, points: 10, plansRef: [plan!._id] };
  // `lesson` is spread last, so it adds its title and slides and could also replace one of the
  // settings.
  await ask(backend, 'missiondescriptions', [{ ...settings, ...lesson }]);
  const params = { planIds: [plan!._id], userIds: [seller] };
  const { data } = await ask<{ data: EntityBase[] }>(backend, 'businesslogic/courseCreate', { params });
  // One plan and one user give one course, hence the first record.
  return data[0]!;
}

/** The size of the scripts that load from the tap on "Start" until the first answer was marked. */
async function weighPlayer(context: BrowserContext, backend: RunningBackend): Promise<number> {
  const page = await openSeller(context, backend, 'courses');
  const lesson = page.locator('lesson-form-page');
  await page.locator('trainings-page').getByText(QUIZ_OF, { exact: true }).click();
  await page.getByText(QUIZ, { exact: true }).click();
  const start = page.getByRole('button', { name: 'Start', exact: true });
  await start.waitFor();
  // Taken when "Start" is already shown, so the scripts of the list and of the lesson's own page
  // are not charged to the player.
  const before = await scriptWeight(page);
  await start.click();
  await lesson.getByText('In front', { exact: true }).click();
  await lesson.getByRole('button', { name: 'Check' }).click();
  // Marking may load more code. Waiting for the result keeps those scripts inside the measured
  // span.
  await page.locator('lesson-question-result-page').getByRole('heading').first().waitFor();
  const weight = (await scriptWeight(page, /forms\/games/)) - before;
  await page.close();
  return weight;
}

/** Milliseconds from the tap on "Start" until the questions are shown. */
const openLesson = (page: Page) => async (): Promise<number> => {
  await page.locator('course-detail-page zux-card-lesson').first().click();
  const button = page.locator('lesson-detail-page zux-lesson-detail footer zux-button');
  // Opening the lesson's page is preparation: the processor is slowed only once the button is
  // there.
  await button.waitFor();
  await slowDown(page);
  const time = await timeOfForm(button);
  await slowDown(page, 1);
  await page.locator('lesson-form-page').getByRole('button', { name: 'Close' }).click();
  // Closing a lesson that is under way asks first, so it takes a second tap to get back to the
  // course.
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  // The next round taps a card on the page below, so the form has to be gone by then.
  await page.locator('lesson-form-page').waitFor({ state: 'detached' });
  return time;
};

/** Uploads pictures of the size that phones send, and answers their addresses. */
const pictures = (page: Page): Promise<string[]> =>
  page.evaluate(async (count) => {
    const { broker } = await window.services;
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 });
    const picture = canvas.getContext('2d')!.createImageData(1200, 900);
    // Four values make a pixel, and every fourth is the opacity, kept at 255. The others are
    // random from 0 to 90: noise compresses badly, so the JPEG gets about as heavy as a photo
    // instead of shrinking like a plain area.
    for (let at = 0; at < picture.data.length; at++) picture.data[at] = at % 4 === 3 ? 255 : 90 * Math.random();
    canvas.getContext('2d')!.putImageData(picture, 0, 0);
    // `toBlob` answers through a callback, which the promise turns into something to wait for.
    const content = await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!), 'image/jpeg', 0.7));
    return Promise.all(
      Array.from({ length: count }, () => broker.uploadData(new File([content], 'shelf.jpg', { type: 'image/jpeg' }))),
    );
  }, FILES);

/**
 * The function runs in the browser and can't see the constants of this module, so the id and the
 * number of files are handed over as arguments.
 */
const keep = (page: Page, { _id }: EntityBase): Promise<number> =>
  page.evaluate(
    async ([id, files]) => {
      const { broker, courses, firstValueFrom } = await window.services;
      // The course is read before the clock starts, because only the keeping is to be timed.
      const course = (await firstValueFrom(broker.getById('courses', id))) as never;
      const start = performance.now();
      // Clears the browser's list of loaded resources, so that the count below covers this round
      // alone.
      performance.clearResourceTimings();
      const missing = await courses.keep(course);
      const time = performance.now() - start;
      const fetched = performance.getEntriesByType('resource').length;
      // A short time is worth nothing if files were left out. The round fails when `keep` reports
      // missing files or when fewer than 30 resources were loaded.
      if (missing.length || fetched < files) throw new Error(`Only ${fetched} files were fetched`);
      // Removes the kept course again, so the next round has to start from nothing. This is
      // outside the measured time.
      await courses.remove(course);
      return time;
    },
    [_id, FILES] as const,
  );

const fetchAll = (page: Page, files: string[]): Promise<number> =>
  page.evaluate(async (addresses) => {
    const start = performance.now();
    // All files are asked for at once. `fetch` is done as soon as the headers are there, so
    // reading the blob is what makes the whole download count.
    await Promise.all(addresses.map(async (address) => (await fetch(address)).blob()));
    return performance.now() - start;
  }, files); // prettier-ignore
