/**
 * Writes the service worker of the built client. It gives the page with which the client starts from the device, and asks the
 * server for the next one meanwhile; whoever reloads gets the server's. Texts, settings, drawings and the like come from the device
 * only without a network. It differs from build to build: so browsers notice a new one.
 */
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Runs in the browser. */
function serveStart() {
  const start = new URL('./', location.href).href;
  const isStart = ({ mode, url }) => mode === 'navigate' && url.split(/[?#]/)[0] === start;
  const NEEDED = ['assets/i18n/*.json', 'assets/*/variant.json', 'assets/*.svg', 'assets/lottie/*.json', 'assets/*.wasm'];
  const isNeeded = ({ url }) =>
    url.startsWith(start) &&
    /^assets\/((i18n|lottie)\/[^/]+\.json|.+\/variant\.json|.+\.(svg|wasm))$/.test(url.slice(start.length));

  // On a device that is full, or whose storage is broken, the answers of the server must still arrive.
  const keep = (url, answer) =>
    caches
      .open('start')
      .then((all) => all.put(url, answer))
      .catch(() => undefined);
  const findKept = (url) => caches.match(url).catch(() => undefined);
  // The texts of the login are among those of whoever was in.
  const giveKept = async (url) =>
    (await findKept(url)) ?? (await findKept(url.replace('-start.json', '.json'))) ?? Response.error();
  const fetchAndKeep = async (event, url, options) => {
    const answer = await fetch(url, { cache: 'no-cache', ...options });
    if (answer.ok) event.waitUntil(keep(url, answer.clone()));
    return answer;
  };
  // Where the server leads elsewhere the browser has to follow by itself, and nothing is kept.
  const fetchStart = (event) => fetchAndKeep(event, start, { redirect: 'manual' });
  const giveStart = async (isReload, renewing) => {
    const kept = await findKept(start);
    return kept && !isReload ? kept : renewing.catch(() => kept ?? Response.error());
  };

  addEventListener('message', (event) => {
    const { type, urls = [] } = event.data ?? {};
    if (type === 'SKIP_WAITING') globalThis.skipWaiting();
    // The first page had these before there was a worker.
    const needed = type === 'KEEP' ? urls.filter((url) => isNeeded({ url })) : [];
    event.waitUntil(Promise.allSettled(needed.map((url) => fetchAndKeep(event, url))));
  });
  addEventListener('install', (event) => {
    event.waitUntil(fetchStart(event));
    // Nothing else has to pass here, which would take its time. Not every browser can be told so.
    const through = NEEDED.map((urlPattern) => ({ condition: { urlPattern }, source: 'fetch-event' }));
    const beside = ['cors', 'no-cors', 'same-origin'].map((requestMode) => ({ condition: { requestMode }, source: 'network' }));
    event.addRoutes?.([...through, ...beside]).catch(() => undefined);
  });
  // Whoever comes for the first time may lose the network before the next start.
  addEventListener('activate', (event) => event.waitUntil(globalThis.clients.claim()));
  addEventListener('fetch', (event) => {
    const { request } = event;
    if (isStart(request)) {
      const renewing = fetchStart(event);
      event.waitUntil(renewing.catch(() => undefined));
      event.respondWith(giveStart(/^(no-cache|reload)$/.test(request.cache), renewing));
    } else if (isNeeded(request)) {
      event.respondWith(fetchAndKeep(event, request.url).catch(() => giveKept(request.url)));
    }
  });
}

const folder = process.argv[2] ?? 'dist/client';

// The index names the files of the build, which bear the hashes of their content.
const build = createHash('sha256')
  .update(await readFile(join(folder, 'index.html')))
  .digest('hex');
await writeFile(join(folder, 'update-worker.js'), `/* ${build} */\n(${serveStart})();\n`);
