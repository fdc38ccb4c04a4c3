/** Puts the backend together; `main.ts` starts it, specs call it through `app.inject`. */
import { developmentRoutes } from '@contract/routes';
import fastify from 'fastify';
import { parse } from 'node:querystring';
import { version } from '../../package.json';
import { accountModules } from '../accounts/account-modules';
import { LocalAccounts } from '../accounts/accounts';
import type { Backend } from '../backend';
import { ignoreForgedHosts, trustedProxies } from '../http/behind-proxy';
import { serveClient } from '../http/client-pages';
import { allowOwnOrigins } from '../http/cross-origin';
import { modules } from './modules';
import { openDatabase } from './open-database';
import { proceduresModule } from '../http/procedures.module';
import { callCountersModule } from '../records/call-counters.module';
import { CallerRecords } from '../records/records';
import { recordsModule } from '../records/records.module';
import { realtimeModule } from '../realtime/realtime.module';
import {
  answerError,
  answerErrors,
  closeSilent,
  compressAnswers,
  knowByCookie,
  LONGEST_SILENCE,
  parseBodies,
  refuseLongAddresses,
  refuseUnreadable,
  serve,
} from '../http/serve';
import type { Settings } from '../settings';
import { uncountedModule } from '../features/missions/uncounted.module';
import { tenantsModule } from '../features/tenants/tenants.module';
import { deletedFilesModule } from '../features/upkeep/deleted-files.module';
import { noteWork } from '../work/at-work';
import { forgetUsage } from '../work/usage';
import type { FastifyServerOptions } from 'fastify';

/** Room for the longest address that is accepted, and for a token. */
const MAX_HEADER_BYTES = 32 * 1024;
/**
 * 20,971,520 bytes; Fastify refuses a longer body unless a route sets a limit of its own.
 */
const MAX_BODY_BYTES = 20 * 1024 * 1024;
/** No address has more. They are read before anybody takes a turn. */
const MOST_PARAMETERS = 50;

/**
 * Opens the database first, since accounts, records and several modules are built on it, then
 * starts the modules one by one. It does not listen: the caller does that, or injects requests.
 */
export async function createBackend(settings: Settings): Promise<Backend> {
  forgetUsage();
  const app = fastify({
    // Only the pattern of an address is logged: the address itself may hold a token or the secret of a link.
    logger: { level: settings.logLevel, serializers: { req: ({ method, routeOptions }) => ({ method, url: routeOptions.url }) } },
    bodyLimit: MAX_BODY_BYTES,
    http: { maxHeaderSize: MAX_HEADER_BYTES },
    clientErrorHandler: refuseUnreadable,
    frameworkErrors: answerError as FastifyServerOptions['frameworkErrors'],
    forceCloseConnections: true,
    connectionTimeout: LONGEST_SILENCE,
    trustProxy: trustedProxies(settings),
    routerOptions: { maxParamLength: 1000, querystringParser: (query) => parse(query, '&', '=', { maxKeys: MOST_PARAMETERS }) },
  });
  // Besides errors of database listeners, this gets the warnings of `keepPrivate` about paths
  // whose mode cannot be changed.
  const writeDown = (error: unknown): void => app.log.error(error);
  const database = await openDatabase(settings, writeDown);
  // Runs after a real `listen`, so specs that inject requests skip it. Nothing waits for the
  // reading: `done` is called at once.
  app.addHook('onListen', (done) => {
    void database.readAll();
    done();
  });
  // Fastify runs close hooks in reverse order of their registration. Registered first, the
  // database closes last, when the modules that may still write to it have stopped.
  app.addHook('onClose', () => database.close());
  app.addHook(
    'onClose',
    noteWork(settings.dataDir, (hint) => app.log.error(hint)),
  );
  const accounts = new LocalAccounts(database, settings.dataDir);
  const records = new CallerRecords(database, accounts.credentials, writeDown);
  // The three placeholders throw when they are used, until a real object is assigned to the field.
  // Whoever keeps a copy of such a field too early keeps the placeholder.
  const backend: Backend = {
    app,
    settings,
    database,
    records,
    accounts,
    outbox: notStarted('outbox'),
    realtime: notStarted('realtime'),
    jobs: notStarted('jobs'),
    serve: (route, handler) => {
      serve(backend, route, handler);
    },
  };
  ignoreForgedHosts(app, settings);
  allowOwnOrigins(app, settings);
  knowByCookie(app, accounts);
  refuseLongAddresses(app);
  closeSilent(app);
  parseBodies(app);
  answerErrors(app);
  // `proceduresModule` is not in this list because it takes the finished list as its argument.
  const parts = [
    realtimeModule(database),
    ...modules,
    ...accountModules(accounts, database),
    tenantsModule(accounts, database),
    deletedFilesModule(database),
    uncountedModule(database),
    recordsModule(records),
    callCountersModule(database),
  ];
  // Each start is awaited, so a module can use what those before it have set up. The hook for
  // `stop` is added after a successful start, and modules therefore stop in reverse order.
  for (const module of [...parts, proceduresModule(parts)]) {
    await module.start?.(backend);
    if (module.stop) app.addHook('onClose', () => module.stop?.());
  }
  // Compression comes last, when nothing changes the answers any more.
  compressAnswers(app);
  backend.serve(developmentRoutes.health, () => ({ ready: true, version }));
  await serveClient(app, settings);
  return backend;
}

/**
 * An object that passes as a `T` for the compiler but fails on first use, with the name of what is
 * absent: `backend.jobs` can be read, any member of it cannot.
 */
const notStarted = <T extends object>(name: string): T =>
  new Proxy({} as T, {
    // This answers for every property name, also for `then`: awaiting a placeholder throws as
    // well.
    get: () => {
      throw new Error(`The module "${name}" has not started`);
    },
  });
