/** How soon people in a call see each other, and what ten calls leave behind. */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';
import type { Compare } from './compare';

const CALLS = 10;
/**
 * Chrome supplies a made-up camera and microphone and grants access without asking, so no device
 * and no click is needed.
 */
const ARGS = ['--no-sandbox', '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];

/** Runs in the page before the client: remembers all cameras and microphones that the page opens. */
const WATCH_DEVICES = `
  window.tracks = [];
  const open = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices);
  if (open) navigator.mediaDevices.getUserMedia = async (request) => {
    const stream = await open(request);
    tracks.push(...stream.getTracks().map((track) => new WeakRef(track)));
    return stream;
  };`;

/** The yardstick: two tabs that connect with each other and do nothing else. */
const BARE = `
  const signals = new BroadcastChannel('signals');
  window.connect = async (isFirst) => {
    const start = performance.now();
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: { width: { ideal: 1280 } } });
    const connection = new RTCPeerConnection();
    for (const track of stream.getTracks()) connection.addTrack(track, stream);
    const video = Object.assign(document.createElement('video'), { muted: true });
    document.body.replaceChildren(video);
    connection.ontrack = ({ streams }) => {
      video.srcObject = streams[0];
      video.play().catch(() => undefined);
    };
    connection.onicecandidate = ({ candidate }) => candidate && signals.postMessage({ candidate: candidate.toJSON() });
    let hasOffered = false;
    const tell = async () => {
      hasOffered = true;
      await connection.setLocalDescription();
      signals.postMessage({ description: connection.localDescription.toJSON() });
    };
    signals.onmessage = async ({ data: { candidate, description, isReady } }) => {
      if (isReady) {
        // The first tab may not have listened yet when the second one said that it is ready: so the second one says it again.
        if (!isFirst) return signals.postMessage({ isReady: true });
        if (!hasOffered) await tell();
        return;
      }
      if (candidate) return connection.addIceCandidate(candidate);
      await connection.setRemoteDescription(description);
      if (description.type === 'offer') await tell();
    };
    signals.postMessage({ isReady: true });
    while (!video.videoWidth) await new Promise(requestAnimationFrame);
    window.finish = () => {
      connection.close();
      for (const track of stream.getTracks()) track.stop();
    };
    return performance.now() - start;
  };`;

export default async function (compare: Compare): Promise<void> {
  const backend = await startBackend();
  const browser = await chromium.launch({ executablePath: findChrome(), args: ARGS });
  const office = await open(browser, backend, 'office@marigold.example', 'menu/chats');
  const store = await open(browser, backend, 'store@marigold.example', 'menu/home');
  // The chat stays open from here on, because `call` presses the button for a video call in it.
  await office.locator('app-chat-lists .row:visible', { hasText: 'Samir Barbier' }).first().click();
  const bare = await openBare(browser, backend);

  await compare('The picture of the other, against a bare connection', () => call(office, store), bare, {
    atMost: 1.5,
    rounds: 5,
  });
  // Taken after the calls of the comparison above, so that what the client loads once for its
  // first call does not look like growth.
  const first = await memoryOf(store);
  for (let time = 0; time < CALLS; time++) await call(office, store);
  const last = await memoryOf(store);
  // Both numbers are known already, and the functions just hand them over. With 20 MB before, up
  // to 24 MB are allowed.
  await compare(
    'The memory after ten more calls',
    () => last,
    () => first,
    { atMost: 1.2, rounds: 1 },
  );
  // One is added on both sides, so that the yardstick is not zero: no live track gives 1 against
  // 1, while a single forgotten one gives 2 and exceeds the limit. A track that has been
  // garbage-collected has no state and does not count.
  const running = "tracks.filter((track) => track.deref()?.readyState === 'live').length + 1";
  await compare(
    'Cameras and microphones that are on after them, and one',
    () => store.evaluate<number>(running),
    () => 1,
    { atMost: 1, rounds: 1 },
  );
  await browser.close();
  await backend.stop();
}

async function open(browser: Browser, backend: RunningBackend, user: string, path: string): Promise<Page> {
  const page = await (await browser.newContext({ baseURL: backend.addressOf('tolvarin') })).newPage();
  const token = await backend.signIn(user);
  await page.addInitScript(knowUser, token);
  // Has to be registered before `goto`: init scripts run ahead of the page's own, so the client
  // finds `getUserMedia` already wrapped and no track escapes the list.
  await page.addInitScript(WATCH_DEVICES);
  await page.goto(`/?device=web#/login/${token}?returnUrl=${path}`);
  return page;
}

/** Milliseconds from answering a call until the caller is seen. */
async function call(office: Page, store: Page): Promise<number> {
  await office.getByRole('button', { name: 'Video call', exact: true }).click();
  await office.getByRole('button', { name: 'Call', exact: true }).click();
  const answer = store.getByRole('button', { name: 'Answer', exact: true });
  // The ringing is over before the clock starts, so the way of the call to the store does not
  // count.
  await answer.waitFor();
  // The clock runs inside the page, from the click itself, so the messages between Playwright and
  // the browser are not measured. `videoWidth` stays 0 until the video knows the size of its
  // picture.
  const time = await answer.evaluate(async (button: HTMLElement) => {
    const start = performance.now();
    button.click();
    const other = 'app-call-people .main zux-call-participant';
    while (!document.querySelector(other)?.shadowRoot?.querySelector('video')?.videoWidth) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
  await store.locator('app-videocall-page footer').getByRole('button', { name: 'End the call' }).click();
  await office.getByRole('button', { name: 'OK', exact: true }).click();
  // The next call may begin only when both pages have left this one, or its buttons would meet the
  // old call.
  for (const page of [office, store]) await page.locator('app-videocall-page').waitFor({ state: 'detached' });
  return time;
}

/**
 * Both tabs belong to one context, because a `BroadcastChannel` reaches only pages of the same
 * origin that share their storage. The function it answers can be run again and again, as each run
 * ends with `finish`.
 */
async function openBare(browser: Browser, backend: RunningBackend): Promise<() => Promise<number>> {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
  const tabs = await Promise.all([context.newPage(), context.newPage()]);
  for (const tab of tabs) {
    // The route answers with an empty page, so nothing of the client runs, yet both tabs stand
    // under the backend's origin.
    await tab.route('**/bare', (route) => route.fulfill({ contentType: 'text/html', body: '<body></body>' }));
    await tab.goto('/bare');
    await tab.evaluate(BARE);
  }
  return async () => {
    // Both have to connect at the same time: each waits for the picture of the other, so one after
    // the other would never end. The first tab makes the offer, and the time of the second is
    // used.
    const [, second] = await Promise.all(tabs.map((tab, at) => tab.evaluate<number>(`connect(${at === 0})`)));
    // Closes the connection and stops the tracks, so that the next round has to open everything
    // anew.
    for (const tab of tabs) await tab.evaluate('finish()');
    return second ?? NaN;
  };
}

async function memoryOf(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  // Collected several times, since what one pass releases can make further objects free for the
  // next.
  for (let time = 0; time < 3; time++) await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  await devtools.detach();
  return usedSize;
}
