/**
 * Addresses of files. Records keep them without the name of the server, so that the same data serves any host and port;
 * a caller gets and sends them with the name under which it reached the backend.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { LongText } from '../http/answer-text';

const OWN_HOST = 'http://own-host.invalid/';

/** The address of a file as records keep it. */
export function fileAddress(tenantId: string, fileName: string): string {
  return `${OWN_HOST}cloudinary/${tenantId}/upload/${fileName}`;
}

/** Any other address of this backend, for an answer. */
export const ownAddress = (path: string): string => `${OWN_HOST}${path}`;

/** The tenant and id of the file that a stored address means. */
export function readAddress(address: unknown): { tenantId: string; id: string } | undefined {
  if (typeof address !== 'string' || !address.startsWith(OWN_HOST)) return undefined;
  const [path = ''] = address.slice(OWN_HOST.length).split('?');
  const [, tenantId, id] = /^cloudinary\/(\w+)\/upload\/(?:.*\/)?([\w-]+)(?:\.\w+)?$/.exec(path) ?? [];
  return tenantId && id ? { tenantId, id } : undefined;
}

/** The address under which a caller reached the backend, with a slash at the end. */
export function hostOf(request: Pick<FastifyRequest, 'protocol' | 'host'>): string {
  return `${request.protocol}://${request.host}/`;
}

export function withHost(text: string, host: string): string {
  return text.replaceAll(OWN_HOST, host);
}

/** Takes the caller's host out of all addresses of files within a value. */
export const withoutHost = (value: unknown, host: string): unknown =>
  withTexts(value, (text) => text.replaceAll(`${host}cloudinary/`, `${OWN_HOST}cloudinary/`));

/** Puts the host into the addresses within records that leave in another way than as an answer, such as in a file. */
export const withHostWithin = <T>(value: T, host: string): T => withTexts(value, (text) => withHost(text, host)) as T;

/** What holds none of them is not copied. */
function withTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value);
  if (!Array.isArray(value) && !isPlain(value)) return value;
  let copy: Record<string, unknown> | undefined;
  for (const [key, item] of Object.entries(value)) {
    const changed = withTexts(item, change);
    if (changed !== item) (copy ??= (Array.isArray(value) ? [...value] : { ...value }) as Record<string, unknown>)[key] = changed;
  }
  return copy ?? value;
}

/** A record of fields: no date, no stream … */
function isPlain(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && (value.constructor === Object || value.constructor === undefined);
}

export function translateAddresses(app: FastifyInstance): void {
  app.addHook('preValidation', async (request) => {
    request.body = withoutHost(request.body, hostOf(request));
    request.query = withoutHost(request.query, hostOf(request));
  });
  app.addHook('onSend', async (request, _reply, payload) => {
    const change = (text: string): string => withHost(text, hostOf(request));
    if (payload instanceof LongText) payload.change = change;
    return typeof payload === 'string' ? change(payload) : payload;
  });
}
