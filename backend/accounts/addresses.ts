/** Links in mails and the way back from single sign-on lead only to hosts that serve this client. */
import type { FastifyRequest } from 'fastify';
import type { Settings } from '../settings';

const LOCAL_HOST = /^((.+\.)?localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/;

export const isOwnHost = (host: string, { publicHosts }: Settings): boolean =>
  LOCAL_HOST.test(host) || publicHosts.includes(host);

/** Where the caller's client is served, such as "http://tolvarin.localhost:4200"; a forged host gets the first own one. */
export function clientAddress({ protocol, host }: Pick<FastifyRequest, 'protocol' | 'host'>, settings: Settings): string {
  const own = isOwnHost(host, settings) ? host : (settings.publicHosts[0] ?? `localhost:${settings.port}`);
  return `${protocol}://${own}`;
}
