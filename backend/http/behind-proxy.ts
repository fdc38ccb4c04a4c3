/**
 * Companies put a reverse proxy with TLS before the backend. It says for whom it passes a request on, and under which protocol and name he
 * called. Only proxies on this machine are believed, and those that the settings name: anybody could send such headers.
 */
import type { FastifyInstance } from 'fastify';
import { isPackagesHost, LONGEST_HOST } from './hosts';
import { invalid } from './errors';
import type { Settings } from '../settings';

/** In letters: each proxy adds an address at the end. What stands far before them was said by the caller. */
const LONGEST_WAY = 500;

export const trustedProxies = ({ proxies }: Settings): string => ['loopback', ...proxies].join();

/**
 * Some proxies call the backend by its own address, and tell the name that people used apart. Others pass on the name as it is, and with it
 * whatever a caller says of another one. So the other one only counts where the request names no host of the company.
 */
export function ignoreForgedHosts(app: FastifyInstance, settings: Settings): void {
  let isWarned = false;
  app.addHook('onRequest', (request, _reply, done) => {
    const { host = '', 'x-forwarded-for': way = '' } = request.headers;
    const last = String(way).slice(-LONGEST_WAY);
    if (way.length > LONGEST_WAY) request.headers['x-forwarded-for'] = last.slice(last.indexOf(',') + 1);
    if (settings.publicHosts.includes(host) || isPackagesHost(host, settings)) delete request.headers['x-forwarded-host'];
    // Without it, all people together may do no more than one network.
    if (!way && settings.publicHosts.includes(request.host) && !isWarned) {
      isWarned = true;
      app.log.warn('The proxy sets no "X-Forwarded-For", so all people count as one. See "For your company" in the README.');
    }
    // Addresses in answers begin with it.
    done(request.host.length > LONGEST_HOST ? invalid('This is no host') : undefined);
  });
}
