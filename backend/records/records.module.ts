/** The general endpoints: every collection is read and written in the same way. */
import { type Selection, collectionRoutes } from '@contract/routes';
import { type EntityBase, HEADERS } from '@contract/wire';
import type { BackendModule, Call, Caller } from '../backend';
import { received } from '../http/dates';
import { invalid, notFound } from '../http/errors';
import { checkShape } from '../http/shapes';
import { aggregateFor, aggregations } from './aggregations';
import { visiblePart } from '../rights/visible-part';
import { knownCollection } from './matches';
import type { CallerRecords, Query } from './records';
import { textSearch } from './text-search';

export const recordsModule = (records: CallerRecords): BackendModule => ({
  name: 'records',
  procedures: { ...aggregations, ...textSearch },
  start({ serve, database }) {
    const { writer } = records;
    const sendPage = async (query: Query, { caller, params, request, reply }: Call) => {
      const isLoose = request.headers[HEADERS.looseCount] === 'true';
      const { rows, count } = await records.pageInParts(caller, params['collection'] ?? '', query, isLoose);
      void reply.header(HEADERS.totalCount, count);
      return rows;
    };

    serve(collectionRoutes.list, (_, call) => sendPage(queryOf(call), call));
    serve(collectionRoutes.query, (query, call) => sendPage(query, call));
    serve(collectionRoutes.byId, (_, call) => {
      const { collection = '', id = '' } = call.params;
      return records.get(call.caller, collection, id, queryOf(call)) ?? refuseMissing();
    });
    serve(collectionRoutes.count, (selection, { caller, params }) =>
      records.countInTurns(caller, params['collection'] ?? '', selection ?? {}),
    );
    serve(collectionRoutes.aggregate, async (body, { caller, params, reply }) => {
      checkShape(body, { params: 'record' });
      const asked = { ...body.params, collectionName: params['collection'] ?? '' };
      return { data: await aggregateFor(database, caller, asked, reply.raw) };
    });

    serve(collectionRoutes.create, async (body, { caller, params }) => {
      const saved = await writer.save(caller, params['collection'] ?? '', [body].flat());
      return Array.isArray(body) ? saved : (saved[0] ?? refuseMissing());
    });
    serve(collectionRoutes.replace, async (body, { caller, params }) => {
      const [saved] = await writer.save(caller, params['collection'] ?? '', [body], 'replace');
      return saved ?? refuseMissing();
    });
    serve(collectionRoutes.replaceOrCreate, async (body, { caller, params }) => {
      const [saved] = await writer.save(caller, params['collection'] ?? '', [body], 'replaceOrCreate');
      return saved ?? refuseMissing();
    });
    /** The saved records as the caller may see them: whoever changes a record learns no more of it than whoever reads it. */
    const asRead = ({ caller, params }: Call, saved: EntityBase[]): EntityBase[] => {
      const show = visiblePart(database, caller, knownCollection(params['collection'] ?? '').base);
      return show ? saved.map(show) : saved;
    };
    serve(collectionRoutes.patch, async (changes, call) => {
      const { caller, params } = call;
      const saved = await writer.patch(caller, params['collection'] ?? '', params['id'] ?? '', changes);
      return asRead(call, [saved])[0] ?? refuseMissing();
    });
    serve(collectionRoutes.patchAll, async (list, call) => {
      const { caller, params } = call;
      if (!Array.isArray(list) || !list.every((entry) => typeof entry?._id === 'string'))
        throw invalid('A list of records with ids is expected');
      return asRead(call, await writer.patchAll(caller, params['collection'] ?? '', list));
    });
    serve(collectionRoutes.delete, async (_, { caller, params }) => ({
      count: await writer.delete(caller, params['collection'] ?? '', { where: { _id: params['id'] ?? '' } }),
    }));
    serve(collectionRoutes.deleteAll, async (selection, { caller, params }) => {
      checkShape(selection, { where: 'record' });
      const own = ownOnes(caller, params['collection'], selection);
      // The answers on a card are deleted before the card itself, and under the same rules as that single card.
      const isOfOneCard = params['collection'] === 'missiondatas' && typeof selection.where?.['missionRef'] === 'string';
      return { count: await writer.delete(caller, params['collection'] ?? '', own, !isOfOneCard) };
    });
    serve(collectionRoutes.updateAll, async (body, { caller, params }) => {
      checkShape(body, { where: 'record', update: 'record' });
      const { update, ...selection } = body;
      const own = ownOnes(caller, params['collection'], selection);
      return { count: await writer.update(caller, params['collection'] ?? '', own, update) };
    });
    serve(collectionRoutes.archive, async (body, { caller, params }) => {
      checkShape(body, { ids: 'texts' });
      return { count: await writer.archive(caller, params['collection'] ?? '', body.ids) };
    });
    serve(collectionRoutes.unarchive, async (body, { caller, params }) => {
      checkShape(body, { ids: 'texts' });
      return { count: await writer.archive(caller, params['collection'] ?? '', body.ids, true) };
    });
    serve(collectionRoutes.restore, (body, { caller, params }) => {
      checkShape(body, { id: 'text' });
      return writer.restore(caller, params['collection'] ?? '', body.id);
    });
    serve(collectionRoutes.deleted, async (body, { caller, params }) => {
      checkShape(body, { ids: 'texts' });
      const query = { where: { _id: { inq: body.ids } }, fields: ['_id'] };
      const there = new Set<string>();
      for await (const some of (await records.findAll(caller, params['collection'] ?? '', query)).parts())
        for (const { _id } of some) there.add(_id);
      return body.ids.filter((id) => !there.has(id));
    });
  },
});

/** Everybody adds to a list of tasks. Whoever renames or deletes a list takes only his own tasks along. */
function ownOnes({ userId }: Caller, collectionName: string | undefined, selection: Selection): Selection {
  if (collectionName !== 'memos') return selection;
  return { ...selection, where: { and: [selection.where ?? {}, { or: [{ creatorRef: userId }, { '_acl.creator': userId }] }] } };
}

function queryOf({ query }: Call): Query {
  const { filter } = query;
  if (!filter) return {};
  try {
    return received(JSON.parse(filter) as Query);
  } catch {
    throw invalid('"filter" is no JSON');
  }
}

function refuseMissing(): never {
  throw notFound();
}
