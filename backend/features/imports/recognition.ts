/** Finds the record that a row without an `_id` means: a sheet of somebody's own comes again with corrections. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, EntityInput } from '../../backend';
import { BadCell, RECOGNISED_BY } from './import-columns';
import { OF_PEOPLE, type Sheet, plain } from './sheet';
import { withoutZeros } from './spoiled';

const isSame = (one: unknown, other: unknown): boolean => {
  const [first, second] = [one, other].map((value) => [value ?? []].flat().map(plain).sort().join('\n'));
  return first === second;
};
const keyOf = (name: unknown): string => withoutZeros(plain(name));

/**
 * Answers the id of the record that has the values of a row; null when a cell that would tell was refused. A record is found once, and not if
 * another row names its `_id`.
 */
export async function recogniser(
  { records }: Backend,
  caller: Caller,
  collectionName: string,
  sheet: Sheet,
): Promise<(row: EntityInput) => string | null | undefined> {
  const [name = '', ...places] = RECOGNISED_BY[collectionName] ?? [];
  const head = sheet.headOf(name);
  if (!head) return () => undefined;
  const others = places.filter((field) => sheet.headOf(field));
  const taken = new Set(sheet.ids());
  const met = new Set<string>();
  const named = new Map<string, EntityBase[]>();
  for (const record of await records.findInTurns(caller, collectionName, {
    where: collectionName === 'groups' ? OF_PEOPLE : {},
  })) {
    const key = keyOf(record[name]);
    if (!named.get(key)?.push(record)) named.set(key, [record]);
  }
  return (row) => {
    if (!row[name]) return undefined;
    if (others.some((field) => field in row && !row[field])) return null;
    const isFree = ({ _id }: EntityBase): boolean => !taken.has(_id);
    // An empty cell says nothing, unless several records fit otherwise.
    const fitting = (named.get(keyOf(row[name])) ?? [])
      .filter(isFree)
      .filter((record) => others.every((field) => !row[field] || isSame(record[field], row[field])));
    const exact = fitting.filter((record) => [name, ...others].every((field) => isSame(record[field], row[field])));
    const [found, another] = exact.length ? exact : fitting;
    const refuse = (key: string): never => {
      throw new BadCell(key, head, String(row[name]));
    };
    if (another) refuse('IMPORTSEVERAL');
    if (!found) return undefined;
    // Two companies, or two catalogues, may give one number to different things.
    const differs = (field: string): boolean => !!row[field] && !isSame(found[field], row[field]);
    const isElsewhere = places.length ? places.some((field) => found[field] && !row[field]) : differs('address');
    if (differs('title') && isElsewhere) refuse('IMPORTOTHERNAME');
    if (met.has(found._id)) refuse('IMPORTTWICE');
    met.add(found._id);
    return found._id;
  };
}
