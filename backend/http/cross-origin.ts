/** Lets clients on other own hosts call: the other edition, or a development server on another port. */
import { HEADERS } from '@contract/wire';
import type { FastifyInstance } from 'fastify';
import { isOwnHost } from './hosts';
import { waitWithOthers } from './serve';
import type { Settings } from '../settings';

/**
 * A browser hides all but a few plain headers from a script on another origin, unless they are
 * named here.
 */
const EXPOSED = [HEADERS.renewedToken, HEADERS.totalCount, HEADERS.written, 'Location'].join(', ');

export function allowOwnOrigins(app: FastifyInstance, settings: Settings): void {
  app.addHook('onRequest', async (request, reply) => {
    const { method, headers } = request;
    const { origin } = headers;
    if (!origin || !URL.canParse(origin) || !isOwnHost(new URL(origin).host, settings)) return;
    // Set before the preflight check below, so that the real call carries them as well as its
    // preflight. "Vary" keeps a cache from giving the answer for one origin to another.
    reply.headers({ 'access-control-allow-origin': origin, 'access-control-expose-headers': EXPOSED, vary: 'Origin' });
    if (method !== 'OPTIONS' || !headers['access-control-request-method']) return;
    await waitWithOthers(request, reply);
    reply.headers({
      'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
      'access-control-allow-headers': headers['access-control-request-headers'] ?? '',
      'access-control-max-age': 600,
    });
    // Ends the preflight in this hook, so that no route sees it.
    await reply.code(204).send();
  });
}
