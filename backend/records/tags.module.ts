/** Counts how many records of a collection have each tag. */
import { pluralCollectionName } from '@contract/collections';
import { serviceRoutes } from '@contract/routes';
import type { BackendModule } from '../backend';
import { stableId } from '../database/ids';
import { checkShape } from '../http/shapes';

const MOST_TAGS = 100;
/** Who may be among the readers of a record. */
const READERS = ['groups', 'user', 'aclRole'];

export const tagsModule: BackendModule = {
  name: 'tags',
  start({ serve, database }) {
    serve(serviceRoutes.incrementTags, async (body, { caller }) => {
      checkShape(body, { params: 'record' });
      const { params } = body;
      checkShape(params, { collectionName: 'text', tags: 'texts', groups: 'texts?' });
      const collectionName = pluralCollectionName(params.collectionName);
      const counters = database.collection('tags');
      const tags = [...new Set(params.tags)].filter(Boolean).slice(0, MOST_TAGS);
      const isReader = (id: string): boolean =>
        READERS.some((name) => database.collection(name).get(id)?._tenantRef === caller.tenantId);
      const readers = [...new Set(params.groups)].filter(isReader);
      const counted = tags.map((tag) => {
        const _id = stableId('tag', caller.tenantId, collectionName, tag);
        const before = counters.get(_id);
        const groups = new Set([...((before?.group as string[] | undefined) ?? []), ...readers]);
        return {
          _id,
          _tenantRef: caller.tenantId,
          collectionName,
          tag,
          count: Number(before?.['count'] ?? 0) + 1,
          group: [...groups],
        };
      });
      await counters.put(counted, { userId: caller.userId, operation: 'incrementTags' });
      return { data: counted.length };
    });
  },
};
