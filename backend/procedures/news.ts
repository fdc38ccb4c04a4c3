/** Decides about posts that wait, and whom they are for. Between the look at a post and its change nobody else has a turn. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Call, ProcedureTable } from '../backend';
import { forbidden, notFound, Refusal } from '../errors';
import { mayRelease } from '../news/polls';
import { readTest } from '../rights/rights';
import { checkShape } from '../shapes';
import { inTurns, type Work } from '../turns';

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
  closedToReaders: (params, { backend, caller }) => {
    checkShape(params, { groups: 'texts', records: 'records' });
    const { groups, records } = params;
    for (const one of records) checkShape(one, { id: 'text', collection: 'text' });
    const known = records.filter(({ id, collection }) => backend.records.get(caller, collection, id));
    return inTurns(closedTo(backend, backend.accounts.usersOfGroups(caller.tenantId, groups), known));
  },
} satisfies ProcedureTable;

function* closedTo(
  { database, accounts }: Backend,
  userIds: string[],
  records: { id: string; collection: string }[],
): Work<string[]> {
  let open = records;
  for (const userId of userIds) {
    if (!open.length) break;
    const reader = accounts.callerOfUser(userId);
    open = open.filter(({ id, collection }) => {
      const record = database.collection(collection).get(id);
      return !record || !reader || readTest(database, reader, collection)(record);
    });
    yield;
  }
  return records.filter((record) => !open.includes(record)).map(({ id }) => id);
}

function checkWaits(id: string, { backend, caller }: Call): EntityBase {
  if (!mayRelease(caller)) throw forbidden('Others release posts');
  const post = backend.records.get(caller, 'feeds', id);
  if (!post) throw notFound('This post does not exist any more');
  if (post['validated'] !== false) throw new Refusal(409, 'POSTISDECIDED', 'Somebody else has decided about this post');
  return post;
}
