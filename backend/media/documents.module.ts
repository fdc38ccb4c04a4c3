/**
 * Shows documents in the place of the outside viewing service: a document is handed in once and then opened by links
 * that work for an hour.
 */
import { developmentRoutes } from '@contract/routes';
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { BackendModule } from '../backend';
import { notFound } from '../http/errors';
import { PassingPages } from '../http/passing-pages';
import { readTest } from '../rights/rights';
import { ownAddress, readAddress } from './addresses';
import { FileStore, type StoredFile } from './file-store';
import { contentTypeOf, kindOf } from './file-types';
import { sendFile } from './send-file';

const NO_OTHERS = "worker-src 'self' blob:; object-src 'none'; base-uri 'none'";
/** Scripts of the page, beside the main file of their packages. */
const VIEWERS = new Map<string, [packageName: string, file: string]>([
  ['pdf.mjs', ['pdfjs-dist', '../legacy/build/pdf.min.mjs']],
  ['pdf.worker.mjs', ['pdfjs-dist', '../legacy/build/pdf.worker.min.mjs']],
  ['docx.js', ['docx-preview', 'docx-preview.min.js']],
  ['zip.js', ['jszip', '../dist/jszip.min.js']],
]);

const documents = new PassingPages<StoredFile>(60);

export const documentsModule: BackendModule = {
  name: 'documents',
  start({ serve }) {
    const { resolve } = createRequire(import.meta.url);
    serve(developmentRoutes.documentViewer, (_, { request, reply, params }) => {
      const script = VIEWERS.get(params['file'] ?? '');
      if (!script) throw notFound();
      const [packageName, name] = script;
      return sendFile(request, reply, join(dirname(resolve(packageName)), name), 'text/javascript; charset=utf-8');
    });
    serve(developmentRoutes.documentPage, (_, { request, reply, params, query }) => {
      const secret = params['secret'] ?? '';
      const file = documents.of(secret);
      if ('content' in query) return sendFile(request, reply, file.path, contentTypeOf(file.ending));
      const nonce = randomBytes(16).toString('base64url');
      // Nothing that a document brings along runs, such as links that are scripts, or pages within it.
      void reply.header('content-security-policy', `script-src 'nonce-${nonce}' 'strict-dynamic'; ${NO_OTHERS}`);
      return reply.type('text/html; charset=utf-8').send(pageOf(secret, file).replace('NONCE', nonce));
    });
  },
  procedures: {
    /** Opens a document for viewing. Only documents of the own tenant are shown; copy others with `copyRemoteFile` first. */
    uploadToBox: async ({ documentUrl }, { backend, caller }) => {
      const { tenantId, id } = readAddress(documentUrl) ?? {};
      const file =
        id && tenantId === caller.tenantId ? await new FileStore(backend.settings.dataDir).find(tenantId, id) : undefined;
      if (!file) throw notFound('There is no such document');
      return { id: `${tenantId}-${id}` };
    },
    createViewingSessionBox: async ({ boxId }, { backend, caller }) => {
      const [, tenantId = '', id = ''] = /^(\w+)-(.+)$/.exec(String(boxId)) ?? [];
      // A document that is listed opens only for those who may read one of its records.
      const listed = backend.database.collection('files').find({ boxId: String(boxId) }, caller.tenantId);
      if (listed.length && !listed.some(readTest(backend.database, caller, 'files'))) throw notFound('There is no such document');
      const file = tenantId === caller.tenantId ? await new FileStore(backend.settings.dataDir).find(tenantId, id) : undefined;
      if (!file) throw notFound('There is no such document');
      // Without a link, the client says in its own words that there is no preview.
      if (viewerOf(file) === 'other') return {};
      return { expiring_embed_link: { url: ownAddress(`box/${documents.open(file)}`) } };
    },
    getViewingContentBox: ({ contentUrl }) => {
      const secret = String(contentUrl).split('/').pop() ?? '';
      return pageOf(secret, documents.of(secret));
    },
  },
};

/** The function of the page that shows the file. */
function viewerOf({ ending }: StoredFile): string {
  if (['pdf', 'docx'].includes(ending)) return ending;
  return contentTypeOf(ending).startsWith('text/') ? 'text' : kindOf(ending);
}

function pageOf(secret: string, file: StoredFile): string {
  return readFileSync(join(import.meta.dirname, 'document.html'), 'utf8')
    .replace('KIND', viewerOf(file))
    .replace('CONTENT', ownAddress(`box/${secret}?content`))
    .replace('VIEWER', ownAddress('box/viewer/'));
}
