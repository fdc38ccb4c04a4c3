/** Answers "cloudinary/<tenant>/upload/<what to do with it>/<name>". */
import type { FastifyReply } from 'fastify';
import type { Call, Caller } from '../backend';
import { forbidden, invalid, notFound, Refusal } from '../http/errors';
import { mediaTokenOf } from '../http/serve';
import { drawNamed } from '../seed/drawings/drawing-names';
import { currentUsage, usageOf } from '../work/usage';
import { type FileStore, isForDay, type StoredFile } from './file-store';
import { contentTypeOf, kindOf } from './file-types';
import { makePicture, type PictureFormat } from './pictures';
import { sendFile } from './send-file';
import { standInFor } from './stand-ins';
import { stillOf } from './stills';
import { readTransformation, type Transformation } from './transformation';

/**
 * Endings that ask for a picture, with the format that is made for each. Whatever is not in here,
 * "auto" included, finds nothing and leaves the choice to the next rule.
 */
const FORMATS = new Map<string | undefined, PictureFormat>([
  ['jpeg', 'jpg'],
  ...(['jpg', 'png', 'webp', 'avif', 'gif'] as const).map((format) => [format, format] as const),
]);
const MOST_LAYERS = 3;
const YEAR = 365 * 24 * 60 * 60;

/** Files open for whoever knows their address. People with a session are known by its cookie, so they don't wait behind strangers. */
export async function deliver(store: FileStore, call: Call): Promise<FastifyReply> {
  const { backend, request, reply, query } = call;
  const cookie = mediaTokenOf(request);
  // A token in the address goes before the cookie. Without either there is no caller, and secured
  // files stay shut.
  const token = query['__cld_token__'] ?? cookie;
  const caller = token ? await backend.accounts.callerOfMediaToken(token) : undefined;
  const usage = caller ? usageOf(caller, request.ip) : currentUsage();
  // The second function tells whether the connection has closed in the meantime, when nobody is
  // left to answer.
  return usage.run(
    () => send(store, call, caller),
    () => reply.raw.destroyed,
  );
}

async function send(store: FileStore, call: Call, caller: Caller | undefined): Promise<FastifyReply> {
  const { reply, params } = call;
  // "t1/upload/a/b/pic-1.jpg" gives the tenant "t1", the segments "a" and "b", the id "pic-1" and
  // the ending "jpg". The name is popped off below, so what remains in segments are the wishes.
  const [tenantId = '', upload, ...segments] = (params['*'] ?? '').split('/');
  const [, id = '', ending = ''] = /^([\w-]+)(?:\.(\w+))?$/.exec(segments.pop() ?? '') ?? [];
  if (upload !== 'upload' || !id) throw notFound('There is no such file');
  // This throws for whoever may not see the tenant's files, so it comes before any file is looked
  // for. Its result also keeps secured files out of shared caches, by way of "private".
  const isSecured = isForPeople(tenantId, call, caller);
  const svg = drawNamed(id);
  // An uploaded file never changes; a drawing does when somebody improves it.
  const lifetime = svg ? 'max-age=3600' : isForDay(id) ? 'no-store' : `max-age=${YEAR}, immutable`;
  void reply.headers({
    'access-control-allow-origin': '*',
    'cross-origin-resource-policy': 'cross-origin',
    'cache-control': `${isSecured ? 'private' : 'public'}, ${lifetime}`,
  });

  const wishes = readTransformation(segments);
  // Drawings are not in the store. They go out as pictures even when the address ends in "svg",
  // which is no format to make and so becomes PNG.
  if (svg) return sendPicture(store, call, { source: Buffer.from(svg), wishes, wanted: ending || 'png' });
  // With wishes in the address, the ending names the format to be made and need not be that of the
  // stored file, so it is not searched for.
  const found = await store.find(tenantId, id, segments.length ? undefined : ending.toLowerCase());
  if (!found) throw notFound('There is no such file');
  const isAsSent = found.ending === ending.toLowerCase() && !segments.length;
  // When the photo arrived, there may have been no time or room for its JPEG.
  const file = isAsSent ? found : await standInFor(found);
  if (file.name !== found.name && file.path === found.path)
    throw new Refusal(503, 'ServiceUnavailable', 'This picture is not ready yet');
  const kind = kindOf(file.ending);
  const wanted = ending.toLowerCase() || file.ending;
  // A stored PNG asked for as "webp" has to be made anew. Without an ending, or with one that is
  // no picture format, it goes out as it is.
  const isOriginal = segments.length === 0 && (wanted === file.ending || !FORMATS.has(wanted));
  // A video under the ending of a picture is answered with one still of it, taken at the wished
  // time.
  if (kind === 'video' && FORMATS.has(wanted)) {
    const source = await stillOf(store.made, file, wishes.startAt);
    return sendPicture(store, call, { source, wishes, wanted });
  }
  // An SVG asked for as SVG is sent unchanged, even if the address has wishes.
  if (kind === 'picture' && !isOriginal && !(file.ending === 'svg' && wanted === 'svg')) {
    return sendPicture(store, call, { source: file.path, wishes, wanted });
  }
  return sendOriginal(call, file);
}

/** Whether the tenant's files are secured. These open only with the token that its people get with their session. */
function isForPeople(tenantId: string, { backend }: Call, caller: Caller | undefined): boolean {
  const tenant = backend.database.collection('tenants').get(tenantId);
  if (!tenant) throw notFound('There is no such file');
  if (tenant['securedDoc'] !== true) return false;
  // Somebody signed in at another tenant is refused just like a stranger.
  if (caller?.tenantId !== tenantId) throw forbidden('This file opens for signed-in people only');
  return true;
}

interface Wanted {
  source: string | Buffer;
  wishes: Transformation;
  /** The ending of the address, such as "png". */
  wanted: string;
}

async function sendPicture(store: FileStore, { request, reply, params }: Call, { source, wishes, wanted }: Wanted) {
  // Layers are looked for under the tenant of the address, whose access was checked in send; an
  // overlay can't name another one.
  const tenantId = (params['*'] ?? '').split('/')[0]!;
  // Counted before any layer is looked up, so a long list costs no searching.
  if (wishes.overlays.length > MOST_LAYERS) throw invalid('These are too many pictures in one');
  const layers = await Promise.all(wishes.overlays.map((id) => layerOf(store, tenantId, id)));
  const isAnimated = typeof source === 'string' && source.endsWith('.gif');
  const takesWebp = request.headers.accept?.includes('image/webp') ?? false;
  const format = wishes.format === 'auto' && takesWebp ? 'webp' : wishes.format;
  // "auto" becomes WebP if the browser takes it. Otherwise the ending decides, so "auto" with
  // "jpg" gives JPEG, and PNG is the last resort.
  const target = FORMATS.get(format) ?? FORMATS.get(wanted) ?? 'png';
  const order = { ...wishes, source, target, isAnimated, layers: layers.flat() };
  // A Refusal already carries its answer and passes through. Any other failure is logged and
  // blamed on the picture.
  const path = await makePicture(store.made, order).catch((error: unknown) => {
    if (error instanceof Refusal) throw error;
    request.log.warn(error);
    throw invalid('This picture is damaged or too large');
  });
  // One address then has different answers depending on the Accept header, and caches must keep
  // them apart.
  if (wishes.format === 'auto') void reply.header('vary', 'Accept');
  return sendFile(request, reply, path, contentTypeOf(target));
}

/** The picture that is laid over another one; nothing when it is no picture. */
async function layerOf(store: FileStore, tenantId: string, id: string): Promise<(string | Buffer)[]> {
  // Drawings come before stored files, in the same order as in send.
  const svg = drawNamed(id);
  if (svg) return [Buffer.from(svg)];
  const file = await store.find(tenantId, id);
  return file && kindOf(file.ending) === 'picture' ? [file.path] : [];
}

/**
 * The type follows the ending of the stored file, not that of the address, so the content is never
 * announced as something that was merely asked for.
 */
function sendOriginal({ request, reply }: Call, file: StoredFile) {
  if (contentTypeOf(file.ending) === contentTypeOf('')) void reply.header('content-disposition', 'attachment');
  return sendFile(request, reply, file.path, contentTypeOf(file.ending));
}
