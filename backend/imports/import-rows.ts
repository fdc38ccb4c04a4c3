/** The rows of a sheet become records, written as the caller might write them by hand. Bad rows are named, the others stay. */
import { isDeepStrictEqual } from 'node:util';
import { type SheetRow, isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import type { Backend, Caller, EntityInput } from '../backend';
import { changeMembers, giveRole } from '../accounts/administration.procedures';
import { membersOf } from '../accounts/memberships';
import { Refusal } from '../errors';
import { rightsOf } from '../rights/collection-rights';
import { idsOf } from '../rights/readers';
import { BadCell, type Column, columnsOf, listOf, valueOf } from './import-columns';

export interface ImportRequest {
  collectionName: string;
  rows: readonly SheetRow[];
  dataset?: EntityBase;
  /** Of whoever sends the sheet. */
  timeZone?: string;
}

/**
 * A row whose cells could all be read. It keeps its number because skipped and refused rows leave
 * gaps, so its place in the list no longer tells where it stood in the sheet.
 */
interface GoodRow {
  number: number;
  record: EntityInput;
}

/**
 * So many rows are read and written before progress is reported and other work gets a turn: 1200
 * rows take three rounds.
 */
const CHUNK = 500;
/** What a sheet says of these is not believed. */
const NEVER = ['_tenantRef', '_tenant', '_acl', 'creatorRef', 'creator', '_ect', '_lmt', 'ownerRef'];
const plain = (text: string | undefined): string => (text ?? '').trim().toLowerCase();

/**
 * Takes the first row as headings and resolves with one entry per problem, or an empty list.
 * Problems with the headings end the import before anything is written; after that a bad row costs
 * only itself. Errors that are neither a bad cell nor a refusal are thrown on, and chunks written
 * before them stay.
 */
export async function importRows(
  backend: Backend,
  caller: Caller,
  { collectionName, rows, dataset, timeZone }: ImportRequest,
  report: (part: number) => void,
): Promise<ImportRowError[]> {
  const errors: ImportRowError[] = [];
  const refuse = (row_number: number, message: string, data: Record<string, string> = {}) =>
    errors.push({ row_number, message, data });
  const heads = rows[0] ?? [];
  const known = columnsOf(collectionName, dataset);
  // Two columns of one name are two fields.
  const left = new Set(known);
  // Finds the first column not yet taken whose title or field matches, whatever the case or outer
  // spaces, and uses it up. A second heading of the same name thus gets the next such column, and
  // an empty heading gets none.
  const take = (head: string | undefined): Column | undefined => {
    const column = [...left].find(({ name, field }) => head && [plain(name), plain(field)].includes(plain(head)));
    if (column) left.delete(column);
    return column;
  };
  // Stays parallel to the headings: the cell at position 3 belongs to the column at position 3.
  // Headings that match nothing leave a gap, and their cells are ignored.
  const columns = heads.map(
    (head): Column | undefined =>
    known
      ? take(head)
      : head && !NEVER.includes(head) ? { name: head, field: head, type: 'text' } : undefined, // prettier-ignore
  );
  // Works by identity, since the columns found above are the very objects of the known list.
  for (const { name } of (known ?? []).filter((column) => column.required && !columns.includes(column)))
    refuse(1, 'IMPORTNOCOLUMN', { column: name });
  if (errors.length || !columns.some(Boolean))
    return errors.length ? errors : [{ row_number: 1, message: 'IMPORTNOCOLUMNS', data: {} }];

  // Prepared once for the whole sheet, so that groups and types are not looked up again for each
  // row.
  const complete = await completer(backend, caller, collectionName, dataset);
  const data = rows.slice(1);
  // Whoever takes a dataset back wants no further rows.
  const isWanted = (): boolean => !dataset || !!backend.database.collection('custommodels').get(dataset._id);
  for (let at = 0; at < data.length && isWanted(); at += CHUNK) {
    const good: GoodRow[] = [];
    for (const [offset, row] of data.slice(at, at + CHUNK).entries()) {
      if (!isFilled(row)) continue;
      // One is added for the headings and one because sheets count from 1: the first data row is
      // 2, and offset 3 in the second chunk is 500 + 3 + 2 = 505.
      const number = at + offset + 2;
      try {
        good.push({ number, record: complete(recordOf(row, columns, timeZone)) });
      } catch (error) {
        // Only a bad cell is the fault of the row. Anything else ends the import.
        if (!(error instanceof BadCell)) throw error;
        refuse(number, error.key, { column: error.column, value: error.value });
      }
    }
    await write(backend, caller, collectionName, good, refuse);
    report((at + CHUNK) / data.length);
    // Others are answered meanwhile.
    await new Promise(setImmediate);
  }
  return errors;
}

/**
 * Stops at the first bad cell, so a row is named once even if several cells are wrong. An empty
 * cell, or one beyond the end of a short row, leaves its field out; in a row that changes a
 * record, that field therefore keeps its stored value.
 */
function recordOf(row: SheetRow, columns: readonly (Column | undefined)[], timeZone?: string): EntityInput {
  const record: EntityInput = {};
  columns.forEach((column, at) => {
    if (!column) return;
    const text = row[at]?.trim();
    if (text) record[column.field] = valueOf(text, column, timeZone);
    else if (column.required) throw new BadCell('IMPORTMISSING', column.name);
  });
  return record;
}

/** What the records of a collection need beside the sheet. */
async function completer(backend: Backend, caller: Caller, collectionName: string, dataset?: EntityBase) {
  // The reference comes last, so a column of the same name in the sheet can't replace it.
  if (dataset) return (record: EntityInput): EntityInput => ({ ...record, custommodelRef: dataset._id });
  const withGroups = groupReader(backend, caller, collectionName);
  if (collectionName !== 'locations') return withGroups;

  // Maps titles to ids, from the types this caller can find. If two titles differ only in case or
  // outer spaces, the later one counts.
  const types = new Map(
    backend.records.find(caller, 'locationtypes', {}).map((type) => [plain(String(type['title'] ?? type['name'])), type._id]),
  );
  const { findPlaces } = await import('../outside/places');
  return (row: EntityInput): EntityInput => {
    const { type, placesearch, _geoloc, ...store } = withGroups(row);
    const typeRef = type ? types.get(plain(String(type))) : undefined;
    if (type && !typeRef) throw new BadCell('IMPORTUNKNOWN', 'type', String(type));
    const search = String(placesearch ?? store['address']);
    // Places are searched only where the sheet gives no position. The first hit counts, and the
    // search text is preferred to the address.
    const place = _geoloc ? undefined : findPlaces(search, 'en', 1)[0]?.geometry?.location;
    if (!_geoloc && !place) throw new BadCell('IMPORTADDRESS', 'address', search);
    // Longitude comes first, as in positions read from a cell.
    return { ...store, ...(typeRef && { typeRef }), _geoloc: _geoloc ?? [place!.lng, place!.lat] };
  };
}

/** A sheet names groups by their titles, or by their ids. What is new and names none is for those of whoever brings it. */
function groupReader({ database }: Backend, caller: Caller, collectionName: string) {
  const groups = database.collection('groups').all(caller.tenantId);
  const own = groups.flatMap((group) => (membersOf(group).includes(caller.userId) ? group._id : []));
  const isForGroups = rightsOf(collectionName).follows?.includes('group') === true;
  // Ids and titles have to match exactly here, case included, unlike the titles of location types.
  const idOf = (name: string): string => {
    const group = groups.find(({ _id, title }) => [_id, title].includes(name));
    if (!group) throw new BadCell('IMPORTUNKNOWN', 'group', name);
    return group._id;
  };
  // The group is taken out of every record first and put back only where it may count: in
  // collections whose rights follow groups, and for new people. For a person who already exists,
  // what the sheet says about groups is dropped.
  return ({ group, ...record }: EntityInput): EntityInput => {
    const isNewPerson = collectionName === 'user' && !record._id;
    if (group && (isForGroups || isNewPerson))
      return {
        ...record,
        group: [group]
          .flat()
          .flatMap((names) => listOf(String(names)))
          .map(idOf),
      };
    // A record that exists and names no group gets no such field, so its groups stay as they are.
    return isForGroups && !record._id ? { ...record, group: own } : record;
  };
}

/** New people join their groups, and get their role as an administrator gives it. */
async function addPeople(backend: Backend, caller: Caller, rows: readonly GoodRow[]): Promise<void> {
  const { database, records } = backend;
  // Groups are left out here because people are entered in the groups themselves below. The loop
  // pairs each person with his row by position, so it relies on getting them back in the order of
  // the rows.
  const people = await records.create(caller, 'user', rows.map(({ record: { group: _, ...user } }) => user)); // prettier-ignore
  for (const [at, { _id, aclRoleRef }] of people.entries()) {
    const group = idsOf(rows[at]!.record.group);
    if (group.length) await changeMembers(database, caller, group, (members) => [...new Set([...members, _id])]);
    const role = database.collection('aclRole').get(String(aclRoleRef));
    // A role that is not of the caller's own tenant is not given.
    if (role?._tenantRef === caller.tenantId) await giveRole(database, caller, role, [_id]);
  }
}

/** All at once; where one is refused, one after the other finds it. */
async function write(
  backend: Backend,
  caller: Caller,
  collectionName: string,
  rows: readonly GoodRow[],
  refuse: (number: number, message: string, data?: Record<string, string>) => unknown,
): Promise<void> {
  const { records } = backend;
  // The id decides: rows without one are created, rows with one change the record it names.
  const added = rows.filter(({ record }) => !record._id);
  const changed = rows.filter(({ record }) => record._id);
  const save = (all: readonly GoodRow[]): Promise<unknown> =>
    collectionName === 'user'
      ? addPeople(backend, caller, all)
      : records.create(caller, collectionName, all.map(({ record }) => record)); // prettier-ignore
  const attempt = async ({ number }: GoodRow, work: () => Promise<unknown>) => {
    // A refusal becomes an error of this row, and the others go on. Any other error still rejects.
    await work().catch((error: unknown) => {
      if (!(error instanceof Refusal)) throw error;
      refuse(number, error.message);
    });
  };
  try {
    if (added.length) await save(added);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    // One refused row refuses the whole batch, so each is tried alone: of 500 rows with one bad
    // one, 499 are still saved.
    for (const row of added) await attempt(row, () => save([row]));
  }
  // Together they reach the disk in one go.
  await Promise.all(
    changed.map(async (row) => {
      const { _id = '', ...changes } = row.record;
      // Looked up as the caller, so an id that this finds nothing for is reported as unknown and
      // never created.
      const known = records.get(caller, collectionName, _id);
      if (!known) return void refuse(row.number, 'IMPORTUNKNOWN', { column: '_id', value: _id });
      // Of a long sheet often two rows were corrected.
      if (Object.entries(changes).every(([field, value]) => isDeepStrictEqual(known[field], value))) return;
      await attempt(row, () => records.patch(caller, collectionName, _id, changes));
    }),
  );
}
