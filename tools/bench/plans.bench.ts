/** Building a course: sorting its lessons, copying it, and playing a course package within it. */
import { type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { startServices } from '../../e2e/services';
import { knowUser } from '../../e2e/known-user';
import { coursePackage } from '../../backend/testing/package-files';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

/**
 * The titles of the comparisons spell out 300 and 50, so they have to change together with these
 * numbers.
 */
const LESSONS = 300;
const COPIED = 50;
const FILES = 60;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: backend.addressOf('quelm'), viewport: { width: 1280, height: 800 } });
  const token = await backend.signIn('admin@quill.example');
  const api = apiOf(backend, token);

  await makeCourse(api, 'Long', LESSONS);
  const editor = await openEditor(await context.newPage(), token);
  const moved = await moveLesson(editor);
  // The move is already over, so both comparisons only read its stored counts, and one round is
  // enough. Two rows is the measure for the second, because a lesson that changes places with its
  // neighbour gives a new place to just those two.
  await compare('Requests for one moved lesson of 300, against one', () => moved.requests, () => 1, { atMost: 1, rounds: 1 }); // prettier-ignore
  await compare('Rows that are drawn again, against those whose place has changed', () => moved.drawn, () => 2, { atMost: 1, rounds: 1 }); // prettier-ignore
  await editor.close();

  const planId = await makeCourse(api, 'Copied', COPIED);
  const services = await context.newPage();
  await startServices(services, token);
  await compare(
    'The copy of a course with 50 lessons, against writing as many records',
    () => services.evaluate(async (_id) => (await window.services).planCopies.clone([{ _id }]), planId),
    () =>
      services.evaluate(async (id) => {
        // This runs within the page, which is why the id is handed over as an argument: the
        // function cannot see variables of the test.
        const { broker, firstValueFrom } = await window.services;
        const { data } = await firstValueFrom(
          broker.getAll({ collectionName: 'missiondescriptions', limit: -1, filters: [[{ field: 'plansRef', operator: { _id: 'inq' }, value: [id] }]] }), // prettier-ignore
        );
        // The clock starts after the lessons have been read, so this side counts only the writing
        // of one plan and its lessons.
        const start = performance.now();
        const plan = await firstValueFrom(broker.create('plans', { title: 'Written' }));
        // Each record drops the _id of the lesson it was read from and refers to the new plan;
        // otherwise it would still carry the identity of the original.
        const records = data.map(({ _id: _, ...lesson }) => ({ ...lesson, plansRef: [plan._id] }));
        await broker.saveMultiple('missiondescriptions', records);
        return performance.now() - start;
      }, planId),
    { atMost: 2, rounds: 9 },
  );

  const [packed, plain] = await packageAddresses(backend, token);
  const player = await context.newPage();
  await compare('The pages of a package, against the same files served plainly', loading(player, packed), loading(player, plain), { atMost: 1.2, rounds: 15 }); // prettier-ignore
  await browser.close();
  await backend.stop();
}

/**
 * A result of type never can be cast to any shape, so each caller states the one it expects.
 */
type Api = (path: string, body: unknown, headers?: object) => Promise<never>;

function apiOf(backend: RunningBackend, token: string): Api {
  return async (path, body) => {
    // A form goes out without a content type of its own, because fetch has to add the one with the
    // boundary between the parts. Everything else is sent as JSON.
    const isForm = body instanceof FormData;
    const answer = await fetch(`http://localhost:${portOf(backend)}/${path}`, {
      method: 'POST',
      body: isForm ? body : JSON.stringify(body),
      headers: { Authorization: `Bearer ${token}`, ...(!isForm && { 'Content-Type': 'application/json' }) },
    });
    if (!answer.ok) throw new Error(await answer.text());
    return (await answer.json()) as never;
  };
}

const portOf = (backend: RunningBackend): string => new URL(backend.addressOf('quelm')).port;

/**
 * Creates the plan first, as every lesson needs its _id in plansRef. The title also serves as the
 * uid of the only section, and the lessons name it in sectionUid.
 */
async function makeCourse(api: Api, title: string, count: number): Promise<string> {
  const sections = [{ uid: title, title: 'All of it', order: 0 }];
  const { _id } = (await api('api/plans', { title, sections, isActive: true })) as { _id: string };
  const question = { name: 'q', type: 'select', title: 'Which?', values: ['a', 'b', 'c'], answer: ['a'] };
  // order counts from 1 and orderInSection from 0: the first lesson has 1 and 0, the last of 300
  // has 300 and 299.
  const lesson = (_: unknown, at: number) => ({
    type: 'lesson',
    lessonType: 'quizz',
    title: `Lesson ${at}`,
    points: 5,
    duration: 3,
    plansRef: [_id],
    order: at + 1,
    orderInSection: at,
    sectionUid: title,
    section: 'All of it',
    slides: [{ items: [question] }],
  });
  await api('api/missiondescriptions', Array.from({ length: count }, lesson));
  return _id;
}

async function openEditor(page: Page, token: string): Promise<Page> {
  // An init script runs before the scripts of a page, but only from the next navigation on, so it
  // has to be added before goto.
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=web#/login/${token}?returnUrl=menu/coursesmanager`);
  await page.getByText('Long', { exact: true }).click();
  // Lesson 299 is the last one, as the titles count from 0. It only has to be in the document, not
  // visible.
  await page.getByText(`Lesson ${LESSONS - 1}`, { exact: true }).waitFor({ state: 'attached' });
  // Whatever the editor still requests or draws during this second stays out of the counts of
  // moveLesson, which start later.
  await page.waitForTimeout(1000);
  return page;
}

/** Moves a lesson, and answers the requests and the rows that are drawn anew; a row counts when its menu is drawn. */
async function moveLesson(page: Page): Promise<{ requests: number; drawn: number }> {
  let requests = 0;
  // The test turns into 1 or 0, so one request adds at most 1, even if its address contains both
  // words.
  page.on('request', (request) => (requests += Number(/missiondescriptions|plans/.test(request.url()))));
  // nth counts from 0, so this is the eleventh lesson, which has neighbours on both sides. The
  // arrow key below acts on whatever has the focus.
  await page.locator('zux-section-list .item .draggable').nth(10).focus();
  await page.evaluate(() => {
    const list = document.querySelector('zux-section-list')!.shadowRoot!;
    Object.assign(window, { drawnRows: 0 });
    for (const menu of list.querySelectorAll<HTMLElement & { performUpdate(): unknown }>('.item zux-context-menu')) {
      // Lit calls performUpdate for each drawing of an element. The wrapper set on the element
      // hides the method of its class, and the bound original still does the drawing. The counter
      // lives on window, where the last evaluate can read it.
      const update = menu.performUpdate.bind(menu);
      menu.performUpdate = () => {
        (window as unknown as { drawnRows: number }).drawnRows++;
        return update();
      };
    }
  });
  await page.keyboard.press('ArrowDown');
  await page.waitForTimeout(1500);
  return { requests, drawn: await page.evaluate(() => (window as unknown as { drawnRows: number }).drawnRows) };
}

/** The addresses of a page with many scripts, once within a course package and once from a plain file server. */
async function packageAddresses(backend: RunningBackend, token: string): Promise<[string, string]> {
  const api = apiOf(backend, token);
  // 60 scripts of 20,000 bytes make 1.2 MB for each load. The package and the plain server get the
  // same page and the same scripts, so only the way of serving them differs.
  const scripts = Array.from({ length: FILES }, (_, at) => [`s${at}.js`, new Uint8Array(20_000).fill(32)] as const);
  const page = scripts.map(([name]) => `<script src="${name}"></script>`).join('');
  const form = new FormData();
  form.append('file', new Blob([coursePackage('Many files', { All: page }, '1.2', Object.fromEntries(scripts)) as BlobPart]), 'a.zip'); // prettier-ignore
  const { jobId } = (await api('scorm/courses/import', form)) as { jobId: string };
  let courseId: string | undefined;
  while (!courseId) {
    const headers = { Authorization: `Bearer ${token}` };
    const answer = await fetch(`http://localhost:${portOf(backend)}/scorm/courses/import_status/${jobId}`, { headers });
    const status = (await answer.json()) as { importResult?: { course: { _id: string } } };
    // The status has no importResult until the import is done, so courseId stays undefined and the
    // loop asks again.
    courseId = status.importResult?.course._id;
  }
  const { launchLink } = (await api('scorm/registrations', { courseId })) as { launchLink: string };
  return [`${launchLink}files/page0.html`, await servePlainly(page, scripts)];
}

/**
 * Writes the page and its scripts into a new temporary folder and serves that from a free port,
 * which the system picks for port 0.
 */
async function servePlainly(page: string, scripts: (readonly [string, Uint8Array])[]): Promise<string> {
  const { mkdtempSync, writeFileSync } = await import('node:fs');
  const [{ tmpdir }, { join }] = [await import('node:os'), await import('node:path')];
  const [{ default: fastify }, { default: files }] = [await import('fastify'), await import('@fastify/static')];
  const root = mkdtempSync(join(tmpdir(), 'plain-'));
  writeFileSync(join(root, 'page0.html'), page);
  for (const [name, content] of scripts) writeFileSync(join(root, name), content);
  const app = fastify({ forceCloseConnections: true });
  await app.register(files, { root });
  const address = await app.listen({ port: 0, host: 'localhost' });
  // Nothing closes this server, so unref keeps it from holding the process open after the bench
  // has finished.
  app.server.unref();
  return `${address.replace('127.0.0.1', 'localhost').replace('[::1]', 'localhost')}/page0.html`;
}

/**
 * Gives a function that loads the address once for each call. The cache is emptied before the
 * clock starts, or later rounds would not fetch the scripts again. goto waits for the load event,
 * and so for all scripts of the page.
 */
const loading = (page: Page, address: string) => async (): Promise<number> => {
  const session = await page.context().newCDPSession(page);
  await session.send('Network.clearBrowserCache');
  const start = performance.now();
  await page.goto(address);
  return performance.now() - start;
};
