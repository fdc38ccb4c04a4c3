/** The hosts that serve this client. Links in mails and the way back from single sign-on lead to no others. */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { AsyncLocalStorage } from 'node:async_hooks';
import type { Settings } from '../settings';

/** Matches a whole host. With anything else before the name, such as a slash, the rest would be a part of another host's address. */
const LOCAL_HOST = /^(([a-z\d-]+\.)*localhost|127(\.\d{1,3}){3}|\[::1\])(:\d{1,5})?$/i;
export const LONGEST_HOST = 300;

export const isLocalHost = (host: string): boolean => host.length <= LONGEST_HOST && LOCAL_HOST.test(host);

/**
 * Whether the host is the one that plays packages of courses. Their scripts are foreign: nobody signs in there, and no link leads there.
 */
export function isPackagesHost(host: string, { packagesHost }: Settings): boolean {
  const name = host.toLowerCase();
  return packagesHost ? name === packagesHost : /^scorm\.localhost(:\d{1,5})?$/.test(name);
}

export const isOwnHost = (host: string, settings: Settings): boolean =>
  !isPackagesHost(host, settings) && (isLocalHost(host) || settings.publicHosts.includes(host));

/** Where the caller's client is served, such as "http://tolvarin.localhost:4200"; a forged host gets the first own one. */
export function clientAddress({ protocol, host }: Pick<FastifyRequest, 'protocol' | 'host'>, settings: Settings): string {
  return isOwnHost(host, settings) ? `${protocol}://${host}` : settings.homeAddress;
}

/** Where a link leads that somebody else opens: where the server has a name, "localhost" is no place for him. */
export const linkAddress = (request: Pick<FastifyRequest, 'protocol' | 'host'>, settings: Settings): string =>
  settings.publicHosts.length && isLocalHost(request.host) ? settings.homeAddress : clientAddress(request, settings);

const causedFrom = new AsyncLocalStorage<string>();

/** From now on, whatever a request causes knows where its caller's client is served. */
export function rememberAddresses(app: FastifyInstance, settings: Settings): void {
  // Not before the body was read: what follows that belongs to the connection, and no longer to the request.
  app.addHook('preHandler', (request, _reply, done) => {
    causedFrom.run(linkAddress(request, settings), done);
  });
}

/** Where links in a mail lead: to the client of whoever has caused it, else to the company's first own host. */
export const addressForMails = ({ homeAddress }: Settings): string => causedFrom.getStore() ?? homeAddress;
