/** Takes uploads and serves files: pictures as their address asks, sound and video in parts. */
import multipart from '@fastify/multipart';
import { routes } from '@contract/routes';
import { QUEUE_SWITCHES, VISITS } from '@contract/waitlist';
import type { BackendModule } from '../backend';
import { every } from '../work/clocks';
import { forbidden } from '../http/errors';
import { isOpenedBy } from '../features/missions/mission-rights';
import { asksForFiles } from '../features/waitlist/visit-data';
import { serveArchives } from '../features/photos/archives';
import { followPhotos } from '../features/photos/fingerprints';
import { translateAddresses } from './addresses';
import { deliver } from './deliver';
import { FileStore } from './file-store';
import { MAX_UPLOAD_BYTES, receive } from './receive';

/** A photo, or a short film. */
const LARGEST_OF_CUSTOMERS = 100 * 1024 ** 2;

/**
 * Opens the store, then registers the routes for sending and fetching files, which share it, and a
 * repeated task that deletes what is over.
 */
export const mediaModule: BackendModule = {
  name: 'media',
  async start(backend) {
    const store = new FileStore(backend.settings.dataDir);
    translateAddresses(backend.app);
    // One file and 20 fields make the 21 parts.
    await backend.app.register(multipart, {
      preservePath: true,
      limits: { files: 1, fileSize: MAX_UPLOAD_BYTES, parts: 21, fields: 20, fieldSize: 100_000 },
    });
    backend.serve(routes.upload, (_body, call) => {
      const { link } = call.caller;
      // Stays empty without a link, or when its record is gone; then none of the cases for
      // customers applies.
      const opened = link && backend.database.collection(link.collectionName).get(link.id);
      // Customers whom the store is serving may send pictures into their chat, to show what they look for.
      const isServed = link?.collectionName === VISITS && opened?.['state'] === 'SERVING';
      // One queue that is switched on is enough, but the tenant must also ask for files.
      const hasQueue = link?.collectionName === 'locations' && QUEUE_SWITCHES.some((name) => opened?.[name] === true);
      const isAsked = hasQueue && asksForFiles(backend.database, call.caller.tenantId);
      // A caller without a link passes here. With a link, one of three reasons must hold: the
      // visit is being served, the queue asks for files, or the link itself opens the record.
      if (link && !isServed && !isAsked && !isOpenedBy(call.caller, opened)) throw forbidden('This link sends no files');
      // Customers who are served or queue get 100 MiB; others get the general limit.
      return receive(store, call, isServed || isAsked ? LARGEST_OF_CUSTOMERS : MAX_UPLOAD_BYTES);
    });
    backend.serve(routes.media, (_body, call) => deliver(store, call));
    serveArchives(backend);
    followPhotos(backend, store);
    // `deleteOver` has work each time, while `deleteMade` returns at once after its first full
    // run.
    const tidy = async (): Promise<void> => {
      await store.deleteOver();
      await store.deleteMade();
    };
    every(backend, 'filesOfADay', tidy);
  },
};
