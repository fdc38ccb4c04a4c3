/** Serves the built client. Any address without a file is meant for a page of the client, which its index opens behind a "#". */
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { notFound } from './errors';
import { waitWithOthers } from './serve';
import type { Settings } from '../settings';

/** Files whose name holds a hash of their content never change. */
const HASHED = /[-.][0-9A-Za-z_]{8,}\.(js|css|woff2?|png|svg|webp)(\.br)?$/;

/** In the query of the client's address where another website shows it in a frame. */
export const FOR_GUESTS = 'guests';

export async function serveClient(app: FastifyInstance, { clientDir, publicHosts }: Settings): Promise<void> {
  const root = resolve(clientDir);
  const isBuilt = existsSync(root);
  if (isBuilt) {
    await app.register(files, {
      root,
      cacheControl: false,
      preCompressed: true,
      // The route that the plug-in would make reads the whole folder for each file.
      serve: false,
      // At "//", the index would go out as that of a folder, without the policy below, and any website could frame it.
      index: false,
      setHeaders: (reply, path) => {
        reply.header('Cache-Control', HASHED.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache');
      },
    });
    // A foreign page could lay the client under its own buttons. With this query, the client shows nothing but pages for guests.
    const frames = `frame-ancestors 'self' ${publicHosts.join(' ') || '*.localhost:*'}`;
    app.get<{ Params: { '*': string } }>('/*', async (request, reply) => {
      await waitWithOthers(request, reply);
      const { params, query } = request;
      const path = lookOf(params['*'], root) || 'index.html';
      if (!join(root, path).startsWith(root + sep)) throw notFound();
      if (path.endsWith('.html')) {
        const scripts = scriptsOf(await readFile(join(root, path), 'utf8').catch(() => ''));
        void reply.header('content-security-policy', FOR_GUESTS in (query as object) ? scripts : `${scripts}; ${frames}`);
      }
      return reply.sendFile(path);
    });
  }
  // Before its body is read: nobody wants that.
  app.addHook('onRequest', async (request, reply) => {
    if (!request.is404) return;
    await waitWithOthers(request, reply);
    const wantsPage = request.method === 'GET' && request.headers.accept?.includes('text/html');
    if (!wantsPage) throw notFound(`There is no ${request.method} ${request.url.split('?')[0] ?? ''}`);
  });
  app.setNotFoundHandler((request, reply) => {
    // Opened at this address, the page would look for its files below it.
    if (isBuilt) return reply.redirect(`/#/${request.url.replace(/^[/\\]+/, '')}`);
    return reply.code(503).type('text/plain').send('The client is not built yet: "npm start" does it.');
  });
}

/** Scripts of other hosts that the client loads: those of the players of other platforms. */
const FOREIGN_SCRIPTS = 'https://www.youtube.com/iframe_api https://www.youtube.com/s/player/ https://api.dmcdn.net/all.js';

/** Lets run only what the client brings along: so no script in a record does, also where a cleaner has missed it. */
function scriptsOf(page: string): string {
  const codes = Array.from(
    page.matchAll(/<script>([^]*?)<\/script>|\son\w+="([^"]*)"/g),
    ([, script, handler]) => script ?? handler!,
  );
  const hashes = codes.map((code) => `'sha256-${createHash('sha256').update(code).digest('base64')}'`);
  return `script-src 'self' 'wasm-unsafe-eval' 'unsafe-hashes' ${hashes.join(' ')} ${FOREIGN_SCRIPTS}; worker-src 'self' blob:`;
}

/**
 * The client asks for the look of the build that the first part of its host's name means, such as "marigold". Any other name, such
 * as "intranet", or an address in numbers, means none: it gets the neutral look.
 */
function lookOf(path: string, root: string): string {
  const [folder] = /^assets\/tenants\/[^/]+(?=\/)/.exec(path) ?? [];
  return folder && !existsSync(join(root, folder)) ? path.replace(folder, 'assets/variants/app') : path;
}
