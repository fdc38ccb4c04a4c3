/**
 * What a company feels of the work of a whole year: nothing in the morning. The same data, with and without half a million finished missions,
 * their answers and all else that grows. Making them takes some minutes.
 */
import { utils, write } from '@e965/xlsx';
import { once } from 'node:events';
import { readFileSync, rmSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { type Page, chromium } from 'playwright';
import { LocalDatabase } from '../../backend/database/database';
import { launch, launchWith, signIn } from '../../e2e/backend';
import type { LongRunningJob } from '../../src/contract/wire';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';
import { addPastYears } from './past-years';

/**
 * A smaller number in the environment gives a quicker trial run.
 */
const MISSIONS = Number(process.env['MISSIONS'] ?? 500_000);
const PHONE = 'store@marigold.example';
/** Who reads the work of many stores. */
const OFFICE = ['region@marigold.example', 'office@marigold.example', 'admin@marigold.example'];
const MEGABYTE = 2 ** 20;
/** How many phones start at the same time, and how many in all. */
const [AT_ONCE, STARTS] = [8, 80];

/**
 * A recorded request, which `ask` can send again with the token of any user.
 */
interface Call {
  method: string;
  path: string;
  body: string | null;
}

export default async function (compare: Compare): Promise<void> {
  // This first backend serves only to record what the client asks. Both measurements then start a
  // backend anew on the same data folder, so their starting times can be compared.
  const demo = await begun(await launch('backend/main.ts'));
  const calls = new Map<string, Call[]>();
  for (const user of [PHONE, ...OFFICE]) calls.set(user, await callsOf(demo.port, user));
  await demo.end();
  const [before, starting] = [await begun(await launchWith(demo.dataDir, 'backend/main.ts')), 5000];
  // Measures one thing after another, so that they do not slow each other down. The memory is read
  // last, when the backend has done all this work.
  const figures = async ({ port, server, begun }: Begun) => {
    const starts = await timeOfStarts(port, calls.get(PHONE)!);
    const pages: number[] = [];
    for (const user of OFFICE) pages.push(await timeOfPage(port, user, calls.get(user)!));
    const [details, others] = [await timeOfDetails(port), await waitOfOthers(port)];
    return { begun, starts, pages, details, others, memory: memoryOf(server.pid!) };
  };
  const few = await figures(before);
  // The backend ends before the database is opened directly: both use the same folder. For the
  // same reason the database is closed before the next backend starts.
  await before.end();

  const database = new LocalDatabase(demo.dataDir, console.error);
  await addPastYears(database, MISSIONS);
  await database.close();
  const after = await begun(await launchWith(demo.dataDir, 'backend/main.ts'));
  const many = await figures(after);
  await after.end();
  rmSync(demo.dataDir, { recursive: true });

  // Turns milliseconds for each start into starts a second, with one decimal: 120 ms gives 8.3.
  console.log(`  ${Math.round((1000 / few.starts) * 10) / 10} phones start in a second, and ${Math.round((1000 / many.starts) * 10) / 10} with the year`); // prettier-ignore
  const says = (name: string, figure: number, of: number, atMost: number) =>
    compare(name, () => figure, () => of, { rounds: 1, atMost }); // prettier-ignore
  await says("A phone's start with a year's work, against one without", many.starts, few.starts, 1.1);
  // Compares each manager's page with the same page before and takes the largest growth: from 100,
  // 200 and 150 ms to 180, 220 and 400 ms gives 250. The 0 stands in when all pages became faster.
  await says('What the slowest home page of managers takes more, against 0.3 s', Math.max(...many.pages.map((time, at) => time - few.pages[at]!), 0), 300, 1); // prettier-ignore
  await says('The details of all work, against 0.3 s', many.details, 300, 1);
  for (const [click, wait] of Object.entries(many.others))
    await says(`How long others wait for whoever ${click}, against 0.1 s`, wait, 100, 1);
  await says('The memory that it takes more, against 0.4 GB', Math.max(many.memory - few.memory, 0), 400 * MEGABYTE, 1);
  await says('The time until the backend answers, against 5 s', many.begun, starting, 1);
}

type Launched = Awaited<ReturnType<typeof launch>>;
type Begun = Launched & { begun: number };

/** Waits until the backend accepts connections. */
async function begun(launched: Launched): Promise<Begun> {
  const start = performance.now();
  // The first output of the server counts as the sign that it is ready.
  await launched.until(once(launched.server.stdout!, 'data'));
  return { ...launched, begun: performance.now() - start };
}

/** What the client asks when somebody opens it again. */
async function callsOf(port: number, user: string): Promise<Call[]> {
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const context = await browser.newContext({ baseURL: `http://tolvarin.localhost:${port}` });
  const open = async (before?: (page: Page) => void): Promise<Page> => {
    const page = await context.newPage();
    // Listeners are added before the page loads, so the very first requests are caught, too.
    before?.(page);
    await page.goto(user === PHONE ? '/?device=phone' : '/');
    return page;
  };
  const first = await open();
  await first.getByLabel('User name').fill(user);
  const password = first.getByLabel('Password', { exact: true });
  await password.fill('journey');
  await password.press('Enter');
  await first.waitForTimeout(10_000);
  const calls: Call[] = [];
  // The second page shares the context, and so the session, of the first. It records a client that
  // is opened again, without the signing in.
  const later = await open((page) =>
    page.on('request', (request) => {
      const { pathname, search } = new URL(request.url());
      // Some reads are sent as POST and are known by the end of their path: `/api/missions/query`
      // is kept, a POST to `/api/missions` is not. Sending the calls again should not write
      // anything.
      const isRead = request.method() === 'GET' || /(query|count|aggregate\w*|getMissionsUIFields|realtime\w+)$/.test(pathname);
      if (/^\/(api|auth)\//.test(pathname) && isRead)
        calls.push({ method: request.method(), path: pathname + search, body: request.postData() });
    }),
  );
  await later.waitForTimeout(10_000);
  await browser.close();
  return calls;
}

async function ask(port: number, token: string, { method, path, body }: Call): Promise<string> {
  const headers = {
    authorization: `Bearer ${token}`,
    'x-loose-count': 'true',
    ...(body && { 'content-type': 'application/json' }),
  };
  const answer = await fetch(`http://localhost:${port}${path}`, { method, headers, body });
  const text = await answer.text();
  // A refused request ends the bench, as a quick error would otherwise pass for a quick answer.
  if (!answer.ok) throw new Error(`${method} ${path}: ${text}`);
  return text;
}

/** Milliseconds for one of many phones that start at the same time. */
async function timeOfStarts(port: number, calls: Call[]): Promise<number> {
  const token = await signIn(port, PHONE);
  const starts = async (count: number): Promise<void> => {
    // The phones share this count. Each takes a start before it waits for anything, so no start is
    // made twice.
    let left = count;
    const phone = async () => {
      while (left-- > 0) await Promise.all(calls.map((call) => ask(port, token, call)));
    };
    await Promise.all(Array.from({ length: AT_ONCE }, phone));
  };
  // Sixteen starts without measuring, to warm up the backend.
  await starts(AT_ONCE * 2);
  const start = performance.now();
  await starts(STARTS);
  // The whole time divided by all starts: 4,000 ms for 80 gives 50 ms. A single phone waits longer
  // than that, as eight are served side by side.
  return (performance.now() - start) / STARTS;
}

async function timeOfPage(port: number, user: string, calls: Call[]): Promise<number> {
  const token = await signIn(port, user);
  // All calls go out together, so the slowest decides the time of the page.
  return bestOf(() => Promise.all(calls.map((call) => ask(port, token, call))));
}

/** The view that "Details" on the home page of managers opens. */
async function timeOfDetails(port: number): Promise<number> {
  const token = await signIn(port, OFFICE[0]!);
  const body = JSON.stringify({ params: { path: 'homepage_analytics/homepage_analytics', device: 'desktop' } });
  return bestOf(async () => {
    const view = await ask(port, token, { method: 'POST', path: '/api/businesslogic/getTableauUrl', body });
    // The first answer names the address of the view. Only its path is used, as `ask` adds the
    // host and port.
    await ask(port, token, { method: 'GET', path: new URL((JSON.parse(view) as { data: string }).data).pathname, body: null });
  });
}

/** The longest time that a seller waits for a small answer while somebody else asks for much. */
async function waitOfOthers(port: number): Promise<Record<string, number>> {
  const [seller, office] = [await signIn(port, PHONE), await signIn(port, OFFICE[1]!)];
  const post = (path: string, body: object) => ask(port, office, { method: 'POST', path, body: JSON.stringify(body) });
  const where = { status: 'finished', type: 'mission', validated: { neq: false } };
  const finished = JSON.parse(await post('/api/missions/query', { where, limit: 10 })) as { _id: string; title?: string }[];
  // Hands out each mission once, as a click may change it. Two of the clicks take one in each of
  // three rounds, so six of the ten are used.
  const next = () => finished.pop()!;
  const clicks: Record<string, () => Promise<unknown>> = {
    'has a mission done again': () =>
      post('/api/businesslogic/missionValidate', { params: { id: next()._id, status: false, republish: true } }),
    'opens the details': () => timeOfDetails(port),
    'imports a sheet of one mission': () => importSheet(port, office, next()),
  };
  const smallAsk = {
    method: 'POST',
    path: '/api/missions/query',
    body: JSON.stringify({ where: { status: 'booked' }, limit: 5 }),
  };
  const waits: Record<string, number> = {};
  for (const [name, click] of Object.entries(clicks)) {
    const rounds: number[] = [];
    for (let round = 0; round < 3; round++) {
      let isOver = false;
      // The flag is set whether the click succeeds or fails, as the loop below runs until then.
      const clicked = click().finally(() => (isOver = true));
      let longest = 0;
      while (!isOver) {
        const start = performance.now();
        await ask(port, seller, smallAsk);
        longest = Math.max(longest, performance.now() - start);
        // The pause between two questions is not part of the measured wait.
        await pause(20);
      }
      await clicked;
      rounds.push(longest);
    }
    // The longest wait of each round counts, then the best round: 80, 45 and 60 ms give 45. A
    // chance delay in one round does not spoil the figure.
    waits[name] = Math.min(...rounds);
  }
  return waits;
}

async function importSheet(port: number, token: string, { _id, title = '' }: { _id: string; title?: string }): Promise<void> {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([['_id', 'title', 'address'], [_id, title, 'Quay 1']]), 'Missions'); // prettier-ignore
  const body = new FormData();
  body.set('file', new Blob([write(book, { type: 'buffer', bookType: 'xlsx' }) as Buffer<ArrayBuffer>]), 'missions.xlsx');
  // No content type here: `fetch` sets it for a form, with the boundary between its parts.
  const headers = { authorization: `Bearer ${token}` };
  const sent = await fetch(`http://localhost:${port}/public/missions/import`, { method: 'POST', headers, body });
  if (!sent.ok) throw new Error(`The sheet was not taken: ${await sent.text()}`);
  // The answer to the upload is only a job. Asking until its progress reaches 1 makes the click
  // last as long as the import itself.
  for (let job = (await sent.json()) as LongRunningJob; job.progress < 1;) {
    await pause(20);
    job = JSON.parse(await ask(port, token, { method: 'GET', path: `/public/jobs/${job._id}`, body: null })) as LongRunningJob;
    const [error] = (job.data?.output as { errors?: unknown[] } | undefined)?.errors ?? [];
    if (error) throw new Error(JSON.stringify(error));
  }
}

async function bestOf(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  // The best of five rounds is the one that other work on the computer disturbed least.
  return Math.min(...times);
}

/** The memory of a process without the data that the system keeps of files. */
const memoryOf = (pid: number): number =>
  Number(/RssAnon:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) * 1024;
