/** Stands in for the service that analyses photos of shelves. It recognises the goods that the demo's drawings show. */
import { serviceRoutes } from '@contract/routes';
import type { BackendModule } from '../../backend';
import { invalid } from '../../http/errors';
import { FileStore } from '../../media/file-store';
import { ALGORITHMS, SHELF_FILES } from '../../seed/recognition';
import { checkShape } from '../../http/shapes';
import { analyse } from './shelf-analysis';

/** In milliseconds: an analysis takes at least this long. */
const WORK_MS = 2_000;
/**
 * The client picks the channel for its answer, and the prefix keeps it out of channels of other
 * kinds: "algorithmprocess_1" passes, "feeds_stranger" is refused.
 */
const CHANNEL = /^algorithmprocess_[\w-]{1,64}$/;
const MOST_PHOTOS = 50;

export const algorithmsModule: BackendModule = {
  name: 'algorithms',
  start(backend) {
    const { serve, database, app } = backend;
    const store = new FileStore(backend.settings.dataDir);
    // Analyses that still wait for their time. Closing the app clears them, so none starts
    // afterwards; one that has begun has already left the set.
    const running = new Set<NodeJS.Timeout>();
    app.addHook('onClose', () => {
      running.forEach(clearTimeout);
    });
    serve(serviceRoutes.analysePhotos, (body, { caller }) => {
      checkShape(body, { algorithm_id: 'text', question_id: 'text', channel: 'text' });
      const { channel } = body;
      // A single address and a list are both accepted; from here on it is a list.
      const photos = [body.image_url].flat();
      if (!CHANNEL.test(channel)) throw invalid('The answer needs a channel of its own');
      if (!photos.length || photos.length > MOST_PHOTOS)
        throw invalid(`Between 1 and ${MOST_PHOTOS} photos are analysed at once`);
      // An unknown id is no error: the algorithm for both takes its place.
      const algorithm = Object.values(ALGORITHMS).find(({ _id }) => _id === body.algorithm_id) ?? ALGORITHMS.both;
      // A failed analysis becomes an outcome, too, so the client hears of it instead of waiting in
      // vain.
      const answer = async (): Promise<void> => {
        const outcome = await analyse(store, caller, photos, algorithm, SHELF_FILES).catch((error: unknown) => {
          app.log.error(error);
          return { error: 'The photos cannot be read' };
        });
        const _acl = { groups: { r: [], w: [] }, creator: caller.userId };
        // Stored, too, for clients that are not connected when the result comes.
        const record = { channel, _tenantRef: caller.tenantId, _acl, ...outcome };
        // Stored before it is published: whoever hears of the result can already find the record.
        // If storing fails, nothing is published and the error is only logged.
        await database.collection('algorithmResults').put([record], { userId: caller.userId });
        backend.realtime.publish(caller.tenantId, channel, outcome);
      };
      // The request is answered at once with an empty object; the result follows through the
      // channel.
      const timer = setTimeout(() => {
        running.delete(timer);
        answer().catch((error: unknown) => app.log.error(error));
      }, WORK_MS);
      running.add(timer);
      return {};
    });
  },
};
