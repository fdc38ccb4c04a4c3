/** Decides about posts that wait. Between the look at a post and its change nobody else has a turn. */
import type { EntityBase } from '@contract/wire';
import type { Call, ProcedureTable } from '../backend';
import { forbidden, notFound, Refusal } from '../errors';
import { mayRelease } from '../news/polls';
import { checkShape } from '../shapes';

export const procedures = {
  releasePost: async (params, call) => {
    checkShape(params, { id: 'text' });
    checkWaits(params.id, call);
    const { backend, caller } = call;
    return backend.records.patch(caller, 'feeds', params.id, { validated: true });
  },
  declinePost: async (params, call) => {
    checkShape(params, { id: 'text' });
    const { _id } = checkWaits(params.id, call);
    const { backend, caller } = call;
    await backend.database.collection('feeds').delete([_id], { userId: caller.userId, operation: 'decline' });
    return true;
  },
} satisfies ProcedureTable;

function checkWaits(id: string, { backend, caller }: Call): EntityBase {
  if (!mayRelease(caller)) throw forbidden('Others release posts');
  const post = backend.records.get(caller, 'feeds', id);
  if (!post) throw notFound('This post does not exist any more');
  if (post['validated'] !== false) throw new Refusal(409, 'POSTISDECIDED', 'Somebody else has decided about this post');
  return post;
}
