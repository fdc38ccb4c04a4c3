/**
 * Stands in for the service that plays course packages: it takes them, plays them, and keeps how far each learner is. The scripts in a
 * package are foreign. They run under a host name that serves nothing else, where nobody is signed in. Each launch has a secret address,
 * which opens the files of one package and the progress of one learner.
 */
import type { ScormRegistration } from '@contract/learning.procedures';
import { type CourseImport, packageRoutes as routes } from '@contract/routes';
import { MAX_ADDRESS_LENGTH } from '@contract/wire';
import { escapeMarkup } from '@helpers/escape-markup';
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join, resolve, sep } from 'node:path';
import { clientAddress, isLocalHost, isOwnHost, isPackagesHost } from '../../http/hosts';
import type { Backend, BackendModule, Call } from '../../backend';
import { newId } from '../../database/ids';
import { inRoom } from '../../work/disk-room';
import { FairQueue } from '../../work/fair-queue';
import { forbidden, invalid, notFound } from '../../http/errors';
import { PACKAGE, receiveFile } from '../imports/read-file';
import { isBattle } from '../learning/stakes';
import { contentTypeOf } from '../../media/file-types';
import { sendFile } from '../../media/send-file';
import { isObject } from '../../query/paths';
import { mayCreate, mayWrite } from '../../rights/rights';
import { checkShape } from '../../http/shapes';
import {
  PACKAGES,
  REGISTRATIONS,
  type Registration,
  type StoredPackage,
  answerOf,
  interactionsBetween,
  resumed,
  withState,
} from './registrations';
import { PackageRefused, unpack } from './unpack';
import { EVERY_COMPANY } from '../../database/companies';

const KEPT_MS = 60 * 60 * 1000;
/** A learner may leave a package open over the day. */
const LAUNCH_MS = 12 * KEPT_MS;
/** After a package is closed, its last messages arrive within this time. */
const LAST_WORDS_MS = 300;
const PATIENCE_MS = 2000;
const FOLDER = 'packages';
/** People leave packages open in other windows, and some share a login. */
const MOST_OPEN = 100;

/** One package is unpacked at a time. */
const queue = new FairQueue(1);

interface Launch {
  secret: string;
  userId: string;
  course: StoredPackage;
  /** Missing for a preview, which keeps no progress. */
  registrationId?: string;
  exit: string;
  expires: number;
  /** Set while the player is open; resolves when everything that the package has said is stored. */
  playing?: Promise<void>;
  closed?: () => void;
}

// prettier-ignore
const PAGES: Record<string, string> = {
  html: 'text/html; charset=utf-8', htm: 'text/html; charset=utf-8', xhtml: 'application/xhtml+xml', js: 'text/javascript; charset=utf-8',
  mjs: 'text/javascript; charset=utf-8', css: 'text/css; charset=utf-8', xml: 'application/xml', xsd: 'application/xml', wasm: 'application/wasm',
  woff: 'font/woff', woff2: 'font/woff2', ttf: 'font/ttf', otf: 'font/otf',
};
/** Foreign pages can neither lead the client to another address nor open windows without these limits. */
const SANDBOX = 'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-popups allow-downloads';

/** By their secrets; those that expire first stand first. */
const launches = new Map<string, Launch>();
const launchesOf = new Map<string, Launch[]>();

export const packagesModule: BackendModule = {
  name: 'packages',
  start(backend) {
    const { app, settings, serve } = backend;
    app.addHook('onRequest', async (request) => {
      // One address can be written in many ways, so the route that it opens decides.
      const isPlayer = request.routeOptions.url?.startsWith(`/${FOLDER}/`) === true;
      if (isPlayer !== isPackagesHost(request.host, settings)) {
        if (isPlayer || !request.url.startsWith('/favicon')) throw notFound();
      }
      // A service worker would stay and answer for all other packages.
      if (isPlayer && request.headers['service-worker']) throw forbidden('Packages have no workers of their own');
    });
    serveImports(backend);
    serveRegistrations(backend);
    servePlayer(backend);
    serve(routes.configureCourse, async (body, { caller, params }) => {
      checkShape(body, { settings: 'records' });
      const course = packageOf(backend, caller, params['id']);
      if (!mayChange(caller, course)) throw forbidden();
      await backend.database.collection(PACKAGES).put([{ ...course, settings: body.settings }]);
      return { data: true };
    });
    serve(routes.deleteCourse, async (_, { caller, params }) => {
      const course = packageOf(backend, caller, params['id']);
      if (!mayChange(caller, course)) throw forbidden();
      const registrations = backend.database.collection(REGISTRATIONS);
      for await (const some of registrations.parts({ courseId: course._id }, EVERY_COMPANY))
        await registrations.delete(some.map(({ _id }) => _id));
      await backend.database.collection(PACKAGES).delete([course._id]);
      await rm(folderOf(backend, course._id), { recursive: true, force: true });
      return { count: 1 };
    });
  },
  procedures: {
    extractAndTransformScormRuntimeInteractions: async (params, { backend, caller }) => {
      const registration = registrationOf(backend, caller, params.registration.id);
      await lastWords(registration);
      // The answers that arrived while the page of the package was closing belong to the attempt, too.
      const until = new Date(new Date(params.until).getTime() + PATIENCE_MS);
      return interactionsBetween(registrationOf(backend, caller, registration._id), new Date(params.since), until);
    },
  },
};

const folderOf = ({ settings }: Backend, id: string): string => resolve(settings.dataDir, FOLDER, id);

type Person = Call['caller'];

function packageOf({ database }: Backend, caller: Person, id = ''): StoredPackage {
  const course = database.collection(PACKAGES).get(id) as StoredPackage | undefined;
  if (!course || course._tenantRef !== caller.tenantId) throw notFound('There is no such package');
  return course;
}

const mayChange = (caller: Person, course: StoredPackage): boolean => caller.isAdmin || course['creatorRef'] === caller.userId;

/** One of the caller's own registrations; administrators see all of them. */
function registrationOf({ database }: Backend, caller: Person, id = ''): Registration {
  const found = database.collection(REGISTRATIONS).get(String(id)) as Registration | undefined;
  const isOpen = found?._tenantRef === caller.tenantId && (caller.isAdmin || found.learnerId === caller.userId);
  if (!found || !isOpen) throw notFound('There is no such registration');
  return found;
}

// Importing packages

/** Packages go into lessons: whoever may change a course, or make one, may import them. */
const mayImport = ({ database }: Backend, caller: Person): boolean =>
  mayCreate(database, caller, 'plans', {}) ||
  database
    .collection('plans')
    .all(caller.tenantId)
    .some((plan) => !isBattle(plan) && mayWrite(database, caller, 'plans', plan));

function serveImports(backend: Backend): void {
  const imports = new Map<string, { userId: string; status: CourseImport }>();
  backend.serve(routes.importCourse, async (_, call) => {
    const { userId, tenantId } = call.caller;
    if (!mayImport(backend, call.caller)) throw forbidden('Whoever makes courses brings packages');
    const lend = await receiveFile(call, PACKAGE);
    const [jobId, _id] = [newId(), newId()];
    const entry: { userId: string; status: CourseImport } = { userId, status: { status: 'RUNNING' } };
    imports.set(jobId, entry);
    setTimeout(() => imports.delete(jobId), KEPT_MS).unref();
    const room = (size: number, write: () => Promise<void>) => inRoom(backend.settings, call.caller, size, write);
    void queue
      .run(() => lend((path) => unpack(path, folderOf(backend, _id), room)))
      .then(async (manifest) => {
        await backend.database.collection(PACKAGES).put([{ ...manifest, _id, _tenantRef: tenantId, creatorRef: userId }]);
        entry.status = { status: 'COMPLETE', importResult: { course: { _id, title: manifest.title } } };
      })
      .catch((error: unknown) => {
        if (!(error instanceof PackageRefused)) backend.app.log.error(error);
        entry.status = { status: 'ERROR', message: error instanceof PackageRefused ? error.message : 'PACKAGEDAMAGED' };
      });
    return { jobId };
  });
  backend.serve(routes.courseImport, (_, { params, caller }) => {
    const entry = imports.get(params['id'] ?? '');
    if (entry?.userId !== caller.userId) throw notFound('There is no such import');
    return entry.status;
  });
}

// The progress of learners

function serveRegistrations(backend: Backend): void {
  const { serve, database } = backend;
  const registrations = database.collection(REGISTRATIONS);
  const answer = (registration: Registration): ScormRegistration =>
    answerOf(
      registration,
      (database.collection(PACKAGES).get(registration.courseId) as StoredPackage | undefined)?.items.length ?? 1,
    );

  serve(routes.register, async (body, call) => {
    checkShape(body, { courseId: 'name', redirectOnExitUrl: 'text?' });
    const { caller } = call;
    const course = packageOf(backend, caller, body.courseId);
    const [saved] = await registrations.put([
      { _tenantRef: caller.tenantId, courseId: course._id, learnerId: caller.userId, states: [], answered: {} },
    ]);
    const registrationId = saved!._id;
    return { registrationId, launchLink: launch(call, course, body.redirectOnExitUrl, registrationId) };
  });
  serve(routes.registrations, async (_, { caller, query }) => {
    const { courseId, learnerId } = query;
    const where = {
      ...(courseId && { courseId }),
      ...(caller.isAdmin ? learnerId && { learnerId } : { learnerId: caller.userId }),
    };
    const found = await registrations.read(where, caller.tenantId);
    await Promise.all((found as Registration[]).map(lastWords));
    return { registrations: found.flatMap(({ _id }) => (registrations.get(_id) as Registration | undefined) ?? []).map(answer) };
  });
  serve(routes.registration, async (_, { caller, params }) => {
    const registration = registrationOf(backend, caller, params['id']);
    await lastWords(registration);
    return answer(registrationOf(backend, caller, registration._id));
  });
  serve(routes.deleteRegistration, async (_, { caller, params }) => {
    const { _id } = registrationOf(backend, caller, params['id']);
    return { count: (await registrations.delete([_id])).length };
  });
  serve(routes.launchLink, (body, call) => {
    const registration = registrationOf(backend, call.caller, call.params['id']);
    if (registration.learnerId !== call.caller.userId) throw forbidden('This is the attempt of somebody else');
    const course = packageOf(backend, call.caller, registration.courseId);
    return { launchLink: launch(call, course, body?.redirectOnExitUrl, registration._id) };
  });
  serve(routes.previewCourse, (body, call) => {
    const course = packageOf(backend, call.caller, call.params['id']);
    return { launchLink: launch(call, course, body?.redirectOnExitUrl) };
  });
}

/** Waits until an open package has said everything: whoever has just closed one asks at once how it went. */
async function lastWords({ _id, learnerId }: Registration): Promise<void> {
  const open = (launchesOf.get(learnerId) ?? []).filter((each) => each.registrationId === _id && each.playing);
  const clocks = open.map((each) => setTimeout(() => each.closed?.(), PATIENCE_MS));
  await Promise.all(open.map(({ playing }) => playing));
  for (const clock of clocks) clearTimeout(clock);
}

// Playing packages

/** Answers the address of the player. The player's way out leads only to a page of the client. */
function launch({ backend, caller, request }: Call, course: StoredPackage, exitUrl = '', registrationId?: string): string {
  const { settings } = backend;
  // On another machine "scorm.localhost" would be the caller's own.
  if (!settings.packagesHost && !isLocalHost(request.host)) throw notFound('This server has no host that plays packages');
  const secret = randomBytes(24).toString('base64url');
  const way = String(exitUrl);
  const wanted = way.length <= MAX_ADDRESS_LENGTH && URL.canParse(way) ? new URL(way) : undefined;
  const isOwn = wanted && /^https?:$/.test(wanted.protocol) && isOwnHost(wanted.host, settings);
  remember({
    secret,
    userId: caller.userId,
    course,
    registrationId,
    expires: Date.now() + LAUNCH_MS,
    exit: isOwn ? wanted.href : clientAddress(request, settings),
  });
  const [port] = /:\d+$/.exec(request.host) ?? [''];
  return `${request.protocol}://${settings.packagesHost || `scorm.localhost${port}`}/${FOLDER}/${secret}/`;
}

function remember(launch: Launch): void {
  for (const known of launches.values()) {
    if (known.expires > Date.now()) break;
    forget(known);
  }
  launches.set(launch.secret, launch);
  const own = [...(launchesOf.get(launch.userId) ?? []), launch];
  launchesOf.set(launch.userId, own);
  if (own.length > MOST_OPEN) forget(own[0]!);
}

function forget({ secret, userId }: Launch): void {
  launches.delete(secret);
  const left = launchesOf.get(userId)?.filter((each) => each.secret !== secret);
  if (left?.length) launchesOf.set(userId, left);
  else launchesOf.delete(userId);
}

/**
 * Ends the cookies of this host. The browser's own way would also end those of the whole domain, and so sign people out of everything else
 * that their company has there. Cookies of the domain come along with the request, and stay: they are others, though called the same.
 */
const endedCookies = (cookies = ''): string[] =>
  cookies
    .split(/;\s*/)
    .flatMap((cookie) => /^[\w.-]+(?==)/.exec(cookie) ?? [])
    .map((name) => `${name}=; Max-Age=0; Path=/`);

function launchOf(secret = ''): Launch {
  const found = launches.get(secret);
  if (!found || found.expires < Date.now()) throw notFound('This page has expired');
  return found;
}

function servePlayer(backend: Backend): void {
  const { serve, database } = backend;
  const { resolve: find } = createRequire(import.meta.url);
  const page = readFileSync(join(import.meta.dirname, 'player.html'), 'utf8');
  const scripts = { '1.2': find('scorm-again/scorm12/min'), '2004': find('scorm-again/scorm2004/min') };

  serve(routes.packagePlayer, (_, { params, request, reply }) => {
    const opened = launchOf(params['secret']);
    const { course, registrationId } = opened;
    const known = database.collection(REGISTRATIONS).get(registrationId ?? '') as Registration | undefined;
    const { version, items } = course;
    const states = items.map((__, at) => resumed(known?.states[at]));
    opened.playing ??= new Promise((done) => {
      opened.closed = () => {
        opened.playing = undefined;
        done();
      };
    });
    const text = JSON.stringify({ version, items, states }).replaceAll('<', '\\u003c');
    // In one pass, as the title may contain the other word.
    const markup = page.replace(/TITLE|COURSE/g, (word) => (word === 'TITLE' ? escapeMarkup(course.title) : text));
    // Clears what another package, or another learner, has kept in this browser.
    const headers = {
      'content-security-policy': SANDBOX,
      'cache-control': 'no-store',
      'clear-site-data': '"storage"',
      'set-cookie': endedCookies(request.headers.cookie),
    };
    return reply.headers(headers).type('text/html; charset=utf-8').send(markup);
  });
  serve(routes.packageScript, (_, { params, request, reply }) =>
    sendFile(request, reply, scripts[launchOf(params['secret']).course.version], PAGES['js']!),
  );
  serve(routes.packageFile, async (_, { params, request, reply }) => {
    const { course } = launchOf(params['secret']);
    const folder = folderOf(backend, course._id);
    const path = resolve(folder, params['*'] ?? '');
    if (!path.startsWith(folder + sep)) throw notFound();
    const ending = /\.(\w+)$/.exec(path)?.[1]?.toLowerCase() ?? '';
    void reply.headers({ 'content-security-policy': SANDBOX, 'cache-control': 'private, max-age=3600' });
    return sendFile(request, reply, path, PAGES[ending] ?? contentTypeOf(ending)).catch(() => {
      throw notFound('There is no such file in the package');
    });
  });
  serve(routes.packageState, async (body, { params }) => {
    const { registrationId, course } = launchOf(params['secret']);
    // Parsed here from the text, since a text that looks like a date would become one elsewhere.
    const said: unknown = typeof body === 'string' ? JSON.parse(body) : undefined;
    const state = isObject(said) ? said['cmi'] : undefined;
    const item = Number(params['item']);
    if (!isObject(state) || !course.items[item]) throw invalid('This is no state of the package');
    const registrations = database.collection(REGISTRATIONS);
    const known = registrations.get(registrationId ?? '') as Registration | undefined;
    if (known) await registrations.put([withState(known, item, state)]);
    return { result: 'true', errorCode: 0 };
  });
  serve(routes.packageClosed, (_, { params }) => {
    // Looked up before the timer starts: an error within a timer would end the whole backend.
    const opened = launchOf(params['secret']);
    setTimeout(() => opened.closed?.(), LAST_WORDS_MS).unref();
    return {};
  });
  serve(routes.packageExit, (_, { params, reply }) => reply.redirect(launchOf(params['secret']).exit));
}
