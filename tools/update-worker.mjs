/**
 * Writes the service worker of the built client. It gives the page with which the client starts from the device, and asks the
 * server for the next one meanwhile; whoever reloads gets the server's. Texts, settings and drawings come from the device only
 * without a network. It differs from build to build: so browsers notice a new one.
 */
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Runs in the browser. */
function serveStart() {
  const start = new URL('./', location.href).href;
  const isStart = ({ mode, url }) => mode === 'navigate' && url.split(/[?#]/)[0] === start;
  const NEEDED = ['assets/i18n/*.json', 'assets/*/variant.json', 'assets/*.svg'];
  const isNeeded = (url) => url.startsWith(start) && /\/assets\/(i18n\/[^/]+\.json|.+\/variant\.json|.+\.svg)$/.test(url);

  const fetchAndKeep = async (asked) => {
    const answer = await fetch(asked, { cache: 'no-cache' });
    if (answer.ok) await (await caches.open('start')).put(asked, answer.clone());
    return answer;
  };
  // The texts of the login are among those that whoever was in had.
  const giveKept = async (url) =>
    (await caches.match(url)) ?? (await caches.match(url.replace('-start.json', '.json'))) ?? Response.error();
  const giveStart = async (isReload, renewing) => {
    const kept = await caches.match(start);
    return kept && !isReload ? kept : renewing.catch(() => kept ?? Response.error());
  };

  addEventListener('message', (event) => {
    const { type, files = [] } = event.data ?? {};
    if (type === 'SKIP_WAITING') globalThis.skipWaiting();
    if (type === 'KEEP') event.waitUntil(Promise.allSettled(files.filter(isNeeded).map(fetchAndKeep)));
  });
  addEventListener('install', (event) => {
    event.waitUntil(fetchAndKeep(start));
    // Nothing else has to pass here, which would take its time. Not every browser can be told so.
    const through = NEEDED.map((urlPattern) => ({ condition: { urlPattern }, source: 'fetch-event' }));
    const beside = ['cors', 'no-cors', 'same-origin'].map((requestMode) => ({ condition: { requestMode }, source: 'network' }));
    event.addRoutes?.([...through, ...beside]).catch(() => undefined);
  });
  addEventListener('fetch', (event) => {
    const { request } = event;
    if (isStart(request)) {
      const renewing = fetchAndKeep(start);
      event.waitUntil(renewing.catch(() => undefined));
      event.respondWith(giveStart(request.cache !== 'default', renewing));
    } else if (isNeeded(request.url)) {
      event.respondWith(fetchAndKeep(request.url).catch(() => giveKept(request.url)));
    }
  });
}

const folder = process.argv[2] ?? 'dist/client';

// The index names the files of the build, which bear the hashes of their content.
const build = createHash('sha256')
  .update(await readFile(join(folder, 'index.html')))
  .digest('hex');
await writeFile(join(folder, 'update-worker.js'), `/* ${build} */\n(${serveStart})();\n`);
