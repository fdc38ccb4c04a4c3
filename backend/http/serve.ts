/** Answers the routes of the contract: finds out who calls, keeps out who may not, and gives every error one form. */
import { COMPANY_SWITCHED_OFF, type ErrorBody, HEADERS, MAX_ADDRESS_LENGTH } from '@contract/wire';
import { type ChangesMessage, changesChannel } from '@contract/realtime';
import { type Access, type Route, routes } from '@contract/routes';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { Socket } from 'node:net';
import { pipeline } from 'node:stream';
import { promisify } from 'node:util';
import { brotliCompress, constants, createBrotliCompress, createGzip, gzip } from 'node:zlib';
import type { Accounts, Backend, Caller, RouteHandler } from '../backend';
import { LongText, textOfAnswer } from './answer-text';
import { checkList, checkText, memoryOf } from '../work/size-limits';
import { received } from './dates';
import { checkRoom } from '../work/disk-room';
import { refuseWhenFull } from '../work/heap';
import { currentUsage, linkOf, type Usage, usageOf } from '../work/usage';
import { rest } from '../work/turns';
import { tellWritten } from '../work/written';
import { forbidden, Refusal } from './errors';

/** The largest body of a request without a caller: nobody knows who sends it, and some of it is remembered. */
const LARGEST_PUBLIC_BODY = 16 * 1024;
/** The largest body from the bearer of a link: whoever scans a code may fill in a mission. */
const LARGEST_OF_LINKS = 1024 ** 2;
/** A body that does not say how long it is counts as much as the longest one that is read. */
const UNTOLD = 20 * 1024 ** 2;

/** In bytes: so much of an arriving file is in memory before it is on disk. */
const MOST_BUFFERED = 1024 ** 2;

/** The caller of a public route who has not signed in. */
export const NOBODY: Caller = {
  userId: '',
  tenantId: '',
  tenantName: '',
  groups: [],
  roles: [],
  isAdmin: false,
  isOperator: false,
};

/** Searches store nothing, so they can be left out when nobody waits for them. */
const SEARCHES: readonly Route[] = [routes.query, routes.count, routes.aggregate];

const guests = new WeakSet<FastifyRequest>();
/** The usage of whoever has sent the request. */
const askers = new WeakMap<FastifyRequest, Usage>();

/** Whose usage a request counts for. */
export const askerOf = (request: FastifyRequest): Usage => askers.get(request) ?? usageOf(NOBODY, request.ip);

/** The token in the cookie with which protected pictures load. */
export const mediaTokenOf = ({ headers }: FastifyRequest): string | undefined =>
  /(?:^|;\s*)__cld_token__=([^;]+)/.exec(headers.cookie ?? '')?.[1];

/** On public routes, people with a session are known by its cookie: they don't wait with the strangers of their network. */
export function knowByCookie(app: FastifyInstance, accounts: Accounts): void {
  app.addHook('onRequest', async (request) => {
    const token = tokenOf(request) ? undefined : mediaTokenOf(request);
    const caller = token && (await accounts.callerOfMediaToken(token));
    if (caller) askers.set(request, usageOf(caller, request.ip));
  });
}

export function serve<R extends Route>(backend: Backend, route: R, handler: RouteHandler<R>): void {
  const callers = new WeakMap<FastifyRequest, Caller>();
  const isSearch = SEARCHES.includes(route);
  backend.app.route({
    method: route.method,
    url: `/${route.path}`,
    ...(route.access === 'public' && { bodyLimit: route.largestBody ?? LARGEST_PUBLIC_BODY }),
    // Runs before the body is read, so that nothing is read from somebody who may not send it.
    onRequest: async (request, reply) => {
      const caller = await findCaller(backend.accounts, route.access, request, reply);
      const usage = caller === NOBODY ? askerOf(request) : usageOf(caller, request.ip);
      askers.set(request, usage);
      const { 'content-length': told, 'transfer-encoding': coding } = request.headers;
      const bytes = Number(told ?? (coding ? UNTOLD : 0));
      if (caller.link && bytes > LARGEST_OF_LINKS && route !== routes.upload)
        throw new Refusal(413, 'PayloadTooLarge', 'This is too much for a link');
      if (route.access !== 'public') {
        const isFile = /^multipart\/form-data/i.test(String(request.headers['content-type']));
        if (!isSearch) await usage.run(() => checkRoom(backend.settings, caller, bytes, isFile));
        untilAnswered(reply, await usage.memory.take(isFile ? MOST_BUFFERED : memoryOf(bytes)));
      } else if (bytes > LARGEST_PUBLIC_BODY) {
        untilAnswered(reply, await usage.memory.take(memoryOf(Math.min(bytes, route.largestBody ?? 0))));
      }
      if (!caller.userId || caller.link) guests.add(request);
      callers.set(request, caller);
    },
    handler: async (request, reply) => {
      const usage = askers.get(request) ?? currentUsage();
      const answer = async (): Promise<void> => {
        if (route.access === 'public') untilAnswered(reply, await usage.begin());
        // Whoever has too many unread answers waits until he has read some.
        (await usage.unread.take(0))();
        await rest();
        // A search is not begun when its connection has closed meanwhile. What somebody wants to store is stored all the same.
        if (isSearch && reply.raw.destroyed) return;
        const caller = withAge(callers.get(request) ?? NOBODY, Number(request.headers[HEADERS.sentAgo]));
        const params = (request.params ?? {}) as Record<string, string>;
        const query = request.query as Record<string, string>;
        const tellLate = (written: string[]): void => {
          if (caller.userId && !caller.link)
            backend.realtime.publish(caller.tenantId, changesChannel(caller.userId), { written } satisfies ChangesMessage);
        };
        const work = tellWritten(
          () => handler(request.body, { backend, caller, request, reply, params, query }),
          (names) => (reply.raw.headersSent ? tellLate(names) : reply.header(HEADERS.written, names.join(','))),
          tellLate,
        );
        const answer = await notForEver(reply, work);
        if (answer === reply || reply.sent || reply.raw.destroyed) return;
        const text = await textOfAnswer(answer);
        untilAnswered(reply, usage.unread.add(text.length));
        void reply.type('application/json; charset=utf-8').send(text);
      };
      // What somebody only wants to read is not made for him when he has gone.
      const hasLeft = route.method === 'GET' ? () => reply.raw.destroyed : undefined;
      // Uploads and public requests may take long, so they take none of the caller's eight places.
      await (route.access === 'public' || request.isMultipart()
        ? usage.run(answer, hasLeft)
        : usage.answer(answer, { link: linkOf(callers.get(request) ?? NOBODY, request.ip), hasLeft }));
      // This reply may never end if the connection has closed, so nothing here waits for it.
      return reply;
    },
  });
}

/** A stream to a closed connection may never end, so a minute after the connection has closed nothing waits for it any more. */
async function notForEver<Result>(reply: FastifyReply, work: Result | Promise<Result>): Promise<Result | undefined> {
  let isDone = false;
  const left = new Promise<undefined>((resolve) => {
    untilAnswered(reply, () => isDone || setTimeout(resolve, LONGEST_SILENCE, undefined).unref());
  });
  try {
    return await Promise.race([work, left]);
  } finally {
    isDone = true;
  }
}

export function untilAnswered({ raw }: FastifyReply, giveBack: () => unknown): void {
  if (raw.destroyed) giveBack();
  else raw.once('close', giveBack);
}

/** Makes a request without a login wait for its turn, together with the others of its network. */
export async function waitWithOthers(request: FastifyRequest, reply: FastifyReply): Promise<void> {
  const usage = askerOf(request);
  untilAnswered(reply, await usage.begin());
  await usage.run(rest);
}

/** The caller of work that has waited on his device for so many milliseconds. */
export const withAge = (caller: Caller, sentAgo: unknown): Caller =>
  typeof sentAgo === 'number' && sentAgo > 0 ? { ...caller, sentAgo } : caller;

async function findCaller(accounts: Accounts, access: Access, request: FastifyRequest, reply: FastifyReply): Promise<Caller> {
  const token = tokenOf(request);
  const session = token ? await accounts.sessionOfToken(token) : undefined;
  if (access === 'public') return session?.caller ?? NOBODY;
  if (!session) {
    await waitWithOthers(request, reply);
    const isSwitchedOff = token && (await accounts.isSwitchedOff(token));
    throw new Refusal(401, 'LOGOUT', isSwitchedOff ? COMPANY_SWITCHED_OFF : 'This session has ended');
  }
  if (session.caller.link && access !== 'external') throw forbidden('A public link does not open this');
  if (session.renewedToken) void reply.header(HEADERS.renewedToken, session.renewedToken);
  return session.caller;
}

export function tokenOf(request: FastifyRequest): string | undefined {
  const temporary = request.headers[HEADERS.temporaryToken];
  if (typeof temporary === 'string') return temporary;
  return /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
}

/** The longest address. Whoever has more to ask sends it in a body. */
const LONGEST_ADDRESS = 2 * MAX_ADDRESS_LENGTH;

export function refuseLongAddresses(app: FastifyInstance): void {
  app.addHook('onRequest', async (request, reply) => {
    if (request.url.length <= LONGEST_ADDRESS) return;
    await waitWithOthers(request, reply);
    throw new Refusal(413, 'PayloadTooLarge', 'The query is too long');
  });
}

/** In milliseconds: whoever sends nothing of his request for so long, or reads nothing of the answer, is gone. */
export const LONGEST_SILENCE = 60_000;

/** Closes connections that have gone silent: what is kept for them would stay for ever. Long work is no silence. */
export function closeSilent(app: FastifyInstance): void {
  app.addHook('onRequest', (request, reply, done) => {
    reply.raw.on('timeout', () => {
      if (!request.raw.complete || reply.raw.headersSent) request.raw.destroy();
    });
    done();
  });
}

/** Answers a request that is no proper HTTP, or whose head is too long. */
export function refuseUnreadable(error: Error & { code?: string }, socket: Socket): void {
  if (!socket.writable) return;
  const isTooLong = error.code === 'HPE_HEADER_OVERFLOW';
  const body = JSON.stringify({
    error: isTooLong
      ? { name: 'PayloadTooLarge', message: 'The query is too long' }
      : { name: 'ValidationError', message: 'This is no request' },
  } satisfies ErrorBody);
  const status = isTooLong ? '413 Payload Too Large' : '400 Bad Request';
  socket.end(
    `HTTP/1.1 ${status}\r\nContent-Type: application/json\r\nContent-Length: ${body.length}\r\nConnection: close\r\n\r\n${body}`,
  );
}

/** Some work keeps what was sent until its turn comes: before more is read, there has to be room for it. */
const LONG_BODY = 1024 ** 2;

/** Reads JSON bodies. They may be empty, and texts that are moments become dates. */
export function parseBodies(app: FastifyInstance): void {
  const parse = app.getDefaultJsonParser('error', 'error');
  app.removeContentTypeParser('application/json');
  app.addContentTypeParser('application/json', { parseAs: 'string' }, async (request: FastifyRequest, body: string) => {
    if (!body) return undefined;
    checkText(body, guests.has(request));
    await askers.get(request)?.run(async () => {
      if (body.length > LONG_BODY) refuseWhenFull();
      await rest();
    });
    const value = await promisify(parse)(request, body);
    checkList(value);
    return received(value);
  });
}

/** Shorter answers fit into one packet as they are. */
const WORTH_COMPRESSING = 1400;
const QUICKLY = { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } };
const encodings = {
  br: (text: string) => promisify(brotliCompress)(text, QUICKLY),
  gzip: (text: string) => promisify(gzip)(text),
};
const streams = { br: () => createBrotliCompress(QUICKLY), gzip: () => createGzip() };

/** Compresses answers in other threads, so that nobody waits for it. Files, parts of them and streams go out as they are. */
export function compressAnswers(app: FastifyInstance): void {
  app.addHook('onSend', async (request, reply, payload) => {
    const isText = typeof payload === 'string' || payload instanceof LongText;
    if (!isText || payload.length < WORTH_COMPRESSING || reply.hasHeader('content-encoding')) return payload;
    reply.header('vary', [reply.getHeader('vary') ?? [], 'accept-encoding'].flat().join(', '));
    const accepted = String(request.headers['accept-encoding'] ?? '').split(/[\s,]+/);
    const name = (['br', 'gzip'] as const).find((encoding) => accepted.includes(encoding));
    if (!name) return payload;
    reply.header('content-encoding', name).removeHeader('content-length');
    if (typeof payload === 'string') return encodings[name](payload);
    // Whoever goes away ends both.
    return pipeline(payload, streams[name](), () => undefined);
  });
}

export function answerErrors(app: FastifyInstance): void {
  app.setErrorHandler(answerError);
}

export function answerError(error: Error & { statusCode?: number }, request: FastifyRequest, reply: FastifyReply): FastifyReply {
  // The rest of a form is thrown away unread.
  if (String(request.headers['content-type']).startsWith('multipart')) request.raw.unpipe().resume();
  const status = error instanceof Refusal ? error.status : (error.statusCode ?? 500);
  const isFault = status >= 500 && !(error instanceof Refusal);
  request.log[isFault ? 'error' : 'warn']({ status, address: request.routeOptions.url, err: isFault ? error : error.message });
  const name = error instanceof Refusal ? error.name : (NAMES[status] ?? (isFault ? 'InternalError' : 'ValidationError'));
  const message = isFault ? 'Something went wrong in the backend' : error.message;
  const details = error instanceof Refusal ? error.details : {};
  // A file may say how long it is kept before it turns out that it can't be sent.
  const body = { error: { name, message, ...details } } satisfies ErrorBody;
  if (details?.seconds) void reply.header('retry-after', details.seconds);
  return reply.code(status).header('cache-control', 'no-store').send(body);
}

const NAMES: Record<number, string> = { 404: 'NotFound', 413: 'PayloadTooLarge', 414: 'PayloadTooLarge' };
