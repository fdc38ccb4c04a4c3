/**
 * Turns the rows of a sheet into records, written as the caller might write them by hand. Of a record that exists, only what was changed in
 * the sheet counts. Rows with mistakes are reported, the others are kept.
 */
import { isDeepStrictEqual } from 'node:util';
import { isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import type { Backend, Caller, Database, EntityInput } from '../../backend';
import { groupsWith, joinGroups } from '../../accounts/group-members';
import { assignRole } from '../../accounts/roles';
import { forbidden, Refusal } from '../../http/errors';
import { sheetWords } from '../exports/cells';
import { languageOf } from '../../outbox/dictionary';
import { searchPlaces } from '../outside/place-search';
import { SALES_NAMES, salesRow } from '../incentives/sales-sheet';
import { textsIn } from '../../query/values';
import { rightsOf } from '../../rights/collection-rights';
import { mayCreate, mayWrite } from '../../rights/rights';
import { BIT_MS, rest } from '../../work/turns';
import { withFormColumns } from './form-columns';
import { BadCell, addedColumns, columnsOf, RECOGNISED_BY } from './import-columns';
import { recogniser } from './recognition';
import { rowIds } from './row-ids';
import { OF_PEOPLE, Sheet, type SheetFile } from './sheet';

export interface ImportRequest extends SheetFile {
  collectionName: string;
  dataset?: EntityBase;
  /** Tells the file from all others. */
  digest: string;
}

interface GoodRow {
  number: number;
  known?: EntityBase;
  /** The new record with its id; of one that exists, the fields that change. */
  record: EntityInput;
}

type Refuse = (row_number: number, message: string, data?: Record<string, string>) => unknown;

const CHUNK = 100;

export async function importRows(
  backend: Backend,
  caller: Caller,
  request: ImportRequest,
  report: (part: number) => void,
): Promise<ImportRowError[]> {
  const { collectionName, dataset, rows } = request;
  const { say } = sheetWords(backend, caller.tenantId, dataset);
  // Nobody has to choose the group of a store where there is a single one.
  const isChosen = collectionName !== 'locations' || groupsOf(backend.database, caller).length !== 1;
  const columns = (columnsOf(collectionName, dataset, say) ?? []).map((column) =>
    isChosen || column.field !== 'group' ? column : { ...column, required: false },
  );
  const form = { collectionName, clientDir: backend.settings.clientDir, language: languageOf(backend.database, caller.userId) };
  const errors: ImportRowError[] = [];
  const refuse: Refuse = (row_number, message, data = {}) => errors.push({ row_number, message, data });
  const collection = backend.database.collection(collectionName);
  const sheet = new Sheet(backend, caller, {
    ...request,
    form: dataset,
    columns: dataset ? columns : withFormColumns(columns, form),
    takesFiles: true,
    takesMore: !dataset && collectionName !== 'incentivesKpi',
    find: (id) => {
      const stored = collection.get(id);
      // The sheet of another list or dataset is copied into this one, and changes nothing there.
      const isFromElsewhere = stored ? stored['custommodelRef'] !== dataset?._id : !collection.latestVersion(id);
      if (dataset && isFromElsewhere) return null;
      const found = backend.records.get(caller, collectionName, id);
      if (!found) throw new BadCell('IMPORTIDUNKNOWN', '_id', id);
      return found;
    },
    added: addedColumns(backend.database, caller.tenantId, collectionName, say),
    ...(collectionName === 'incentivesKpi' && { rowOf: salesRow(backend.database), told: SALES_NAMES }),
  });
  // A row that is recognised by its number or name says only what it corrects.
  const isNamed = sheet.headOf(RECOGNISED_BY[collectionName]?.[0] ?? '') !== undefined;
  for (const name of isNamed ? [] : sheet.missing) refuse(1, 'IMPORTNOCOLUMN', { column: name });
  if (errors.length || !sheet.hasColumns)
    return errors.length ? errors : [{ row_number: 1, message: 'IMPORTNOCOLUMNS', data: {} }];

  const complete = completer(backend, caller, collectionName, dataset);
  const idOf = rowIds(backend, caller, request);
  const recognise = await recogniser(backend, caller, collectionName, sheet);
  const ids = new Set<string>();
  const repeated = new Set(sheet.ids().filter((id) => ids.size === ids.add(id).size));
  const data = rows.slice(1);
  // When somebody deletes the dataset meanwhile, he wants no further rows.
  const isWanted = (): boolean => !dataset || !!backend.database.collection('custommodels').get(dataset._id);
  // Groups are written one by one, since a group may lie below one of the rows before.
  const chunk = collectionName === 'groups' ? 1 : CHUNK;
  const read = async (at: number): Promise<GoodRow[]> => {
    const good: GoodRow[] = [];
    let start = performance.now();
    for (const [offset, row] of data.slice(at, at + chunk).entries()) {
      if (!isFilled(row)) continue;
      if (performance.now() - start > BIT_MS) {
        await rest();
        start = performance.now();
      }
      const number = at + offset + 2;
      let mistakes: BadCell[] = [];
      try {
        let { known, record } = sheet.read(row, mistakes);
        const _id = known ? undefined : idOf(number, record);
        if (!known && !_id) continue;
        const recognised = _id && (collection.get(_id)?._id ?? recognise(record));
        if (recognised === null) mistakes = withoutMissing(mistakes);
        if (recognised) {
          mistakes = [];
          ({ known, record } = sheet.read(row, mistakes, recognised));
        }
        const isChanged = !known || Object.keys(record).length > 0;
        // Somebody has copied a row for a new record, and left the id in it.
        if (known && isChanged && repeated.has(known._id)) throw new BadCell('IMPORTTWICE', '_id', known._id);
        const completed = isChanged ? await complete(record, known, mistakes) : record;
        if (isChanged && !mistakes.length) good.push({ number, known, record: known ? completed : { ...completed, _id } });
      } catch (error) {
        if (error instanceof Refusal) refuse(number, error.message);
        else if (error instanceof BadCell) mistakes = [...withoutMissing(mistakes), error];
        else throw error;
      }
      for (const { key, column, value } of mistakes) refuse(number, key, { column, value });
    }
    return good;
  };
  for (let at = 0; at < data.length && isWanted(); at += chunk) {
    await write(backend, caller, collectionName, await read(at), refuse);
    if (collectionName === 'groups') sheet.forgetNames();
    report((at + chunk) / data.length);
    await rest();
  }
  // Where no row corrects anything, all of them need the same columns.
  const count = data.filter(isFilled).length;
  const isLacking = (name: string): boolean =>
    errors.filter(({ message, data: { column } }) => message === 'IMPORTMISSING' && column === name).length === count;
  const lacking = [...sheet.missing, ...(sheet.headOf('group') ? [] : ['groups'])]
    .filter(isLacking)
    .map((column) => ({ row_number: 1, message: 'IMPORTNOCOLUMN', data: { column } }));
  return [...(lacking.length ? lacking : errors), ...sheet.notRead()];
}

/** What a new record lacks says nothing where the row may mean one that is there. */
const withoutMissing = (mistakes: readonly BadCell[]): BadCell[] => mistakes.filter(({ key }) => key !== 'IMPORTMISSING');

type Complete<Completed = EntityInput | Promise<EntityInput>> = (
  record: EntityInput,
  known: EntityBase | undefined,
  mistakes: BadCell[],
) => Completed;

/** Answers what adds to each record what the sheet cannot know. */
function completer(backend: Backend, caller: Caller, collectionName: string, dataset?: EntityBase): Complete {
  if (dataset) return datasetCompleter(dataset);
  const withGroups = groupReader(backend, caller, collectionName);
  if (collectionName !== 'locations') return withGroups;

  const { database } = backend;
  return async (row, known, mistakes) => {
    const isOpen = known ? mayWrite(database, caller, 'locations', known) : mayCreate(database, caller, 'locations', row);
    if (!isOpen) throw forbidden();
    const { placesearch, _geoloc, ...store } = withGroups(row, known, mistakes);
    // A place that somebody has set by hand stays, as long as the store does not move.
    const isSettled = known?.['_geoloc'] && !known['isPlacedByTown'] && !store['address'];
    const search = isSettled ? '' : String(placesearch ?? store['address'] ?? '');
    // Where the address is missing, that is said already.
    const place = _geoloc || !search ? undefined : await positionOf(search);
    if (!_geoloc && search && !place) mistakes.push(new BadCell('IMPORTADDRESS', 'address', search));
    return {
      ...store,
      ...(_geoloc ? { _geoloc, isPlacedByTown: false } : place && { _geoloc: [place.lng, place.lat], isPlacedByTown: true }),
    };
  };
}

/** Finds the places of addresses: in a sheet they are typed, but the client shows them on a map. */
function datasetCompleter(dataset: EntityBase): Complete {
  const addresses = columnsOf('custommodelinstances', dataset)!.filter(({ type }) => type === 'address');
  return async (record, known) => {
    const placed: EntityInput = { ...record, ...(!known && { custommodelRef: dataset._id }) };
    for (const { field } of addresses) {
      const value = record[field] as { address?: string } | null | undefined;
      const at = value?.address && (await positionOf(value.address));
      if (at) placed[field] = { ...value, _geoloc: [at.lng, at.lat] };
    }
    return placed;
  };
}

const positionOf = async (address: string) =>
  (await searchPlaces({ text: address, language: 'en', limit: 1 }))[0]?.geometry?.location;

const groupsOf = (database: Database, { tenantId }: Caller): EntityBase[] =>
  database.collection('groups').find(OF_PEOPLE, tenantId);

/**
 * Says for which groups a record is. New people without any go to that of their store, and other records to those of their place, such as a
 * catalogue. The rest is for whoever imports it and for the groups above, or no store would find the products of head office. Only a new store,
 * whose work its groups see, has to name them.
 */
function groupReader({ database }: Backend, caller: Caller, collectionName: string): Complete<EntityInput> {
  const isStore = collectionName === 'locations';
  const groups = new Set(groupsOf(database, caller).map(({ _id }) => _id));
  const own = [...groups].filter((id) => (isStore ? groups.size === 1 : caller.groups.includes(id)));
  const { follows, within = {} } = rightsOf(collectionName);
  const isForGroups = follows?.includes('group') === true;
  return (row, known, mistakes) => {
    const { group, ...record } = row;
    const isUntold = !known && !('group' in row);
    // Only administrators would find a record that is for no group.
    const isPlaced = Object.keys(within).some((field) => record[field]);
    const isForNobody = known ? group === null : isUntold && !isStore && !own.length && !isPlaced;
    if (isForGroups && isForNobody) mistakes.push(new BadCell('IMPORTMISSING', 'group'));
    if (group && (isForGroups || collectionName === 'user')) return { ...record, group };
    const store = collectionName === 'user' && isUntold && database.collection('locations').get(String(record['locationRef']));
    if (store) {
      const [one, another] = textsIn(store.group).filter((id) => groups.has(id));
      // One of them may be that of head office, which sees all stores.
      if (another) mistakes.push(new BadCell('IMPORTMISSING', 'groups'));
      return { ...record, group: one ? [one] : [] };
    }
    return isForGroups && !known && !isPlaced ? { ...record, group: own } : record;
  };
}

/** Creates people together with their places in groups and roles: an import that is broken off leaves nobody without them. */
function addPeople({ database, records }: Backend, caller: Caller, rows: readonly GoodRow[]): Promise<EntityBase[]> {
  const groups = new Map(rows.map(({ record: { _id, group } }) => [_id!, textsIn(group)]));
  return records.create(
    caller,
    'user',
    rows.map(({ record: { group: _, ...person } }) => person),
    undefined,
    () => ({ groups: groupsWith(database, caller, groups) }),
  );
}

/** Does the work for all rows at once. Where that is refused, it does it for each half of them: so the row in question is soon found. */
async function together(
  rows: readonly GoodRow[],
  refuse: Refuse,
  work: (rows: readonly GoodRow[]) => Promise<unknown>,
): Promise<void> {
  if (!rows.length) return;
  try {
    await work(rows);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    const half = rows.length >> 1;
    if (!half) return void refuse(rows[0]!.number, error.message);
    await together(rows.slice(0, half), refuse, work);
    await together(rows.slice(half), refuse, work);
  }
}

async function write(
  backend: Backend,
  caller: Caller,
  collectionName: string,
  rows: readonly GoodRow[],
  refuse: Refuse,
): Promise<void> {
  const { records } = backend;
  const added = rows.filter(({ known }) => !known);
  const changed = rows.flatMap((row): GoodRow[] => {
    const { known, record } = row;
    // The sheet may only have written a number in another way.
    const changes = Object.entries(record).filter(([field, value]) => !isDeepStrictEqual(known?.[field] ?? null, value));
    return known && changes.length ? [{ ...row, record: Object.fromEntries(changes) }] : [];
  });
  await together(
    added,
    refuse,
    (some) =>
    collectionName === 'user'
      ? addPeople(backend, caller, some)
      : records.create(caller, collectionName, some.map(({ record }) => record)), // prettier-ignore
  );
  const done: GoodRow[] = [];
  // Written together, the changes reach the disk in one go.
  await Promise.all(
    changed.map((row) =>
      together([row], refuse, async () => {
        const { aclRoleRef, group: _, ...others } = row.record;
        const changes = collectionName !== 'user' ? row.record : aclRoleRef === null ? { ...others, aclRoleRef } : others;
        await records.patch(caller, collectionName, row.known!._id, changes);
        done.push(row);
      }),
    ),
  );
  if (collectionName === 'user') await moveOn(backend, caller, done, refuse);
}

/** Gives people the groups and roles of the sheet, as far as whoever imports it might do so. Each list of members is written once. */
async function moveOn({ database }: Backend, caller: Caller, rows: readonly GoodRow[], refuse: Refuse): Promise<void> {
  const idsOf = (some: readonly GoodRow[]): string[] => some.map(({ known }) => known!._id);
  const having = (field: string, id: string): GoodRow[] => rows.filter(({ record }) => textsIn(record[field]).includes(id));
  const namedIn = (field: string): Set<string> => new Set(rows.flatMap(({ record }) => textsIn(record[field])));
  for (const id of namedIn('group'))
    await together(having('group', id), refuse, (some) => joinGroups(database, caller, [id], idsOf(some)));
  for (const id of namedIn('aclRoleRef'))
    await together(having('aclRoleRef', id), refuse, (some) => assignRole(database, caller, id, idsOf(some)));
}
