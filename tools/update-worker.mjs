/**
 * Writes the service worker of the built client. It answers the start page from the device's copy and fetches the present
 * one from the server meanwhile; a reload gets the server's page. Texts, settings, pictures and the like come from the
 * device only when there is no network, or when nobody answers. The worker differs with each build, so browsers notice a new
 * one.
 */
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Runs in the browser, to which it is sent with its comments. */
function serveStart() {
  const start = new URL('./', location.href).href;
  const isStart = ({ mode, url }) => mode === 'navigate' && url.split(/[?#]/)[0] === start;
  const NEEDED = ['assets/i18n/*.json', 'assets/*/variant.json', 'assets/*.svg', 'assets/lottie/*.json', 'assets/*.wasm'];
  const isNeeded = ({ url }) =>
    url.startsWith(start) &&
    /^assets\/((i18n|lottie)\/[^/]+\.json|.+\/variant\.json|.+\.(svg|wasm))$/.test(url.slice(start.length));

  // When the device's storage is full or broken, the server's answers must still arrive.
  const keep = (url, answer) =>
    caches
      .open('start')
      .then((all) => all.put(url, answer))
      .catch(() => undefined);
  const findKept = (url) => caches.match(url).catch(() => undefined);
  // The login's texts are also in the full dictionary.
  const giveKept = async (url) =>
    (await findKept(url)) ?? (await findKept(url.replace('-start.json', '.json'))) ?? Response.error();
  const fetchAndKeep = async (event, url, options) => {
    const answer = await fetch(url, { cache: 'no-cache', ...options });
    if (answer.ok) event.waitUntil(keep(url, answer.clone()));
    return answer;
  };
  // Where nobody answers, the device's copy is given after these milliseconds, and then at once until the server is back.
  const PATIENCE = 2000;
  let isSilent = false;
  /** The server's answer, or what the device has in its place when it fails or does not come. */
  const orKept = (fetched, giveInstead, patience = PATIENCE) => {
    const instead = new Promise((resolve) => {
      const giveUp = async () => {
        isSilent = true;
        const kept = await giveInstead();
        if (kept.ok) resolve(kept);
      };
      const timer = setTimeout(giveUp, isSilent ? 0 : patience);
      const stop = () => {
        isSilent = false;
        clearTimeout(timer);
      };
      fetched.then(stop, stop);
    });
    return Promise.race([fetched, instead]).catch(giveInstead);
  };
  // The browser has to follow redirects itself; they are not kept.
  const fetchStart = (event) => fetchAndKeep(event, start, { redirect: 'manual' });
  const giveStart = async (isReload, renewing) => {
    const kept = await findKept(start);
    return kept && !isReload ? kept : orKept(renewing, () => kept ?? Response.error(), 3 * PATIENCE);
  };

  addEventListener('message', (event) => {
    const { type, urls = [] } = event.data ?? {};
    if (type === 'SKIP_WAITING') globalThis.skipWaiting();
    // Files that the first page loaded before there was a worker.
    const needed = type === 'KEEP' ? urls.filter((url) => isNeeded({ url })) : [];
    event.waitUntil(Promise.allSettled(needed.map((url) => fetchAndKeep(event, url))));
  });
  addEventListener('install', (event) => {
    event.waitUntil(fetchStart(event));
    // Other requests go straight to the network, which is faster, where browsers know `addRoutes`.
    const through = NEEDED.map((urlPattern) => ({ condition: { urlPattern }, source: 'fetch-event' }));
    const beside = ['cors', 'no-cors', 'same-origin'].map((requestMode) => ({ condition: { requestMode }, source: 'network' }));
    event.addRoutes?.([...through, ...beside]).catch(() => undefined);
  });
  // Serve the open page at once: the network may be gone at the next start.
  addEventListener('activate', (event) => event.waitUntil(globalThis.clients.claim()));
  addEventListener('fetch', (event) => {
    const { request } = event;
    if (isStart(request)) {
      const renewing = fetchStart(event);
      event.waitUntil(renewing.catch(() => undefined));
      event.respondWith(giveStart(/^(no-cache|reload)$/.test(request.cache), renewing));
    } else if (isNeeded(request)) {
      event.respondWith(orKept(fetchAndKeep(event, request.url), () => giveKept(request.url)));
    }
  });
}

const folder = process.argv[2] ?? 'dist/client';

// The start page names all files by the hashes of their content, so it differs with each build.
const build = createHash('sha256')
  .update(await readFile(join(folder, 'index.html')))
  .digest('hex');
await writeFile(join(folder, 'update-worker.js'), `/* ${build} */\n(${serveStart})();\n`);
