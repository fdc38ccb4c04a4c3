/** Records as a sheet that can be changed and taken in again. What it holds is what its reader may see. */
import { COLLECTION_RULES } from '@contract/collections';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase, Where } from '@contract/wire';
import type { BackendModule, Call } from '../../backend';
import { answerColumns, answerRow } from '../campaigns/answer-sheet';
import { invalid, notFound } from '../../http/errors';
import { SALES_SHEET, salesRow } from '../incentives/sales-sheet';
import { fileAddress, hostOf, withHost, withHostWithin } from '../../media/addresses';
import { FileStore } from '../../media/file-store';
import { addedColumns, columnsOf } from '../imports/import-columns';
import { plain } from '../imports/sheet';
import { checkShape } from '../../http/shapes';
import { eachOf, inTurns } from '../../work/turns';
import { type SheetColumn, sheetWords, timeZoneOf } from './cells';
import { importSheetOf, sheetQueue } from './spreadsheet';

/** Fields that an import does not believe, or sets itself. */
const LEFT_OUT = /^_(?!(?:geoloc|filename|downloadURL)$)|^(?:creator|custommodel)Ref$/;

/**
 * The request is checked and its target found before the job starts, so a wrong type or an absent
 * form is answered at once. The records are then read twice: first for the names of their fields,
 * then for the cells.
 */
export const exportsModule: BackendModule = {
  name: 'exports',
  start(backend) {
    backend.serve(serviceRoutes.exportRecords, (body, call) => {
      checkShape(body, { query: 'record?', type: 'text' });
      const { query, subQuery, type } = body;
      if (!['xlsx', 'csv'].includes(type)) throw invalid('Such a file cannot be written');
      const { caller, request } = call;
      const { collectionName, form, where, columns, rowOf = (record) => record } = targetOf(call);
      const timeZone = timeZoneOf(call);
      const words = sheetWords(backend, caller.tenantId, form, timeZone);
      // Empty conditions are dropped, and the others are joined with and. The query can thus
      // narrow the target but not widen it: for the dataset stock and a count of 7, both must
      // hold.
      const meant = [where, query?.where].filter((part) => part && Object.keys(part).length);
      const make = async () => {
        const selection = { where: meant.length ? { and: meant } : {}, ...(subQuery && { subQuery }) };
        const found = await backend.records.findAll(caller, collectionName, { order: query?.order, ...selection });
        const host = hostOf(request);
        // Each call walks the found records from the start, which the two passes below rely on.
        // Working in parts keeps a large collection from being held as a whole.
        async function* rows(): AsyncGenerator<EntityBase[]> {
          for await (const some of found.parts())
            yield await inTurns(eachOf(some, (record) => withHostWithin(rowOf(record), host)));
        }
        const { names, dated } = await fieldsIn(rows());
        // The form creator has named the fields that the company adds to its stores: people know them by their titles.
        const added = addedColumns(backend.database, caller.tenantId, collectionName, words.say);
        // A title that reads like the name of an existing field is not used, since two columns
        // with the same heading could not be told apart on import.
        const taken = new Set(names.map(plain));
        const titled = (name: string) => added.find(({ field, name: title }) => field === name && !taken.has(plain(title)));
        // Drops _acl and _tenantRef, for example, and keeps _geoloc. The _id goes as well, so the
        // first column of the finished sheet does not come from this list.
        const own = names.filter((name) => !LEFT_OUT.test(name));
        // Columns that the target brings along win, and are not filtered by LEFT_OUT.
        const shown = columns ?? own.map((name): SheetColumn => titled(name) ?? { name, field: name });
        // The time zone is passed on just when a shown column holds a date; a sheet without dates
        // needs no column for it.
        const hasDates = shown.some(({ field }) => dated.has(field));
        const content = await importSheetOf(rows(), shown, type, words, hasDates ? timeZone : undefined);
        const file = await new FileStore(backend.settings.dataDir).keepForDay(caller, content, `list.${type}`);
        return { data: { url: withHost(fileAddress(caller.tenantId, file.name), host) } };
      };
      // The caller gets the job and asks for its progress; the file is made when the queue lets it
      // have its turn.
      return backend.jobs.start(caller, 'export', () => sheetQueue.run(make));
    });
  },
};

/**
 * What is left out has a meaning: without columns they are gathered from the records, and without
 * rowOf a record is written as it is.
 */
interface Target {
  collectionName: string;
  /** The form whose answers the records are. */
  form?: EntityBase;
  where?: Where;
  columns?: readonly SheetColumn[];
  /**
   * The keys of the returned record have to match the fields of the columns, or their cells stay
   * empty.
   */
  rowOf?(record: EntityBase): EntityBase;
}

/** What is exported, with which columns: those of a dataset or of the answers to a campaign come from its form. */
function targetOf({ backend, caller, params, query }: Call): Target {
  const asked = params['collection'] ?? '';
  // Addresses may use a public name in place of the collection's own; a name that no rule knows is
  // taken as it stands.
  const [collectionName] = [...COLLECTION_RULES].find(([name, rules]) => (rules.publicName ?? name) === asked) ?? [asked];
  const { custom_model_id: datasetId, campaign_id: campaignId } = query;
  // The form is read with the rights of the caller, and the export ends here when none is found.
  const formOf = (forms: string, id: string): EntityBase => {
    const form = backend.records.get(caller, forms, id);
    if (!form) throw notFound('There is nothing to export here');
    return form;
  };
  // The order of the cases decides: a dataset id wins over a campaign id, and the sales sheet
  // ignores the latter.
  if (datasetId) {
    const form = formOf('custommodels', datasetId);
    const { say } = sheetWords(backend, caller.tenantId, form);
    return { collectionName, form, where: { custommodelRef: datasetId }, columns: columnsOf(collectionName, form, say) };
  }
  if (collectionName === 'incentivesKpi') {
    const columns = SALES_SHEET.map(({ name }) => ({ name, field: name }));
    return { collectionName, columns, rowOf: salesRow(backend.database) };
  }
  if (!campaignId) return { collectionName };
  const form = formOf('missiondescriptions', campaignId);
  const { say } = sheetWords(backend, caller.tenantId, form);
  const where = { missiondescriptionRef: campaignId };
  return { collectionName, form, where, columns: answerColumns(form, say), rowOf: answerRow(backend, form) };
}

/** The names of all fields, and of those with dates. */
async function fieldsIn(parts: AsyncIterable<EntityBase[]>): Promise<{ names: string[]; dated: Set<string> }> {
  // Sets keep the order in which names were first met, so that becomes the order of the columns,
  // and a field of one single record gets its column too.
  const [names, dated] = [new Set<string>(), new Set<string>()];
  for await (const records of parts) {
    for (const [name, value] of records.flatMap((record) => Object.entries(record))) {
      names.add(name);
      // One record with a date is enough to mark the field for the whole sheet.
      if (value instanceof Date) dated.add(name);
    }
  }
  return { names: [...names], dated };
}
