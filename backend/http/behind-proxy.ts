/**
 * Companies put a reverse proxy with TLS before the backend. It says for whom it passes a request on, and under which protocol and name he
 * called. Only proxies on this machine are believed, and those that the settings name: anybody could send such headers.
 */
import type { FastifyInstance } from 'fastify';
import { isPackagesHost } from './addresses';
import type { Settings } from '../settings';

export const trustedProxies = ({ proxies }: Settings): string => ['loopback', ...proxies].join();

/**
 * Some proxies call the backend by its own address, and tell the name that people used apart. Others pass on the name as it is, and with it
 * whatever a caller says of another one. So the other one only counts where the request names no host of the company.
 */
export function ignoreForgedHosts(app: FastifyInstance, settings: Settings): void {
  app.addHook('onRequest', (request, _reply, done) => {
    const { host = '' } = request.headers;
    if (settings.publicHosts.includes(host) || isPackagesHost(host, settings)) delete request.headers['x-forwarded-host'];
    done();
  });
}
