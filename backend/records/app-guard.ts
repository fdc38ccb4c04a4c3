/** Administrators decide which pages an app has, and who has it. Others who run the company arrange the tiles of its pages. */
import type { EntityBase } from '@contract/wire';
import type { EntityInput } from '../backend';
import { forbidden } from '../errors';
import { isObject } from '../query/paths';
import type { Entry } from './entry';

const LISTS = ['pages', 'topPages', 'modalPages'];

const recordsOf = (value: unknown): Record<string, unknown>[] => (Array.isArray(value) ? value.filter(isObject) : []);

/** All but the tiles stays as it was: clients send whole pages. */
export function guardApp({ caller, record, before }: Entry): void {
  if (caller.roles.includes('admin')) return;
  if (!before) throw forbidden('Administrators make apps');
  for (const name of Object.keys({ ...before, ...record }))
    if (!name.startsWith('_')) record[name] = arranged(name, record, before);
}

function arranged(name: string, record: EntityInput, before: EntityBase): unknown {
  if (!LISTS.includes(name) || !(name in record)) return before[name];
  const tiles = new Map(recordsOf(record[name]).map((page) => [page['_id'], page['tiles']]));
  return recordsOf(before[name]).map((page) => {
    const own = tiles.get(page['_id']);
    return Array.isArray(own) ? { ...page, tiles: own } : page;
  });
}
