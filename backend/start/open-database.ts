/** Opens the database, with demo data in an empty one; those are shown to this machine alone. */
import type { Database } from '../backend';
import { LocalDatabase } from '../database/database';
import { addDemoData, DEMO_TENANTS, demoStateOf, renewDemoPassword, updateDemoData } from './demo-data';
import { keepPrivate } from './private-data';
import { OPERATOR } from '../features/tenants/operator-company';
import { KNOWN_PASSWORD, type Settings } from '../settings';
import { keepAllFigures } from '../features/stores/store-figures.module';

const NOBODYS_OWN = [...DEMO_TENANTS, OPERATOR].map(({ _id }) => _id);

export const hasOwnCompanies = (database: Pick<Database, 'collection'>): boolean =>
  database
    .collection('tenants')
    .all()
    .some(({ _id }) => !NOBODYS_OWN.includes(_id));

const LOOPBACK = /^(localhost|.+\.localhost|127(\.\d+){3}|::1)$/;

export async function openDatabase(settings: Settings, onListenerError: (error: unknown) => void): Promise<LocalDatabase> {
  keepPrivate(settings.dataDir, onListenerError);
  let database = new LocalDatabase(settings.dataDir, onListenerError);
  const state = demoStateOf(database);
  // Whoever writes "--fresh" into a service must not lose a company's own data with its next start.
  const isDemoAlone = state === 'complete' && !(settings.publicHosts.length && hasOwnCompanies(database));
  if (state === 'unfinished' || (settings.fresh && isDemoAlone)) {
    await database.close();
    database = new LocalDatabase(settings.dataDir, onListenerError, { fresh: true });
  }
  await database.goOn();
  const isEmpty = !database.collectionNames().length;
  if (isEmpty ? settings.scale > 0 : demoStateOf(database) === 'complete') {
    refuseOpenDemo(settings, isEmpty);
    if (isEmpty) await addDemoData(database, settings.scale, settings.demoPassword);
    if (isEmpty || (await updateDemoData(database))) await keepAllFigures(database);
    if (!isEmpty) await renewDemoPassword(database, settings.demoPassword);
  }
  return database;
}

/** `isNew`: there is no data yet, so the demo can still be left out. */
function refuseOpenDemo({ host, publicHosts, demoPassword, allowDemoAnywhere }: Settings, isNew: boolean): void {
  const [place] = [...(LOOPBACK.test(host) ? [] : [host]), ...publicHosts];
  if (place === undefined || demoPassword !== KNOWN_PASSWORD || allowDemoAnywhere) return;
  throw new Error(
    `The demo accounts have a known password, so they are not served on ${place}. ` +
      `Set DEMO_PASSWORD to one of your own${isNew ? ', or leave the demo out with "--scale 0"' : ': all data stays'}.`,
  );
}
