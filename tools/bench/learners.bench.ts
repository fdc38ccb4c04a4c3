/** Assigning a course to many people, and showing a page of them with their progress. */
import { chromium } from 'playwright';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const PEOPLE = 1000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden' };
  const ids = Array.from({ length: PEOPLE }, (_, at) => `person-${at}`);
  const plan = (_id: string) => ({ _id, ...own, title: _id, isActive: true, group: ['all'], _acl: acl(['all'], 'office') });
  // Also sets how many plans are made. There is one plan more than rounds, which leaves room for
  // one further call.
  const rounds = 4;
  await backend.fill({
    user: ids.map((_id) => ({ _id, username: _id, ...own, _acl: acl(['all']) })),
    plans: Array.from({ length: rounds + 1 }, (_, at) => plan(`plan-${at}`)),
    missiondescriptions: Array.from({ length: 10 }, (_, at) => ({ _id: `lesson-${at}`, ...own, type: 'lesson', order: at, plansRef: ['plan-0'] })), // prettier-ignore
  });
  // Posts when there is a body and gets otherwise. A status other than 200 throws, so a refused
  // request is never timed as a quick one.
  const ask = async (path: string, body?: object): Promise<unknown[]> => {
    const answer = await backend.call('office', body ? 'POST' : 'GET', `/api/${path}`, body);
    if (answer.status !== 200) throw new Error(`${path}: ${JSON.stringify(answer.body)}`);
    return answer.body as unknown[];
  };
  // Each run takes the next plan, beginning with `plan-0`. With the same plan again, the people
  // would have the course already, and the run would no longer measure assigning it.
  let round = 0;
  // The yardstick's record. One request writes it once for each of the 1,000 people, with only
  // `userRef` differing.
  const record = { ...own, text: 'As long as a course', assignmentDate: new Date(), group: ['all'] };
  await compare(
    '1,000 people get a course, against writing as many records',
    () => ask('businesslogic/courseCreate', { params: { planIds: [`plan-${round++}`], userIds: ids } }),
    () => ask('contacts', ids.map((userRef) => ({ ...record, userRef }))), // prettier-ignore
    { atMost: 2, rounds },
  );

  // The first backend stops before the second starts, so that it takes no time from the pages
  // measured next.
  await backend.stop();
  await comparePages(compare);
}

/**
 * Compares the list of learners with their progress and the same list without: for the latter the test answers the request
 * for it with nothing.
 */
async function comparePages(compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: backend.addressOf('quill'), viewport: { width: 1280, height: 800 } });
  const page = await context.newPage();
  // The route reads this flag at each request, so one open page serves both sides and nothing has
  // to be loaded again between them.
  let isPlain = false;
  await page.route('**/api/courses?**', (route) => (isPlain ? route.fulfill({ json: [] }) : route.continue()));
  const token = await backend.signIn('office@quill.example');
  // Skip the walkthrough and the question whether to keep data on this device.
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=web#/login/${token}?returnUrl=menu/coursesmanager`);
  // Opens the course once for all runs; after that only the tabs change.
  await page.getByText('Selling on a full Saturday', { exact: true }).first().click();
  const people = (withoutProgress: boolean) => async (): Promise<number> => {
    // Has to be set before the "Users" tab is clicked, since that click starts the loading which
    // the route may answer with nothing.
    isPlain = withoutProgress;
    // Leaves the people's tab and waits for a lesson, so that the click on "Users" has to show the
    // list anew in each run.
    await page.getByRole('tab', { name: 'Lessons' }).click();
    await page.locator('zux-section-list .item').first().waitFor();
    return page.evaluate(async () => {
      const start = performance.now();
      // The tabs are in the shadow roots of their bars, where a search from the document does not
      // reach. Hence the bars are found first and their tabs gathered into one list.
      const tabs = [...document.querySelectorAll('zux-tabs')].flatMap((bar) => [...bar.shadowRoot!.querySelectorAll<HTMLElement>('[role=tab]')]); // prettier-ignore
      tabs.find(({ textContent }) => textContent?.includes('Users'))?.click();
      // No named function in here: it would not exist in the page.
      while (
        !document
          .querySelector('app-course-learners zux-grid')
          ?.shadowRoot?.querySelector('zux-ag-grid')
          ?.shadowRoot?.querySelector('[role=gridcell]')
      )
        await new Promise((drawn) => requestAnimationFrame(drawn));
      // The time ends with the first cell of the table, which is looked for through two shadow
      // roots, in the same way with and without progress.
      return performance.now() - start;
    });
  };
  const name = 'The first page of the people of a course with how far they are, against the plain list';
  await compare(name, people(false), people(true), { atMost: 1.5, rounds: 15 });
  await browser.close();
  await backend.stop();
}
