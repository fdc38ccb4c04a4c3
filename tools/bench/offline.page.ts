/*
 * Runs the client's own offline cache and sync services in an Angular application without a
 * component, so that a page can time them. The works share one application, whose session is
 * filled in before its injector is handed out. The fill works write generated records into named
 * collections, and the query and the write use those collections, so the matching fill has to run
 * first. The sync can be timed as a whole or watched for its longest pause.
 */
import '@angular/compiler';
import { provideZonelessChangeDetection } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import type { EntityBase } from '@contract/wire';
import { provideCore } from '@core/core.providers';
import { CacheService } from '@core/data/offline/cache.service';
import { DatabaseSyncService } from '@core/data/offline/database-sync.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom } from 'rxjs';
import type { Works } from './page';

const injector = createApplication({ providers: [provideZonelessChangeDetection(), provideCore()] }).then((app) => {
  const session = app.injector.get(SessionService);
  Object.assign(session, { userId: 'ida', tenant: { _id: 'cafe', name: 'Café' } });
  return app.injector;
});

const CITIES = ['Lyon', 'Paris', 'Nantes', 'Lille'];
/**
 * Everything follows from the index, so filling again writes the same ids. Titles are out of order
 * but distinct below 10,007: indexes 1 and 2 give 7919 and 5831.
 */
const makeRecord = (index: number, length = 40): EntityBase => ({
  _id: index.toString(16).padStart(24, '0'),
  title: `Shop ${(index * 7919) % 10_007}`,
  city: CITIES[index % CITIES.length],
  opened: new Date(2020, 0, index % 3000).toISOString(),
  visits: index % 97,
  tags: [`tag ${index % 13}`, 'all'],
  description: 'Check the shelf. '.repeat(length),
  _geoloc: [2 + (index % 100) / 100, 48 + (index % 70) / 100],
});

async function fill(name: string, count: number, length?: number): Promise<void> {
  const cache = (await injector).get(CacheService);
  await cache.updateDatabaseCollection(
    name,
    Array.from({ length: count }, (_, index) => makeRecord(index, length)),
  );
}

/** The longest time in milliseconds during `work` in which the page could neither draw nor react to a tap. */
async function longestPause(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = performance.now();
  const channel = new MessageChannel();
  // Each message sets a timer that posts the next one. A task that blocks the thread for 80 ms
  // therefore shows as a gap of at least 80 ms between two messages.
  channel.port1.onmessage = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
    setTimeout(() => channel.port2.postMessage(null));
  };
  channel.port2.postMessage(null);
  await work();
  // An open channel would keep posting to itself after the work and run on into later
  // measurements.
  channel.port1.close();
  return longest;
}

const SYNCED = Array.from({ length: 20 }, (_, index) => ({ name: `list${index}` }));

async function sync(): Promise<void> {
  const services = await injector;
  // Each call gets a fresh copy, so whatever a sync does to its list cannot reach the next sync.
  services.get(CoreConfigService).getSyncedCollections = () => structuredClone(SYNCED);
  await services.get(DatabaseSyncService).clearDatabase();
  await services.get(DatabaseSyncService).syncDatabase(null);
}

export const works: Works = {
  fillThousand: () => fill('thousand', 1000),
  fillTenThousand: () => fill('tenThousand', 10_000, 4),
  fillFiveMegabytes: () => fill('fiveMegabytes', 5000, 50),
  async query(count) {
    const cache = (await injector).get(CacheService);
    const filters = [
      [
        { field: 'city', operator: { _id: 'inq' }, value: ['Lyon', 'Paris'] },
        { field: 'opened', operator: { _id: 'gte' }, value: '2021-01-01T00:00:00.000Z' },
      ],
    ];
    const collectionName = count === 1000 ? 'thousand' : 'tenThousand';
    await firstValueFrom(cache.getAllOffline({ collectionName, filters, sorts: [{ colId: 'title', sort: 'asc' }], skip: 20 }));
  },
  async write() {
    const cache = (await injector).get(CacheService);
    // Index 77 is among the 5000 filled records, and the time in the title makes each write differ
    // from the last.
    await cache.saveOffline('fiveMegabytes', { _id: makeRecord(77)._id, title: `Changed ${performance.now()}` }, { merge: true });
  },
  sync,
  pauseOfSync: () => longestPause(sync),
};
