/** How long opening a course and a mission takes, and how many requests a long list of courses needs. */
import { type BrowserContext, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { slowDown } from './page';
import { timeOfForm } from './form-time';

const MISSION = 'Winter window display';
const COURSE = 'Selling on a full Saturday';

/**
 * Both tabs belong to one context and one backend. The tab with the courses stays open for the
 * whole run, because the requests are counted in it after the times are taken.
 */
export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin'), viewport: { width: 390, height: 844 } });

  const [courses, missions] = [await openSeller(context, backend, 'courses'), await openSeller(context, backend, 'missions')];
  await compare(
    'From a course to its lessons on a simple phone, against a mission and its questions',
    openCourse(courses),
    openMission(missions),
    {
      atMost: 1.3,
      rounds: 5,
    },
  );
  await missions.close();

  // This makes "Course 000" to "Course 019", so 019 is the last title of the batch and shows that
  // the list has arrived.
  await enrol(backend, 20);
  const few = await requestsOf(courses, 'Course 019');
  // It adds to the first 20, whose titles then exist twice. "Course 199" is new with this batch,
  // so waiting for it can't end early on an old row. `few` has to be counted before this.
  await enrol(backend, 200);
  const many = await requestsOf(courses, 'Course 199');
  // Both counts are taken already, so the functions only hand them over and one round is enough.
  // With a limit of 1, a longer list may not cost a single request more.
  await compare('Requests of a list of 200 courses, against 20', () => many, () => few, { atMost: 1, rounds: 1 }); // prettier-ignore
  await browser.close();
  await backend.stop();
}

/**
 * The token is used twice: by the script that runs before the page's own, and in the address that
 * signs in. The init script has to be added before `goto`, since it takes effect with the next
 * navigation.
 */
export async function openSeller(context: BrowserContext, backend: RunningBackend, path: string): Promise<Page> {
  const page = await context.newPage();
  const token = await backend.signIn('seller@marigold.example');
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=phone#/login/${token}?returnUrl=menu/${path}`);
  // Each path other than "courses" waits for the mission, so a new path needs a text of its own
  // here.
  await page.getByText(path === 'courses' ? COURSE : MISSION, { exact: true }).first().waitFor(); // prettier-ignore
  return page;
}

/** Milliseconds from the tap on a course until its lessons are shown. */
const openCourse = (page: Page) => async (): Promise<number> => {
  await slowDown(page);
  const time = await page.evaluate(async () => {
    // The clock runs inside the page, so the way between Playwright and the browser is not part of
    // the time.
    const start = performance.now();
    // A selector doesn't reach into a shadow root, so the grid is found first and the row inside
    // it.
    document.querySelector('trainings-page zux-grid')!.shadowRoot!.querySelector<HTMLElement>('.row')!.click();
    while (!document.querySelector('course-detail-page zux-grid')?.shadowRoot?.querySelector('zux-entity')) {
      await new Promise((drawn) => requestAnimationFrame(drawn));
    }
    return performance.now() - start;
  });
  // Only the opening is slowed. Closing runs at full speed again and isn't timed.
  await slowDown(page, 1);
  await page.locator('course-detail-page').getByRole('button', { name: 'Close' }).click();
  // The loop above ends as soon as it finds a filled detail page. One left over from this round
  // would make the next round end at once.
  await page.locator('course-detail-page').waitFor({ state: 'detached' });
  return time;
};

/** Milliseconds from the tap on the mission's button until its questions are shown. */
export const openMission = (page: Page) => async (): Promise<number> => {
  await page.getByText(MISSION, { exact: true }).first().click();
  // The button may carry either class, so the round works in both states.
  const button = page.locator('mission-detail-page zux-button:is(.start, .continue)');
  await button.waitFor();
  await slowDown(page);
  const time = await timeOfForm(button);
  await slowDown(page, 1);
  await page.locator('mission-form-page').getByRole('button', { name: 'Close' }).click();
  await page.locator('mission-detail-page').waitFor({ state: 'detached' });
  return time;
};

/**
 * Three steps that build on each other: the plans, one lesson for each plan, and then the courses
 * of the seller, made from the ids of the plans.
 */
async function enrol(backend: RunningBackend, count: number): Promise<void> {
  // The middle part of the token is JSON in base64url, and the user's id is read from it without
  // checking the signature.
  const idOf = (token: string): string =>
    (JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString()) as { _id: string })._id;
  const [admin, seller] = [await backend.signIn('admin@marigold.example'), idOf(await backend.signIn('seller@marigold.example'))];
  const { port } = new URL(backend.addressOf('tolvarin'));
  const ask = async (path: string, body: object): Promise<{ _id: string }[]> => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${admin}` };
    const answer = await fetch(`http://localhost:${port}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    // `fetch` doesn't fail on an error status, so without this a refused request would only show
    // later as a missing course.
    if (!answer.ok) throw new Error(await answer.text());
    return (await answer.json()) as { _id: string }[];
  };
  const titles = Array.from({ length: count }, (_, at) => `Course ${String(at).padStart(3, '0')}`);
  const plans = await ask('plans', titles.map((title) => ({ title, isActive: true, group: [seller] }))); // prettier-ignore
  const planIds = plans.map(({ _id }) => _id);
  await ask('missiondescriptions', planIds.map((id) => ({ type: 'lesson', lessonType: 'quizz', title: 'One', order: 1, plansRef: [id] }))); // prettier-ignore
  await ask('businesslogic/courseCreate', { params: { planIds, userIds: [seller] } });
}

/**
 * Counts the requests for the list of courses. It waits first, because notifications of the new courses cause requests of
 * their own.
 */
async function requestsOf(page: Page, last: string): Promise<number> {
  let count = 0;
  // A match counts 1 and everything else 0: the pattern may stand anywhere in the address.
  const onRequest = (request: { url(): string }): void => void (count += Number(/courses|aggregate/.test(request.url())));
  // Leaving the tab first makes the later tap on "Ongoing" a real change, which loads the list
  // while the listener is on.
  await page.getByRole('tab', { name: 'Completed' }).click();
  await page.getByText('Welcome to the store', { exact: true }).first().waitFor();
  await page.waitForTimeout(1000);
  page.on('request', onRequest);
  await page.getByRole('tab', { name: 'Ongoing' }).click();
  // The last row may lie below the visible part, so being in the document is enough.
  await page.getByText(last, { exact: true }).first().waitFor({ state: 'attached' });
  // Requests that follow the first drawing still count during this second.
  await page.waitForTimeout(1000);
  page.off('request', onRequest);
  return count;
}
