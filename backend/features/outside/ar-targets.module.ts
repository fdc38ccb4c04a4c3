/**
 * Stands between administrators and the outside service that learns to recognise products. All companies share one account there, so a set
 * is reached only by the company that made it, and the account's key stays here. When no address of the service is set, `PlayedTargets`
 * plays it.
 */
import { AR_TARGETS, arTargetRoutes } from '@contract/ar-targets';
import type { BackendModule, Call } from '../../backend';
import { forbidden, invalid, notFound } from '../../http/errors';
import { hostOf, readAddress, withHost } from '../../media/addresses';
import { mayCreate } from '../../rights/rights';
import { elsewhere } from '../../work/usage';
import { PlayedTargets, TARGET_COLLECTIONS, type TargetAnswer, type TargetRequest, photosOf } from './played-targets';

/** In seconds: how long the service can read photos. It fetches them itself, soon after it is told of them. */
const PHOTOS_ARE_OPEN = 10 * 60;
const PATIENCE_MS = 30_000;

export const arTargetsModule: BackendModule = {
  name: 'targets of augmented reality',
  async start(backend) {
    const { database, settings } = backend;
    const played = settings.arTargetsUrl ? undefined : new PlayedTargets(backend);
    await played?.takeDemo();
    const collections = database.collection(TARGET_COLLECTIONS);

    for (const { name, route } of arTargetRoutes) {
      backend.serve(route, async (body, call) => {
        const { caller, params, reply } = call;
        if (!mayCreate(database, caller, 'arexperience', {})) throw forbidden();
        const { tcId } = params;
        if (tcId !== undefined && collections.get(tcId)?._tenantRef !== caller.tenantId) throw notFound();
        checkPhotos(body, caller.tenantId);
        const answer = await (played ? played.ask({ name, body, call }) : forward({ name, body, call }));
        const id = 'id' in answer.body ? answer.body.id : undefined;
        if (tcId === undefined) {
          if (typeof id !== 'string' && typeof id !== 'number') throw invalid('The service has made no collection');
          const mode = name.includes('object') ? 'object' : 'image';
          await collections.put([{ _id: String(id), _tenantRef: caller.tenantId, mode }], { userId: caller.userId });
        }
        if (route.method === 'DELETE' && params['targetId'] === undefined) await collections.delete([tcId ?? '']);
        if (answer.location) void reply.header('location', answer.location);
        return answer.body;
      });
    }
  },
};

/** Refuses photos that are not files of the caller's company: the service opens them with a token of the caller. */
function checkPhotos(body: unknown, tenantId: string): void {
  for (const address of photosOf(body)) {
    if (readAddress(address)?.tenantId !== tenantId) throw invalid('A photo has to be a file of the company');
  }
}

async function forward({ body, call }: TargetRequest): Promise<TargetAnswer> {
  const { backend, caller, request } = call;
  const { arTargetsUrl, arTargetsKey } = backend.settings;
  const path = request.url.split('?')[0]!.slice(1 + AR_TARGETS.length);
  // Dots in the place of an id would lead to another call.
  if (!new URL(arTargetsUrl + path).href.endsWith(path)) throw notFound();
  const sent = body === undefined ? {} : { body: await withOpenPhotos(body, call) };
  const asking = () =>
    fetch(arTargetsUrl + path, {
      method: request.method,
      headers: {
        'Content-Type': 'application/json',
        Accept: 'application/json',
        'X-Token': arTargetsKey,
        'X-Version': '3',
      },
      ...sent,
      redirect: 'manual',
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
  const answer = await elsewhere(asking).catch(() => undefined);
  if (answer?.status === 404) throw notFound();
  const text = (await answer?.text().catch(() => '')) ?? '';
  const content = readJson(text);
  if (!answer || answer.status >= 400) {
    request.log.warn({ status: answer?.status, tenant: caller.tenantId }, 'the service for targets');
    throw invalid(messageOf(content) ?? 'The service that learns products does not answer');
  }
  return { body: content, location: answer.headers.get('location') ?? undefined };
}

/** Adds a token to the addresses of photos, which soon ends. */
async function withOpenPhotos(body: unknown, { backend, caller, request }: Call): Promise<string> {
  const text = JSON.stringify(body);
  const photos = photosOf(body);
  if (!photos.length) return text;
  const token = await backend.accounts.mediaToken(caller, PHOTOS_ARE_OPEN);
  const open = (value: unknown): unknown =>
    typeof value === 'string' && photos.includes(value)
      ? withHost(`${value.split('?')[0]!}?__cld_token__=${token}`, hostOf(request))
      : value;
  return JSON.stringify(JSON.parse(text, (_name, value: unknown) => open(value)));
}

function readJson(text: string): TargetAnswer['body'] {
  try {
    const content: unknown = JSON.parse(text);
    return typeof content === 'object' && content !== null ? (content as TargetAnswer['body']) : {};
  } catch {
    return {};
  }
}

function messageOf(content: object): string | undefined {
  const { message, error } = content as { message?: unknown; error?: { message?: unknown } };
  const text = error?.message ?? message;
  return typeof text === 'string' ? text : undefined;
}
