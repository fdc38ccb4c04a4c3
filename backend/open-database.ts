/** Opens the database, with demo data in an empty one; those are shown to this machine alone. */
import { LocalDatabase } from './database/database';
import { addDemoData, demoStateOf, renewDemoPassword, updateDemoData } from './database/demo-data';
import { keepPrivate } from './private-data';
import { KNOWN_PASSWORD, type Settings } from './settings';
import { keepAllFigures } from './upkeep/store-figures.module';

const LOOPBACK = /^(localhost|.+\.localhost|127(\.\d+){3}|::1)$/;

export async function openDatabase(settings: Settings, onListenerError: (error: unknown) => void): Promise<LocalDatabase> {
  keepPrivate(settings.dataDir, onListenerError);
  let database = new LocalDatabase(settings.dataDir, onListenerError);
  const state = demoStateOf(database);
  // Whoever writes "--fresh" into a service must not lose the company's own data with its next start.
  if (state === 'unfinished' || (settings.fresh && state === 'complete')) {
    await database.close();
    database = new LocalDatabase(settings.dataDir, onListenerError, { fresh: true });
  }
  const isEmpty = !database.collectionNames().length;
  if (isEmpty ? settings.scale > 0 : demoStateOf(database) === 'complete') {
    refuseOpenDemo(settings);
    if (isEmpty) {
      await addDemoData(database, settings.scale, settings.demoPassword);
      await keepAllFigures(database);
    } else {
      await updateDemoData(database);
      await renewDemoPassword(database, settings.demoPassword);
    }
  }
  return database;
}

function refuseOpenDemo({ host, publicHosts, demoPassword, allowDemoAnywhere }: Settings): void {
  const [place] = [...(LOOPBACK.test(host) ? [] : [host]), ...(demoPassword === KNOWN_PASSWORD ? publicHosts : [])];
  if (place === undefined || allowDemoAnywhere) return;
  throw new Error(
    `The demo accounts have a known password, so they are not served on ${place}. ` +
      'Start with "--fresh --scale 0" for an empty backend, or set ALLOW_DEMO_ANYWHERE=true.',
  );
}
