/**
 * Writes the service worker of the built client. It answers the start page from the device's copy; a reload gets the server's
 * page. Texts, settings, pictures and the like come from the device only when there is no network, or when nobody answers. The
 * worker differs with each build, so browsers notice a new one: it brings the code that this device needs before it replaces
 * the start page, so that no start lacks its code.
 */
import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Runs in the browser, to which it is sent with its comments. */
function serveStart(build) {
  const start = new URL('./', location.href).href;
  // In a frame of another website, the server says whether the page may open.
  const isStart = ({ mode, url }) => mode === 'navigate' && url.split(/[?#]/)[0] === start && !url.includes('?guests');
  const isReload = ({ cache }) => /^(no-cache|reload)$/.test(cache);
  const isBelow = (url, names) => url.startsWith(start) && names.test(url.slice(start.length));
  const NEEDED = [
    'assets/i18n/*.json',
    'assets/*/variant.json',
    'assets/*.svg',
    'assets/lottie/*.json',
    'assets/*.wasm',
    'assets/photos/*',
  ];
  const isNeeded = (url) => isBelow(url, /^assets\/((i18n|lottie)\/[^/]+\.json|.+\/variant\.json|photos\/.+|.+\.(svg|wasm))$/);
  // These files never change. Without a network Chromium answers them from its own store, which is the fastest. WebKit does
  // not, so there they are kept here.
  const CODE = ['*.js', '*.css', 'offline-*.json', 'media/*.woff2'];
  const keepsCode = !('userAgentData' in navigator);
  const isCode = (url) => keepsCode && isBelow(url, /^([\w-]+-\w{8}\.(js|css|json)|media\/[\w-]+\.woff2)$/);
  const CODE_OF = 'code-';
  /** Where a file is kept: code with its build, as it goes when that has been replaced. Fonts stay. */
  const placeOf = (url) => (isCode(url) && !isBelow(url, /^media/) ? CODE_OF + build : 'start');

  // When the device's storage is full or broken, the server's answers must still arrive.
  const keep = (url, answer) =>
    caches
      .open(placeOf(url))
      .then((all) => all.put(url, answer))
      .catch(() => undefined);
  const findKept = (url) => caches.match(url).catch(() => undefined);
  // The login's texts are also in the full dictionary.
  const giveKept = async (url) =>
    (await findKept(url)) ?? (await findKept(url.replace('-start.json', '.json'))) ?? Response.error();
  /** The server is away, or the network wants a login first. */
  const isOfGateway = ({ status }) => /^(50[234]|511)$/.test(status);
  /**
   * Fails when somebody else answers in the server's place: a gateway whose server is away, or a Wi-Fi that shows its login
   * whatever is asked. None of these files is a page.
   */
  const fetchOwn = async (...asked) => {
    const answer = await fetch(...asked);
    const isForeign = isOfGateway(answer) || (answer.ok && /html/.test(answer.headers.get('content-type')));
    if (isForeign) throw new Error(`Somebody else answers: ${answer.status}`);
    return answer;
  };
  const fetchAndKeep = async (event, url, options = { cache: 'no-cache' }) => {
    const answer = await fetchOwn(url, options);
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

  const giveCode = async (event) => {
    const { url, cache } = event.request;
    const kept = await findKept(url);
    return kept && !isReload(event.request)
      ? kept
      : orKept(fetchAndKeep(event, url, { cache, mode: 'same-origin' }), () => kept ?? Response.error());
  };
  /** Brings a file of this build to the device. Code that has not changed is there already. */
  const bring = async (file) => {
    const url = new URL(file, start).href;
    const answer = (isCode(url) && (await findKept(url))) || (await fetchOwn(url, { priority: 'low' }));
    // The former build had a text or picture that is not needed any more.
    if (!answer.ok && isNeeded(url)) return caches.open('start').then((all) => all.delete(url));
    if (!answer.ok) throw new Error(`The file ${file} does not come: ${answer.status}`);
    if (isCode(url) || isNeeded(url)) return keep(url, answer);
    // The browser caches a file only when it was read to its end.
    return answer.blob();
  };
  /** People's own requests go first: a few files at once. */
  const AT_ONCE = 4;
  const bringAll = async (files, bringOne = bring) => {
    const left = files.values();
    const work = async () => {
      for (const file of left) await bringOne(file);
    };
    await Promise.all(Array.from({ length: AT_ONCE }, work));
  };

  /** The server's start page. It fails when another page comes, such as the login of a Wi-Fi: only ours names its parts. */
  const fetchStart = async () => {
    const answer = await fetch(start, { cache: 'no-cache', redirect: 'manual' });
    // With https only the server itself can send people elsewhere, and the browser has to follow.
    const isSentOn = answer.type === 'opaqueredirect' && location.protocol === 'https:';
    const isRefusal = answer.status >= 400 && !isOfGateway(answer);
    if (isSentOn || isRefusal) return answer;
    if (!(await answer.clone().text()).includes('clientParts=')) throw new Error('Somebody else answers.');
    return answer;
  };
  /** Texts and pictures, whose names are the same in each build. */
  const findNeeded = async () => {
    const all = await caches.open('start').then((kept) => kept.keys());
    return all.flatMap(({ url }) => (isNeeded(url) ? url : []));
  };
  /** Keeps the server's start page, once all that this device needs with it is here. */
  const renewStart = async () => {
    const page = await fetchStart();
    if (!page.ok) throw new Error(`The start page does not come: ${page.status}`);
    const text = await page.clone().text();
    const named = text.match(/\b[\w-]+-\w{8}\.(js|css|json)\b/g);
    // At first the device has what the page has just loaded. Later it needs the same parts again, and what was kept on purpose.
    const isFirst = !(await findKept(start));
    const loaded = Array.from(text.matchAll(/(?:src|href)="([\w-]+-\w{8}\.\w+)"/g), ([, file]) => file);
    const files = new Set(isFirst ? loaded : named);
    const uses = (await (await findKept('kept-uses'))?.json()) ?? [];
    if (uses.length) {
      const lists = await (await fetchOwn(named.find((file) => file.startsWith('offline-')))).json();
      for (const file of uses.flatMap((use) => lists[use] ?? [])) files.add(file);
    }
    for (const url of isFirst ? [] : await findNeeded()) files.add(url);
    await bringAll(files);
    await keep(start, page);
  };
  const giveStart = async (event) => {
    const { request } = event;
    const kept = await findKept(start);
    if (kept) return isReload(request) ? orKept(fetchStart(), () => kept, 3 * PATIENCE) : kept;
    event.waitUntil(renewStart().catch(() => undefined));
    return fetch(request);
  };
  /** Removes the code of former builds, but for the last one: its pages may still be open. */
  const forgetCode = async () => {
    const former = (await caches.keys()).filter((name) => name.startsWith(CODE_OF) && name !== CODE_OF + build);
    await Promise.all(former.slice(0, -1).map((name) => caches.delete(name)));
  };

  addEventListener('message', (event) => {
    const { type, urls = [], uses } = event.data ?? {};
    if (type === 'SKIP_WAITING') globalThis.skipWaiting();
    if (type === 'USES') event.waitUntil(keep('kept-uses', Response.json(uses)));
    // Files that the first page loaded before there was a worker.
    const needed = type === 'KEEP' ? urls.filter((url) => isCode(url) || isNeeded(url)) : [];
    event.waitUntil(bringAll(needed, (url) => bring(url).catch(() => undefined)));
  });
  addEventListener('install', (event) => {
    event.waitUntil(renewStart());
    // Other requests go straight to the network, which is faster, where browsers know `addRoutes`.
    const patterns = keepsCode ? [...NEEDED, ...CODE] : NEEDED;
    const through = patterns.map((urlPattern) => ({ condition: { urlPattern }, source: 'fetch-event' }));
    const beside = ['cors', 'no-cors', 'same-origin'].map((requestMode) => ({ condition: { requestMode }, source: 'network' }));
    event.addRoutes?.([...through, ...beside]).catch(() => undefined);
  });
  // Serve the open page at once: the network may be gone at the next start.
  addEventListener('activate', (event) => {
    event.waitUntil(globalThis.clients.claim());
    event.waitUntil(forgetCode().catch(() => undefined));
  });
  addEventListener('fetch', (event) => {
    const { request } = event;
    if (isStart(request)) event.respondWith(giveStart(event));
    else if (isCode(request.url)) event.respondWith(giveCode(event));
    else if (isNeeded(request.url)) event.respondWith(orKept(fetchAndKeep(event, request.url), () => giveKept(request.url)));
  });
}

const folder = process.argv[2] ?? 'dist/client';

// The start page names all files by the hashes of their content, so it differs with each build.
const build = createHash('sha256')
  .update(await readFile(join(folder, 'index.html')))
  .digest('hex')
  .slice(0, 16);
await writeFile(join(folder, 'update-worker.js'), `(${serveStart})('${build}');\n`);
