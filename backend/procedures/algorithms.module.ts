/** Stands in for the service that analyses photos of shelves. It knows what is on those that the backend has drawn. */
import { serviceRoutes } from '@contract/routes';
import type { BackendModule } from '../backend';
import { invalid } from '../errors';
import { fileAddress, readAddress } from '../media/addresses';
import { boardsOf } from '../seed/drawings/scenes';
import { drawingName } from '../seed/drawings/drawing-names';
import { checkShape } from '../shapes';

/** So long it takes, in milliseconds. */
const WORK_MS = 2_000;
/**
 * Anchored at both ends, so a request cannot have its result published on a channel of another
 * kind. After the prefix come 1 to 64 letters, digits, underscores or hyphens.
 */
const CHANNEL = /^algorithmprocess_[\w-]{1,64}$/;
const MOST_PHOTOS = 50;

export const algorithmsModule: BackendModule = {
  name: 'algorithms',
  start(backend) {
    const { serve, database, app } = backend;
    // Timers that have not fired yet. Each removes itself when it fires, and closing the app
    // clears the rest, so that no analysis begins after the close.
    const running = new Set<NodeJS.Timeout>();
    app.addHook('onClose', () => {
      running.forEach(clearTimeout);
    });
    // Answers with an empty object at once. The outcome follows after WORK_MS on the channel that
    // the caller named.
    serve(serviceRoutes.analysePhotos, (body, { caller }) => {
      checkShape(body, { algorithm_id: 'text', question_id: 'text', channel: 'text' });
      const { channel } = body;
      const photos = [body.image_url].flat();
      if (!CHANNEL.test(channel)) throw invalid('The answer needs a channel of its own');
      if (!photos.length || photos.length > MOST_PHOTOS)
        throw invalid(`Between 1 and ${MOST_PHOTOS} photos are analysed at once`);
      const answer = async (): Promise<void> => {
        const outcome = analyse(photos, caller.tenantId);
        const _acl = { groups: { r: [], w: [] }, creator: caller.userId };
        // Whoever was not connected looks it up.
        const record = { channel, _tenantRef: caller.tenantId, _acl, ...outcome };
        // Stored before it is published: whoever hears the message, or misses it, finds the record
        // already there. If storing fails, nothing is published.
        await database.collection('algorithmResults').put([record], { userId: caller.userId });
        backend.realtime.publish(caller.tenantId, channel, outcome);
      };
      const timer = setTimeout(() => {
        running.delete(timer);
        // Nobody awaits the answer, so a failure has to be caught here or it would be an unhandled
        // rejection.
        answer().catch((error: unknown) => app.log.error(error));
      }, WORK_MS);
      running.add(timer);
      return {};
    });
  },
};

/**
 * The part of the file id after its last hyphen names the drawn scene, with 'shelf' for an empty
 * one. The places on all boards of all photos are then counted together: 10 places of which 8 are
 * full give 8 facings, 2 gaps and a shelf that is not full. One address that is unreadable or of
 * another tenant turns the whole request into an error.
 */
function analyse(photos: unknown[], tenantId: string): { results: object } | { error: string } {
  const files = photos.map(readAddress);
  if (files.some((file) => file?.tenantId !== tenantId)) return { error: 'A photo is not stored here' };
  const words = files.map((file) => (file?.id ?? '').split('-').at(-1) || 'shelf');
  const places = words.flatMap((word) => boardsOf(word).flatMap(({ isFull }) => isFull));
  const facings = places.filter(Boolean).length;
  return {
    results: {
      facings,
      gaps: places.length - facings,
      shelffull: facings === places.length,
      markup_image: words.map((word) => fileAddress(tenantId, `${drawingName('found', 'boxes', word)}.png`)),
    },
  };
}
