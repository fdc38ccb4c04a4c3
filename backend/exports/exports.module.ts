/** Records as a sheet that can be changed and taken in again. What it holds is what its reader may see. */
import { COLLECTION_RULES } from '@contract/collections';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { Readable } from 'node:stream';
import type { BackendModule, Call } from '../backend';
import { invalid, notFound } from '../errors';
import { fileAddress, hostOf, withHost } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { fieldsOf } from '../missions/mission-answers';
import { checkShape } from '../shapes';
import { importSheetOf } from './spreadsheet';

/** An import does not believe them, or sets them itself. */
const LEFT_OUT = /^_(?!geoloc$)|^(?:creator|custommodel)Ref$/;

/**
 * Shape, kind of file and form are checked before the job starts, so a wrong request fails at
 * once. Reading the records, making the sheet and keeping the file happen in the job, which ends
 * with the address of the file.
 */
export const exportsModule: BackendModule = {
  name: 'exports',
  start(backend) {
    backend.serve(serviceRoutes.exportRecords, (body, call) => {
      checkShape(body, { query: 'record?', type: 'text' });
      const { query, subQuery, type } = body;
      if (!['xlsx', 'csv'].includes(type)) throw invalid('Such a file cannot be written');
      const { caller, request } = call;
      const { collectionName, where, fields } = targetOf(call);
      // Conditions without a key are dropped: with neither a form nor a query, `where` ends up
      // empty instead of holding an `and` of nothing.
      const meant = [where, query?.where].filter((part) => part && Object.keys(part).length);
      return backend.jobs.start(caller, async () => {
        // Both sets of conditions stand under `and`, so a query that names `custommodelRef` itself
        // can narrow what the form selects, but not replace it.
        const selection = { where: meant.length ? { and: meant } : {}, ...(subQuery && { subQuery }) };
        // Of the query, only conditions and order count here; a skip or limit of its own is not
        // taken over.
        const all = { order: query?.order, ...selection, skip: 0, limit: 0 };
        const records = await backend.records.findInTurns(caller, collectionName, all);
        const content = await importSheetOf(records, fields ?? namesIn(records), type);
        const file = await new FileStore(backend.settings.dataDir).keep(
          caller.tenantId,
          Readable.from([content]),
          `list.${type}`,
        );
        return { data: { url: withHost(fileAddress(caller.tenantId, file.name), hostOf(request)) } };
      });
    });
  },
};

/** The records of a dataset, or the answers to a campaign, have the columns of its form; those of a dataset under their titles. */
function targetOf({ backend, caller, params, query }: Call) {
  const asked = params['collection'] ?? '';
  // A name that no rule knows stays as it was asked for.
  const [known] = [...COLLECTION_RULES].find(([name, rules]) => (rules.publicName ?? name) === asked) ?? [asked];
  const { custom_model_id: datasetId, campaign_id: campaignId } = query;
  // With both ids given, the dataset wins, here and in the conditions and columns below.
  const form = datasetId
    ? backend.records.get(caller, 'custommodels', datasetId)
    : campaignId
      ? backend.records.get(caller, 'missiondescriptions', campaignId)
      : undefined;
  // Without this, the export would go on with columns taken from whatever the records hold.
  if ((datasetId || campaignId) && !form) throw notFound('There is nothing to export here');
  const where = datasetId ? { custommodelRef: datasetId } : campaignId ? { missiondescriptionRef: campaignId } : undefined;
  const fields = form && fieldsOf(form).map(({ name, title }) => ({ name, title: datasetId ? title : undefined }));
  return { collectionName: known, where, fields: datasetId ? [...(fields ?? []), { name: '_geoloc' }] : fields };
}

/**
 * Columns stand in the order in which their names first turn up: `{ _id, title }` and `{
 * creatorRef, count, _geoloc }` give title, count and _geoloc.
 */
const namesIn = (records: readonly EntityBase[]): { name: string }[] =>
  [...new Set(records.flatMap((record) => Object.keys(record).filter((name) => !LEFT_OUT.test(name))))].map((name) => ({ name }));
