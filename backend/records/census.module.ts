/** Counts the records of all companies, so that nobody waits for that, and keeps what is counted for the next start. */
import type { BackendModule } from '../backend';
import { every } from '../work/clocks';
import { aside } from '../work/turns';
import { allCounts, countAhead } from './census';

export const censusModule: BackendModule = {
  name: 'census',
  start(backend) {
    const { app, database } = backend;
    let isClosed = false;
    app.addHook('onClose', () => {
      isClosed = true;
    });
    every(backend, 'census', async () => {
      await aside(countAhead(database, () => isClosed));
      for (const census of allCounts(database)) await census.save();
    });
  },
};
