/** How soon a live video is seen, and whether ten viewers still get all pictures. */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

/**
 * Chrome films a test picture instead of a real camera and grants the permission without asking.
 */
const ARGS = ['--no-sandbox', '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
const WATCHERS = 10;
const SETTLED_MS = 10_000;
const COUNTED_MS = 8_000;

/** The yardstick: one tab that films and one that watches, and nothing else. */
const FILM = `(async () => {
  const signals = new BroadcastChannel('signals');
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: { width: 540, height: 960 } });
  let connection;
  signals.onmessage = async ({ data: { candidate, description } }) => {
    if (candidate) return connection.addIceCandidate(candidate);
    if (description) return connection.setRemoteDescription(description);
    connection?.close();
    connection = new RTCPeerConnection();
    connection.onicecandidate = ({ candidate }) => candidate && signals.postMessage({ candidate: candidate.toJSON() });
    for (const track of stream.getTracks()) connection.addTrack(track, stream);
    await connection.setLocalDescription();
    signals.postMessage({ description: connection.localDescription.toJSON() });
  };
})()`;
/**
 * The empty message asks the filming tab for a fresh connection. That tab closes its former one
 * and sends an offer, and `setLocalDescription` without an argument makes the answer here.
 * Candidates travel both ways over the same channel, which doesn't bring a tab its own messages
 * back.
 */
const WATCH = `(async () => {
  const start = performance.now();
  const signals = new BroadcastChannel('signals');
  const connection = new RTCPeerConnection();
  const video = Object.assign(document.createElement('video'), { muted: true });
  document.body.replaceChildren(video);
  connection.ontrack = ({ streams }) => {
    video.srcObject = streams[0];
    video.play().catch(() => undefined);
  };
  connection.onicecandidate = ({ candidate }) => candidate && signals.postMessage({ candidate: candidate.toJSON() });
  signals.onmessage = async ({ data: { candidate, description } }) => {
    if (candidate) return connection.addIceCandidate(candidate);
    await connection.setRemoteDescription(description);
    await connection.setLocalDescription();
    signals.postMessage({ description: connection.localDescription.toJSON() });
  };
  signals.postMessage({});
  while (!video.videoWidth) await new Promise(requestAnimationFrame);
  connection.close();
  signals.close();
  return performance.now() - start;
})()`;
/**
 * Kept as text because it is put into expressions that run in the page. It gives undefined while
 * the chat or its video is missing.
 */
const VIDEO = `document.querySelector('zux-broadcast-chat')?.shadowRoot?.querySelector('video')`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ARGS });
  const region = await open(browser, backend, 'region@marigold.example');
  await region.getByRole('button', { name: 'New', exact: true }).click();
  await region.getByRole('textbox', { name: 'Title' }).fill('Live');
  await region.getByRole('button', { name: 'Continue' }).click();
  await region.getByRole('button', { name: 'Start live video' }).click();
  // The broadcast has to be running before anybody opens the story. This tab stays open to the
  // end, since it is the source of all pictures.
  await region.locator('.badge', { hasText: 'Live' }).waitFor();

  const office = await open(browser, backend, 'office@marigold.example');
  const context = await browser.newContext({ bypassCSP: true, baseURL: backend.addressOf('tolvarin') });
  const [films, watches] = await Promise.all([context.newPage(), context.newPage()]);
  for (const tab of [films, watches]) {
    // The test itself answers this address with an empty page. Both tabs thereby share an origin,
    // which the channel between them needs, and carry nothing of the app.
    await tab.route('**/bare', (route) => route.fulfill({ contentType: 'text/html', body: '<body></body>' }));
    await tab.goto('/bare');
  }
  // The script ends only after it has the camera and listens, so the first empty message of
  // `WATCH` isn't lost.
  await films.evaluate(FILM);
  await compare(
    'The first picture, against a bare connection',
    () => watch(office),
    () => watches.evaluate<number>(WATCH),
    {
      atMost: 3,
      rounds: 5,
    },
  );
  // The yardstick's camera and connection would otherwise take computing time from the viewers
  // counted below.
  await context.close();

  const pages = [office];
  await openStory(office);
  // Has to be counted before the others join.
  const alone = await picturesOf(pages);
  // The office is the first viewer. The nine others alternate, which makes five for the store and
  // four for the seller, both below the limit of six.
  while (pages.length < WATCHERS) {
    // Several accounts take turns, because one user can watch on six devices at most.
    const page = await open(browser, backend, `${pages.length % 2 ? 'store' : 'seller'}@marigold.example`);
    await openStory(page);
    pages.push(page);
  }
  // With 30 pictures a second alone and 27 for the slowest of ten, the ratio is 30 / 27 = 1.11,
  // just at the limit of 1 / 0.9. So each viewer has to keep nine tenths.
  const together = await picturesOf(pages);
  // Dividing by the pictures of each of ten gives a greater ratio, the fewer pictures they get.
  await compare(
    'The pictures of one alone, against those of each of ten',
    () => alone,
    () => together,
    {
      atMost: 1 / 0.9,
      rounds: 1,
    },
  );
  await browser.close();
  await backend.stop();
}

const story = (page: Page) => page.locator('app-story-wizard button', { hasText: 'Victor' });

/**
 * Each viewer gets a context of its own, so several tabs of one account don't share storage or a
 * session.
 */
async function open(browser: Browser, backend: RunningBackend, user: string): Promise<Page> {
  const page = await (await browser.newContext({ bypassCSP: true, baseURL: backend.addressOf('tolvarin') })).newPage();
  const token = await backend.signIn(user);
  await page.addInitScript(knowUser, token);
  await page.goto(`/?device=web#/login/${token}?returnUrl=menu/feeds`);
  return page;
}

async function openStory(page: Page): Promise<void> {
  await story(page).click();
  // A video has the width 0 until its size is known, so a greater one means that the stream has
  // arrived.
  await page.waitForFunction(`${VIDEO}?.videoWidth > 0`);
}

/** Milliseconds from the tap on the story until the first picture is seen. */
async function watch(page: Page): Promise<number> {
  // The button is awaited first, so that the time starts with the tap and not with the loading of
  // the feed.
  await story(page).waitFor();
  const time = await story(page).evaluate(async (button: HTMLElement) => {
    const start = performance.now();
    button.click();
    while (!document.querySelector('zux-broadcast-chat')?.shadowRoot?.querySelector('video')?.videoWidth) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  // The loop above would find the old video in the next round and end at once if the watcher page
  // were still there.
  await page.locator('app-watcher-page').waitFor({ state: 'detached' });
  return time;
}

/** The pictures a second of the viewer who gets the fewest. */
async function picturesOf(pages: Page[]): Promise<number> {
  // Asks all pages at the same time, so that their counts belong to nearly the same moment.
  const count = () =>
    Promise.all(pages.map((page) => page.evaluate<number>(`${VIDEO}.getVideoPlaybackQuality().totalVideoFrames`)));
  // The first seconds of a stream are uneven and are left out. Waiting on one page is enough, as
  // the others play on meanwhile.
  await pages[0]?.waitForTimeout(SETTLED_MS);
  const [start, before] = [performance.now(), await count()];
  await pages[0]?.waitForTimeout(COUNTED_MS);
  const after = await count();
  // The real time is used and not the planned 8 seconds, since asking ten pages takes a while too.
  const seconds = (performance.now() - start) / 1000;
  // The counter runs from the start of the video, so the earlier count is subtracted: from 300 to
  // 540 in 8 seconds makes 30 a second.
  return Math.min(...after.map((pictures, at) => (pictures - (before[at] ?? 0)) / seconds));
}
